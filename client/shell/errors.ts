import { hasText, labelText, loadAllTexts, t, textsOrTimeout } from '../foundation/language/texts'
import { escapeHTML } from '../platform/markup'
import { toast } from './overlays/toasts'

// @texts 4* 50* connection-lost internal-error no-answer too-many-requests

type Details = Record<string, unknown>

/** An error from a server method, a client stub or a REST request. */
interface Failure {
  error?: string | number
  details?: unknown
  message?: string
  xhr?: { status?: number; responseJSON?: { errorType?: string; details?: unknown } }
}

/** Some details are translation keys, others user-chosen names, which must not be translated. */
const translated = (details: unknown): Details =>
  Object.fromEntries(
    Object.entries(details instanceof Object ? details : {}).map(([name, value]) => [
      name,
      typeof value === 'string' ? labelText(value) : value,
    ]),
  )

/** Many servers send only a status code. */
const codeOf = ({ error, message, xhr }: Failure) =>
  String(error ?? xhr?.responseJSON?.errorType ?? (message || xhr?.status))

/** An error may pass through several handlers, such as `call` and then a form. Only the first shows it. */
const shownErrors = new WeakSet<object>()

const show = (code: string, details: unknown) => {
  const values = Object.entries(translated(details)).map(([name, value]) => [name, escapeHTML(String(value))])
  const escaped = Object.fromEntries(values)
  // A code without a text is shown as it is.
  toast.error(t(hasText(code) ? code : escapeHTML(code), escaped), escaped.errorTitle)
}

/** Shows an error to the user or, if `display` is false, returns its text, safe for use in markup. */
export const handleError = (failure: unknown, display = true) => {
  const details = (failure as Failure).details ?? (failure as Failure).xhr?.responseJSON?.details
  const code = codeOf(failure as Failure)
  if (!display) return escapeHTML(t(code, translated(details)))
  // Calls cancelled by a logout need no message.
  if (code === 'login-ended' || shownErrors.has(failure as object)) return
  if (failure instanceof Error) shownErrors.add(failure)
  // The server may name any text, as the code or among the details.
  if (hasText(code) && !details) show(code, details)
  else textsOrTimeout(loadAllTexts()).then(() => show(code, details))
}
