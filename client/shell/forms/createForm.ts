import { createUniqueId, onCleanup } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { escapeHTML } from '../../platform/markup'
import { afterFlush, autorun, nonreactive, ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { latest, oneAtATime } from '../../platform/requests'
import { equal, type Fields, mapValues } from '../../platform/store/values'
import { holdReload } from '../../platform/upgrades'
import { handleError } from '../errors'
import { toast } from '../overlays/toasts'
import type { Binding, ErrorText } from './Field'
import { holdEdits, keptEdits } from './keptEdits'
import { type Edits, filterValues, rebased, rebasedEdits } from './rebased'

type Name<Values> = keyof Values & string
export type Errors<Values> = Partial<Record<keyof Values, ErrorText | false>>

interface Options<Values> {
  /** The form element's id, for styles that need it. */
  id?: string
  /**
   * Returns the stored values, and runs again when what it read changes. The edits are then laid over the new ones;
   * undefined means "not there yet". A promise is asked for once more by a save, so that what others have changed since
   * stays. Unless `keptAs` says otherwise, a new one is another record, for which the form starts afresh.
   */
  load: () => Values | undefined | Promise<Values>
  /**
   * For a form that one click can leave, as on a page or in a panel: the key of its title, the id of its record, and the
   * record's name if `name` is none of its values. The texts that are written into it wait until the form of that record
   * is opened again.
   */
  keptAs?: () => [title: string, id?: string, name?: string]
  validate?: (values: Values) => Errors<Values>
  /** Also shows what `validate` finds in toasts. */
  withToasts?: boolean
  /**
   * What it throws is shown to the user. If it throws or returns false, the edits still count as changes. By the time
   * it runs the form may show another record, or be gone: the values tell which one to save.
   */
  save: (values: Values, changes: Partial<Values>) => unknown
  /**
   * Runs only if the form is still shown, so it can close a dialog or go to another page. A form that sends something new
   * each time empties itself with `markSaved` here: if `save` returned false for that, what was sent would be offered again.
   */
  onSaved?: () => void
}

/** Thrown by `save` to show an error under one field instead of in a toast. */
export class FieldError extends Error {
  readonly field: string
  readonly text: ErrorText

  constructor(field: string, text: ErrorText) {
    super(`The field "${field}" was refused`)
    this.field = field
    this.text = text
  }
}

const keyOf = (name: (string | undefined)[] = []) => name.slice(0, 2).join(' ')

/** The state of a form: the stored values, with the user's edits laid over them. `<Form>` draws it. */
export const createForm = <Values extends object>(options: Options<Values>) => {
  const { id = createUniqueId() } = options
  const stored = new ReactiveVar<Values | undefined>(undefined)
  const edits = new ReactiveVar<Edits>({})
  /** Texts from an earlier visit that don't show, since others have saved something else in their place. */
  const replaced = new ReactiveVar<Edits>({})
  const loadError = new ReactiveVar<unknown>(undefined)
  /** By field, from a submit until it is edited: the text of a refusal, or true for an error that `validate` tells. */
  const errors = new ReactiveVar<Record<string, ErrorText | boolean>>({})
  const loading = latest((answer: Promise<Values>) => answer)
  const kept = keptEdits()
  /** Names the record. Each has an object of its own, so that a save that ends late leaves the next one alone. */
  let shown: { as?: ReturnType<NonNullable<typeof options.keptAs>> } = {}
  /** Whether the record has just been added, and is about to get its id. */
  let isAdded = false

  const storedValues = (): Fields => ({ ...stored.get() })
  const valuesOf = (edits: Edits) => mapValues(edits, ({ value }) => value)
  const values = () => ({ ...storedValues(), ...valuesOf(edits.get()) }) as Values
  const changes = () => filterValues(edits.get(), ({ value }, name) => !equal(value, storedValues()[name]))
  const findErrors = () => {
    const found: Errors<Values> = (stored.get() && options.validate?.(values())) || {}
    return filterValues(found as Record<string, ErrorText>, Boolean)
  }

  const reset = () => {
    edits.set({})
    replaced.set({})
    errors.set({})
  }

  const title = () => {
    const [key, , name = storedValues().name] = shown.as!
    return name ? `${t(key)} (${name})` : t(key)
  }

  const leave = () =>
    nonreactive(() => {
      const texts = filterValues(edits.get(), ({ isText }) => isText)
      if (shown.as) kept.keep(keyOf(shown.as), title(), { ...replaced.get(), ...texts })
      shown = {}
    })
  onCleanup(leave)

  const rebase = () => edits.set(rebasedEdits(edits.get(), storedValues()))

  const show = (now: Values | undefined) =>
    nonreactive(() => {
      stored.set(now)
      if (!now) return
      const earlier = rebasedEdits({ ...replaced.get(), ...kept.take(keyOf(shown.as)) }, now)
      replaced.set(filterValues(earlier, ({ before }, name) => !equal(before, storedValues()[name])))
      edits.set({ ...filterValues(earlier, (_, name) => !(name in replaced.get())), ...edits.get() })
      if (!saving.running()) rebase()
    })

  const load = () => {
    const answer = options.load()
    const name = nonreactive(() => options.keptAs?.())
    const isRenamed = keyOf(name) !== keyOf(shown.as)
    if (name ? isRenamed && !isAdded : answer instanceof Promise) {
      leave()
      reset()
      stored.set(undefined)
    }
    if (isRenamed) isAdded = false
    shown.as = name
    loadError.set(undefined)
    if (answer instanceof Promise) {
      nonreactive(() => loading.run(answer)).then(show, (error) => loadError.set(error))
    } else {
      loading.drop()
      show(answer)
    }
  }

  const set = <Field extends Name<Values>>(name: Field, value: Values[Field], isText?: boolean) =>
    nonreactive(() => {
      const edit = edits.get()[name] ?? { before: storedValues()[name] }
      edits.set({ ...edits.get(), [name]: { ...edit, value, isText } })
      // A field that is back at its stored value follows it again, unless a save is about to replace that value.
      if (!saving.running()) edits.set(changes())
      errors.set({ ...errors.get(), [name]: false })
    })

  const markSaved = (saved: Partial<Values>) => {
    stored.set({ ...stored.get()!, ...saved })
    replaced.set(filterValues(replaced.get(), (_, name) => !(name in saved)))
    // What has been typed since is an edit of that.
    edits.set(
      mapValues(edits.get(), (edit, name) => (name in saved ? { ...edit, before: storedValues()[name] } : edit)),
    )
    if (!saving.running()) rebase()
  }

  const focusError = () =>
    afterFlush(() => document.getElementById(id)?.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus())

  /** Returns true if it has saved what the form still shows. */
  const send = async () => {
    const before = stored.get()
    if (!before) return
    const found = findErrors()
    errors.set(mapValues(found, () => true))
    if (Object.keys(found).length > 0) {
      if (options.withToasts) {
        for (const error of Object.values(found))
          toast.error(typeof error === 'string' ? escapeHTML(error) : error.html)
      }
      return focusError()
    }
    const sent = valuesOf(changes()) as Partial<Values>
    const sentFor = shown
    let merged: Values | undefined
    try {
      const now = options.load()
      // Nothing may be saved as whoever logs in next.
      if (now instanceof Promise) merged = rebased(values(), before, await latest(() => now).run())
      if ((await options.save(merged ?? values(), sent)) === false) return
    } catch (error) {
      if (!(error instanceof FieldError)) return void handleError(error)
      errors.set({ [error.field]: error.text })
      return focusError()
    }
    if (sentFor !== shown) {
      kept.drop(keyOf(sentFor.as), sent)
      // Whoever has gone back to the list may have been there before the change.
      if (merged) realtime.unseenChanges.changed()
      return
    }
    // If the server's own version of a value has arrived meanwhile, it wins over what was sent.
    const saved = merged ?? rebased(stored.get() ?? before, before, { ...before, ...sent })
    markSaved(sent)
    stored.set(saved)
    isAdded = !shown.as?.[1]
    return true
  }
  const saving = oneAtATime(() => send().finally(rebase))

  autorun(load)
  const isEdited = () => Object.keys({ ...edits.get(), ...replaced.get() }).length > 0
  if (options.keptAs) holdEdits(() => (isEdited() ? [title()] : []))
  else holdReload(isEdited)

  const errorOf = (name: string) => {
    const error = errors.get()[name]
    // A correction in one field can settle the error of another.
    return (error === true ? findErrors()[name] : error) || undefined
  }

  return {
    id,
    loaded: () => stored.get() !== undefined,
    loadError: () => loadError.get(),
    reload: () => nonreactive(load),
    /** Empty until the form has loaded. */
    values,
    set,
    /** Empty until the form has loaded. */
    stored: () => storedValues() as Values,
    /** Whether it shows texts from an earlier visit. */
    restored: () => Object.values(edits.get()).some(({ isEarlier }) => isEarlier),
    /** Whether there are others, which don't show since something else has been saved in their place. */
    hidesTexts: () => Object.keys(replaced.get()).some((name) => !(name in edits.get())),
    /** Shows those too. */
    restoreAll: () =>
      nonreactive(() => {
        const texts = mapValues(replaced.get(), (text, name) => ({ ...text, before: storedValues()[name] }))
        edits.set({ ...texts, ...edits.get() })
        replaced.set({})
      }),
    changed: () => Object.keys(changes()).length > 0,
    valid: () => Object.keys(findErrors()).length === 0,
    /** Drops the edits and the errors. */
    reset,
    submit: () =>
      // Once it is no longer saving, what was typed meanwhile is kept if this closes the form.
      nonreactive(saving.run).then((isSaved) => void (isSaved && options.onSaved?.())),
    saving: saving.running,
    /** Takes these values as stored: for a `save` that sends field by field and may fail halfway, and for an emptied form. */
    markSaved,
    /** Binds a control: `<TextField label={t('Topic')} {...form.field('topic')} />`. */
    field: <Field extends Name<Values>>(name: Field): Binding<Values[Field]> => ({
      name,
      get value() {
        return values()[name]
      },
      get changed() {
        return name in changes()
      },
      get error() {
        return errorOf(name)
      },
      onChange: (value, isText) => set(name, value, isText),
    }),
  }
}

export type FormState<Values extends object> = ReturnType<typeof createForm<Values>>

/** What the frame and the buttons need of any form, whatever its values. */
export type AnyForm = Omit<FormState<object>, 'values' | 'set' | 'markSaved' | 'field'>
