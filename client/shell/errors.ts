import { hasText, t } from '../foundation/texts'
import { escapeHTML } from '../platform/markup'
import { toast } from './toasts'

type Details = Record<string, unknown>

/** As server methods and their client stubs fail, or a request to the server. */
interface Failure {
  error?: string | number
  details?: unknown
  message?: string
  xhr?: { responseJSON?: { errorType?: string; details?: unknown } }
}

/** Some details are keys, others names that people chose, which must not be read as keys. */
const translated = (details: unknown): Details =>
  Object.fromEntries(
    Object.entries(details instanceof Object ? details : {}).map(([name, value]) => [
      name,
      typeof value === 'string' && hasText(value) ? t(value) : value,
    ]),
  )

/** Tells the person why something failed, or with `display` off gives the text, fit to stand in markup. */
export const handleError = (failure: unknown, display = true) => {
  const { error, details, message, xhr } = failure as Failure
  const answer = xhr?.responseJSON
  const code = String(error ?? answer?.errorType ?? message)
  const values = translated(details ?? answer?.details)
  if (!display) return escapeHTML(t(code, values))
  // Whoever has logged out knows why nothing came of it.
  if (code === 'login-ended') return
  const escaped = Object.fromEntries(Object.entries(values).map(([name, value]) => [name, escapeHTML(String(value))]))
  toast.error(t(code, escaped), escaped.errorTitle)
}
