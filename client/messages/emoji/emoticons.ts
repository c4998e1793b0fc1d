/** None has "<" or ">": those stay text in a message. */
const faces: Record<string, string> = {
  '🙂': ':) :-) =) :] =]',
  '😃': ':D :-D =D',
  '😉': ';) ;-) ;] ;-] ;D ;-D ;^) *-)',
  '😞': ':( :-( =( :[ =[',
  '😢': ":'( :'-( ;( ;-(",
  '😂': ":') :'-) :'D",
  '😛': ':P :-P =P :p :-p =p :b :-b :Þ :-Þ :þ :-þ',
  '😜': ';P ;-P ;p ;-p X-P x-p',
  '😮': ':O :-O :o :-o =O O_O',
  '😕': ':/ :-/ =/ :\\ :-\\ =\\ :-. :L =L',
  '😘': ':* :-* =* :^*',
  '😶': ':X :-X :x :-x :# :-# =X =x =#',
  '😳': ':$ =$',
  '😠': ':@',
  '😨': 'D:',
  '😐': ':| :-| =|',
  '😑': '-_- -__- -___-',
  '😎': 'B) B-) B-D 8) 8-) 8-D',
  '😇': 'O:) O:-) 0:) 0:-) O=) O;-) 0:-3',
  '😵': '%) %-) X) X-) #-)',
  '😓': "':( ':-( '=(",
  '😅': "':) ':-) '=) ':D ':-D '=D",
  '🙆': '\\o/ \\O/ \\0/',
  '👍': '(y)',
}

/** Maps emoticons to emoji characters. */
export const emoticons = new Map(
  Object.entries(faces).flatMap(([character, texts]) => texts.split(' ').map((text) => [text, character] as const)),
)
