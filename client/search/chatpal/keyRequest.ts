const atom = String.raw`[^<>()[\]\\.,;:\s@"]+`
const localPart = String.raw`${atom}(\.${atom})*|".+"`
const domain = String.raw`\[\d{1,3}(\.\d{1,3}){3}\]|([a-z\d-]+\.)+[a-z]{2,}`
/** What the service accepts, which is less than `isEmail` does. */
const address = new RegExp(`^(${localPart})@(${domain})$`)

/** Returns the text key of the first reason why no API key can be requested, if there is one. */
export const findMistake = ({ email, readtac }: { email: string; readtac: boolean }) => {
  if (!readtac) return 'Chatpal_ERROR_TAC_must_be_checked'
  if (!email) return 'Chatpal_ERROR_Email_must_be_set'
  if (!address.test(email.toLowerCase())) return 'Chatpal_ERROR_Email_must_be_valid'
}
