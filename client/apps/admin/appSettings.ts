/*
 * Keeps the settings of one app and the form that edits them. Loading fills the list, the form
 * takes its stored values from there, and saving sends the changed settings and writes the
 * server's answer back into the list.
 */
import { ReactiveVar } from '../../platform/reactivity'
import { latest } from '../../platform/requests'
import { createForm, type FormState } from '../../shell/forms/createForm'
import type { AppSetting } from '../records'
import { Apps } from './Apps'
import { handleAPIError } from './appActions'

/** What is stored for what a control holds. */
const parse = ({ type }: AppSetting, entered: unknown) => {
  // biome-ignore lint/correctness/useParseIntRadix: a leading "0x" means base 16
  if (type === 'int') return Number.parseInt(String(entered))
  // Code and select values keep their spaces: in code they may matter, and a select value has to
  // equal one of the app's keys.
  return typeof entered === 'string' && type !== 'code' && type !== 'select' ? entered.trim() : entered
}

/** The form of an installed app's settings. */
export const createAppSettings = (appId: string, name: () => string | undefined) => {
  const list = new ReactiveVar<AppSetting[] | undefined>(undefined)
  const loading = latest(() => Apps.getAppSettings(appId))
  // A null or undefined value falls back to the package's default, while false, 0 and '' count as
  // set and stay.
  const show = (settings: AppSetting[]) =>
    list.set(
      settings.map((one) => ({
        ...one,
        value: one.value ?? one.packageValue,
        i18nPlaceholder: one.i18nPlaceholder || ' ',
      })),
    )

  // Filtered twice, since a field can differ from what is stored until it is parsed: ' Mill ' over
  // a stored 'Mill' is changed, yet trims to the same value and is dropped.
  const changes = () =>
    (list.get() ?? [])
      .filter(({ id }) => form.field(id).changed)
      .map((one) => ({ ...one, value: parse(one, form.values()[one.id]), oldValue: one.value, hasChanged: true }))
      .filter(({ value, oldValue }) => value !== oldValue)

  const form: FormState<Record<string, unknown>> = createForm({
    keptAs: () => ['App_Details', appId, name()],
    load() {
      const settings = list.get()
      return settings && Object.fromEntries(settings.map(({ id, value }) => [id, value]))
    },
    async save(): Promise<boolean> {
      // Yields false when nothing changed and undefined when the request failed; both end as an
      // unsuccessful save.
      const saved = !isPristine() && (await Apps.setAppSettings(appId, changes()).catch(handleAPIError))
      if (!saved) return false
      // The server has the last word on a saved value; settings it does not return keep theirs.
      list.set(list.get()!.map((one) => ({ ...one, value: saved.find(({ id }) => id === one.id)?.value ?? one.value })))
      return true
    },
  })
  const isPristine = () => changes().length === 0
  return { form, isPristine, list: () => list.get() ?? [], load: () => loading.run().then(show, handleAPIError) }
}
