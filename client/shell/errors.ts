import { hasText, loadAllTexts, t } from '../foundation/language/texts'
import { escapeHTML } from '../platform/markup'
import { toast } from './overlays/toasts'

// @texts error-* 40* 50* too-many-requests

type Details = Record<string, unknown>

/** As server methods and their client stubs fail, or a request to the server. */
interface Failure {
  error?: string | number
  details?: unknown
  message?: string
  xhr?: { status?: number; responseJSON?: { errorType?: string; details?: unknown } }
}

/** Some details are keys, others names that people chose, which must not be read as keys. */
const translated = (details: unknown): Details =>
  Object.fromEntries(
    Object.entries(details instanceof Object ? details : {}).map(([name, value]) => [
      name,
      typeof value === 'string' && hasText(value) ? t(value) : value,
    ]),
  )

/** Without an answer there is only what the browser says in its own words, and many servers give a number alone. */
const codeOf = ({ error, message, xhr }: Failure) => {
  const known = error ?? xhr?.responseJSON?.errorType
  return String(known ?? (xhr?.status === 0 ? 'connection-lost' : message || xhr?.status))
}

/** A failure may pass several hands, such as `call` and then a form. Only the first shows it. */
const told = new WeakSet<object>()

const show = (code: string, details: unknown) => {
  const values = Object.entries(translated(details)).map(([name, value]) => [name, escapeHTML(String(value))])
  const escaped = Object.fromEntries(values)
  toast.error(t(code, escaped), escaped.errorTitle)
}

/** Without a connection the texts never arrive, and the error must still be shown. */
const textsOrTimeout = () => Promise.race([loadAllTexts(), new Promise((resolve) => setTimeout(resolve, 2000))])

/** Tells the person why something failed, or with `display` off gives the text, fit to stand in markup. */
export const handleError = (failure: unknown, display = true) => {
  const details = (failure as Failure).details ?? (failure as Failure).xhr?.responseJSON?.details
  const code = codeOf(failure as Failure)
  if (!display) return escapeHTML(t(code, translated(details)))
  // Whoever has logged out knows why nothing came of it.
  if (code === 'login-ended' || told.has(failure as object)) return
  if (failure instanceof Error) told.add(failure)
  // The server may name any text, as the code or among the details.
  if (hasText(code) && !details) show(code, details)
  else textsOrTimeout().then(() => show(code, details))
}
