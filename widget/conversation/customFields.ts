import { api } from '../server/api'
import { onChange, state } from '../state/store'
import { isNextVisitor } from '../state/visitor'

/** What the host page has set while there was no visitor to set it on. */
const waiting = new Map<string, { value: unknown; overwrite: boolean }>()

const flush = () => {
  if (!state.user) return
  for (const [key, field] of waiting) api.sendCustomField({ key, ...field }).catch(() => {})
  waiting.clear()
}

export const setCustomField = (key: string, value: unknown, overwrite = true) => {
  waiting.set(key, { value, overwrite })
  flush()
}

export const sendCustomFieldsOnceRegistered = () =>
  onChange((previous) => {
    if (isNextVisitor(previous)) waiting.clear()
    flush()
  })
