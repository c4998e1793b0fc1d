import { createSignal, onCleanup } from 'solid-js'
import { latest, oneAtATime } from '../../platform/requests'
import { holdEdits, keptEdits } from '../../shell/forms/keptEdits'
import type { AppSetting } from '../records'
import { Apps } from './Apps'
import { handleAPIError } from './appActions'

/** What is stored for what a control holds. */
const parse = ({ type }: AppSetting, entered: unknown) => {
  // biome-ignore lint/correctness/useParseIntRadix: a leading "0x" means base 16
  if (type === 'int') return Number.parseInt(String(entered))
  return typeof entered === 'string' && type !== 'code' && type !== 'select' ? entered.trim() : entered
}

/** An installed app's settings, with the administrator's edits laid over them. */
export const createAppSettings = (appId: string) => {
  const name = `app ${appId}`
  const keptForms = keptEdits()
  const kept = keptForms.get(name) as { stored: AppSetting[]; edits: Map<string, unknown> } | undefined
  keptForms.delete(name)
  const [stored, setStored] = createSignal(kept?.stored ?? [])
  const [edits, setEdits] = createSignal(kept?.edits ?? new Map<string, unknown>())
  /** What was last sent. The server may tell of it before it answers. */
  let sent = new Map<string, unknown>()
  const loading = latest(() => Apps.getAppSettings(appId))

  holdEdits(() => edits().size > 0)
  onCleanup(() => {
    if (changes().length > 0) keptForms.set(name, { stored: stored(), edits: edits() })
  })

  const cancel = () => void setEdits(new Map())

  const changes = () =>
    stored()
      .filter(({ id }) => edits().has(id))
      .map((setting) => ({ ...setting, value: parse(setting, edits().get(setting.id)), oldValue: setting.value }))
      .filter(({ value, oldValue }) => value !== oldValue)

  const saving = oneAtATime(async () => {
    const typed = edits()
    const changed = changes().map((setting) => ({ ...setting, hasChanged: true }))
    if (changed.length === 0) return
    sent = new Map(changed.map(({ id, value }) => [id, value]))
    const saved = new Map((await Apps.setAppSettings(appId, changed)).map(({ id, value }) => [id, value]))
    setStored(
      stored().map((setting) => (saved.has(setting.id) ? { ...setting, value: saved.get(setting.id) } : setting)),
    )
    // What was typed during the request is still an edit.
    setEdits(new Map([...edits()].filter(([id, value]) => !saved.has(id) || value !== typed.get(id))))
  })

  return {
    list: stored,
    /** What others have changed replaces the edit of that setting. */
    load: () =>
      loading.run().then((settings) => {
        const before = new Map(stored().map(({ id, value }) => [id, value]))
        const now = settings.map((one) => ({
          ...one,
          value: one.value ?? one.packageValue,
          i18nPlaceholder: one.i18nPlaceholder || ' ',
        }))
        const untouched = now.filter(({ id, value }) => value === before.get(id) || value === sent.get(id))
        const kept = new Set(untouched.map(({ id }) => id))
        setStored(now)
        setEdits(new Map([...edits()].filter(([id]) => kept.has(id))))
      }, handleAPIError),
    shownValue: ({ id, value }: AppSetting) => (edits().has(id) ? edits().get(id) : value),
    edit: (id: string, entered: unknown) => void setEdits(new Map(edits()).set(id, entered)),
    isPristine: () => changes().length === 0,
    cancel,
    save: () => saving.run().catch(handleAPIError),
    isSaving: saving.running,
  }
}
