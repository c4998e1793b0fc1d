/** What strangers write can stall the page of whoever reads it. */

/**
 * A letter counts as one character however many accents it has, and so does an emoji with its skin tones. Thousands take
 * the browser seconds to lay out.
 */
const surplusAccents = /([\p{M}\p{EMod}\u200c\u200d]{16})[\p{M}\p{EMod}\u200c\u200d]+/gu

/** All of them lie in this range. The test is several times as quick as looking for them. */
const mayHaveSurplus = /[\u0300-\uffff]{17}/

export const withoutSurplusAccents = (text: string) =>
  mayHaveSurplus.test(text) ? text.replace(surplusAccents, '$1') : text

/** An endless word takes the browser seconds to wrap, unless it is laid out in pieces. */
export const breakUpWords = (element: Element) => {
  if (!element.textContent!.split(/\s/).some((word) => word.length > 1000)) return
  const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT)
  const found: Text[] = []
  while (texts.nextNode()) found.push(texts.currentNode as Text)
  let letters = 0
  for (const text of found) {
    letters += text.length
    if (letters < 100) continue
    letters = 0
    const pieces = text.data.split(/(\S{100})/u).map((piece, index) => {
      if (index % 2 === 0) return piece
      const part = document.createElement('span')
      part.style.wordBreak = 'break-all'
      part.textContent = piece
      return part
    })
    text.replaceWith(...pieces.flatMap((piece) => (piece ? [piece, document.createElement('wbr')] : [])))
  }
}

const count = (text: string, pattern: RegExp) => text.match(pattern)?.length ?? 0

/** The parser takes seconds for many marks or a wide table, and overflows the stack on deep nesting. */
export const isTooComplex = (text: string, maxDepth = 16) => {
  const lines = text.split('\n')
  const largest = (measure: (line: string) => number) => lines.reduce((most, line) => Math.max(most, measure(line)), 0)
  const depth = largest((line) => count(/^[\s>*+\d.)-]*/.exec(line)![0], />|[*+.)-]\s/g))
  const cells = largest((line) => count(line, /\|/g)) * lines.length
  const marks = count(text.replace(/```[^`]*```/g, ''), /[*_~>[]|^ *(?:[-+#]|\d+[.)])/gm)
  return depth > maxDepth || cells > 2000 || marks > 500
}
