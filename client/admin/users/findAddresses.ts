const label = '[a-z\\d](?:[a-z\\d-]{0,61}[a-z\\d])?'

/** What the HTML standard accepts in an email field. */
const address = new RegExp(`^[\\w.!#$%&'*+/=?^\`{|}~-]+@${label}(?:\\.${label})*$`, 'i')

/** The email addresses in a list separated by blanks, commas or semicolons. */
export const findAddresses = (text: string) => text.split(/[\s,;]/).filter((piece) => address.test(piece))
