const faces: Record<string, string> = {
  '🙂': ':) :-) =) :] =]',
  '😃': ':D :-D =D',
  '😉': ';) ;-) ;]',
  '😞': ':( :-( =( :[ =[',
  '😢': ":'( :'-( ;(",
  '😂': ":') :'-)",
  '😛': ':P :-P =P :p :-p =p',
  '😜': ';P ;-P ;p ;-p',
  '😮': ':O :-O :o :-o =O',
  '😕': ':/ :-/ =/ :\\ :-\\ =\\',
  '😘': ':* :-* =*',
  '😶': ':X :-X :# :-# =X =#',
  '😳': ':$ =$',
  '😠': ':@',
  '😐': ':| :-| =|',
  '😑': '-_- -__-',
  '😎': 'B) B-) 8) 8-)',
  '😇': 'O:) O:-) 0:) 0:-)',
  '😵': '%) %-) X) X-)',
  '😓': "':( ':-(",
  '😅': "':) ':-)",
  '🙆': '\\o/ \\O/',
}

/** Maps emoticons to emoji characters. */
export const emoticons = new Map(
  Object.entries(faces).flatMap(([character, texts]) => texts.split(' ').map((text) => [text, character] as const)),
)
