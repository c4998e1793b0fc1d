/**
 * Tells whether an element is something the TeX renderer makes inside a formula, by lists of
 * allowed names and a pattern for styles. `words` turns a spaced list into a pattern that accepts
 * one or more of its entries and nothing else: "mord mathnormal" passes as a class, but one
 * unlisted name makes the whole value fail.
 */
const words = (text: string) => new RegExp(`^(?:(?:${text.trim().replace(/\s+/g, '|')})(?: |$))+$`)

/** What the TeX renderer makes inside a formula, which clips it to its own box. */
const formula = {
  elements:
    words(`span svg path line math semantics annotation menclose mfrac mi mn mo mover mpadded mphantom mroot mrow
    mspace msqrt mstyle msub msubsup msup mtable mtd mtext mtr munder munderover`),
  classes:
    words(`katex(?:-[a-z]+)* accent-(?:body|full) accentunder allowbreak amsrm angl anglpad arraycolsep boldsymbol
    boxpad brace-[a-z]+ cancel-(?:lap|pad) cd-[a-z-]+ clap col-align-[clr] colorbox delim(?:center|sizing|sizinginner)
    delim-size[14] eqn-num fbox fcolorbox frac-line halfarrow-(?:left|right) hide-tail [a-z]+_fallback [lr]lap
    (?:large|small)-op math[a-z]+ m(?:bin|close|frac|inner|op|open|ord|over|punct|rel|space|supsub|table|tight|ult|under)
    nobreak nulldelimiter op-(?:limits|symbol) (?:over|under)line-line pstrut reflectbox (?:reset-)?size\\d+ sqrt
    svg-align mtr-glue mml-eqn-num vcenter text(?:[a-z]{2,4})? vertical-separator vlist(?:-[rst]2?)? x-arrow(?:-pad)?`),
  attributes:
    words(`xmlns display encoding aria-hidden accent accentunder column(?:align|lines|spacing) d depth displaystyle
    fence height largeop linebreak linethickness lspace math(?:background|color|size|variant) (?:max|min)size notation
    preserveAspectRatio row(?:lines|spacing) rspace scriptlevel separator stretchy stroke-width viewBox voffset width
    [xy][12]`),
  style:
    /^(?:(?:height|(?:min-)?width|top|bottom|left|vertical-align|(?:margin|padding|border|background|text)(?:-[a-z]+)*|color):(?:calc\([^()]+\)|[-\w.%# ]+)(?:;|$)|position:relative;)+$/,
}

/**
 * The search for `.katex` starts at the parent, so an element can't vouch for itself with its own
 * class. Every attribute must pass: classes and styles by their values, others by their names. An
 * element without attributes needs only a listed name and the right place.
 */
export const isInFormula = (element: Element) =>
  Boolean(element.parentElement?.closest('.katex')) &&
  formula.elements.test(element.localName) &&
  [...element.attributes].every(({ name, value }) =>
    name === 'class'
      ? formula.classes.test(value)
      : name === 'style'
        ? formula.style.test(value)
        : formula.attributes.test(name),
  )
