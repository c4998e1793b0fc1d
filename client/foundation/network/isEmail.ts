const quotedPair = String.raw`\\[\x00-\x7F]`
const atom = String.raw`[^\x00-\x20"(),.:;<>@[\\\]]+`
const word = String.raw`(?:${atom}|"(?:[^\r"\\]|${quotedPair})*")`
const domainPart = String.raw`(?:${atom}|\[(?:[^\r[\\\]]|${quotedPair})*\])`
const emailPattern = new RegExp(String.raw`^${word}(?:\.${word})*@${domainPart}(?:\.${domainPart})*$`)

/** Whether a text is one e-mail address, as RFC 822 has it. */
export const isEmail = (text: string) => emailPattern.test(text)
