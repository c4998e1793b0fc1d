import { createSignal } from 'solid-js'
import type { LiveText } from '../languages/translate'
import { failureText } from '../server/api'
import { createToken } from './token'

interface AlertRecord {
  id: string
  text: LiveText
  tone: 'success' | 'warning' | 'error'
  hideCloseButton?: boolean
}

const [alerts, setAlerts] = createSignal<AlertRecord[]>([])

export { alerts }

export const dismissAlert = (id: string) => setAlerts((shown) => shown.filter((alert) => alert.id !== id))

/** Shows a banner under the header, in place of one with the same id. A `timeout` of 0 lets it stay. */
export const showAlert = ({
  id = createToken(),
  timeout = 3000,
  ...rest
}: Omit<AlertRecord, 'id'> & { id?: string; timeout?: number }) => {
  const alert = { id, ...rest }
  setAlerts((shown) => [...shown.filter((other) => other.id !== id), alert])
  if (timeout > 0) setTimeout(() => setAlerts((shown) => shown.filter((other) => other !== alert)), timeout)
}

/** Once, though several messages may fail for the same reason: on a phone they would push the composer out of sight. */
export const showError = (text: LiveText, timeout = 5000) => showAlert({ id: text(), text, tone: 'error', timeout })

export const showFailure = (failure: unknown) => showError(failureText(failure))
