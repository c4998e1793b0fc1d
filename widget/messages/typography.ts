const replacements: [RegExp, string][] = [
  [/\(c\)/gi, '©'],
  [/\(r\)/gi, '®'],
  [/\(tm\)/gi, '™'],
  [/\+-/g, '±'],
  [/([?!])\.{2,}/g, '$1..'],
  [/(^|[^?!.])\.{2,}/g, '$1…'],
  [/([?!]){4,}/g, '$1$1$1'],
  [/,{2,}/g, ','],
  [/(^|[^-])---(?!-)/g, '$1—'],
  [/(^|\s)--(?=\s|$)/g, '$1–'],
  [/([^-\s])--(?=[^-\s])/g, '$1–'],
]

/** Dashes, signs and curly quotes. `before` is the character in front of the text, which tells what a quote at its start is. */
export const typeset = (text: string, before = ' ') =>
  replacements
    .reduce((result, [pattern, sign]) => result.replace(pattern, sign), text)
    .replace(/["']/g, (quote, index: number, whole: string) => {
      const opens = /[\s([{"—–]/.test(whole[index - 1] ?? before)
      if (quote === '"') return opens ? '“' : '”'
      return opens ? '‘' : '’'
    })
