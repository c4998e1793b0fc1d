import { createUniqueId, onCleanup } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { escapeHTML } from '../../platform/markup'
import { afterFlush, autorun, nonreactive, ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { latest, oneAtATime } from '../../platform/requests'
import { equal } from '../../platform/store/values'
import { holdReload } from '../../platform/upgrades'
import { handleError } from '../errors'
import { toast } from '../overlays/toasts'
import type { Binding, ErrorText } from './Field'
import { holdEdits, type KeptTexts, keptEdits, nothingKept } from './keptEdits'
import { rebased } from './rebased'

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
  /** Runs only if the form is still shown, so it can close a dialog or go to another page. */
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

const filter = <T extends object>(record: T, keep: (name: Name<T>) => unknown) =>
  Object.fromEntries(Object.entries(record).filter(([name]) => keep(name as Name<T>))) as Partial<T>

const keyOf = (name: (string | undefined)[] = []) => name.slice(0, 2).join(' ')

/** The state of a form: the stored values, with the user's edits laid over them. `<Form>` draws it. */
export const createForm = <Values extends object>(options: Options<Values>) => {
  const { id = createUniqueId() } = options
  const stored = new ReactiveVar<Values | undefined>(undefined)
  /** What was stored when the edits were made. */
  let base: Values | undefined
  const edits = new ReactiveVar<Partial<Values>>({})
  /** What was stored where a text was written, when it was begun. */
  const written = new Map<string, unknown>()
  const loadError = new ReactiveVar<unknown>(undefined)
  /** The errors from the last submit, minus the fields that have been edited since. */
  const invalid = new ReactiveVar<Errors<Values>>({})
  const refusal = new ReactiveVar<FieldError | undefined>(undefined)
  const loading = latest((answer: Promise<Values>) => answer)
  const keptForms = keptEdits()
  /** What was kept at the last visit. */
  const earlier = new ReactiveVar<KeptTexts<Values>>(nothingKept)
  let shownAs: ReturnType<NonNullable<typeof options.keptAs>> | undefined
  /** Whether the record has just been added, and is about to get its id. */
  let isAdded = false
  /** Runs if a save fails whose form has been left meanwhile. */
  let keepUnsaved: (() => void) | undefined
  /** Counts the records shown, so that a save that ends late leaves the next one alone. */
  let record = 0
  onCleanup(() => {
    keep()
    record++
  })

  const values = () => ({ ...stored.get(), ...edits.get() }) as Values
  const changes = () => filter(edits.get(), (name) => !equal(edits.get()[name], stored.get()?.[name]))
  const findErrors = () => {
    const errors: Errors<Values> = (stored.get() && options.validate?.(values())) || {}
    return filter(errors, (name) => errors[name]) as Errors<Values>
  }

  const reset = () => {
    edits.set({})
    written.clear()
    earlier.set(nothingKept)
    invalid.set({})
    refusal.set(undefined)
  }

  const title = () => {
    const [key, , name = (stored.get() as { name?: string } | undefined)?.name] = shownAs!
    return name ? `${t(key)} (${name})` : t(key)
  }

  /** The texts of an earlier visit that don't show, since others have saved something else in their place. */
  const hidden = () => {
    const { before, texts } = earlier.get()
    const now: Partial<Values> = { ...stored.get() }
    const [own, theirs] = [rebased(texts, before, now), rebased(now, before, texts)]
    return filter(own, (name) => name in texts && !(name in changes()) && !equal(own[name], theirs[name]))
  }

  /** Keeps for the next visit what was written and is not saved. */
  const keep = () =>
    nonreactive(() => {
      const texts = { ...hidden(), ...filter(changes(), (name) => written.has(name)) }
      if (!shownAs || Object.keys(texts).length === 0) return
      const [key, kept] = [keyOf(shownAs), { title: title(), before: Object.fromEntries(written), texts }]
      const put = () => void keptForms.set(key, kept)
      if (saving.running()) keepUnsaved = put
      else put()
    })

  const restore = (now: Values) => {
    const kept = (keptForms.get(keyOf(shownAs)) ?? nothingKept) as KeptTexts<Values>
    keptForms.delete(keyOf(shownAs))
    earlier.set(kept)
    const { before, texts } = kept
    for (const name in texts) written.set(name, before[name])
    const disputed = hidden()
    edits.set(filter(rebased(texts, before, now), (name) => name in texts && !(name in disputed)))
  }

  /** Lays the edits over what is stored by now, value by value. */
  const rebase = () => {
    const now = stored.get()
    if (!now || !base) return
    const merged = rebased(values(), base, now)
    edits.set(filter(merged, (name) => name in edits.get() && !equal(merged[name], now[name])))
    base = now
  }

  const show = (now: Values | undefined) =>
    nonreactive(() => {
      stored.set(now)
      if (now && !base) restore((base = now))
      if (!saving.running()) rebase()
    })

  const load = () => {
    const answer = options.load()
    const name = nonreactive(() => options.keptAs?.())
    const isRenamed = keyOf(name) !== keyOf(shownAs)
    const isOther = name ? isRenamed && !isAdded : answer instanceof Promise
    if (isOther) {
      keep()
      record++
      reset()
      stored.set(undefined)
      base = undefined
    }
    if (isRenamed) isAdded = false
    shownAs = name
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
      if (isText && !(written.has(name) && name in edits.get())) written.set(name, stored.get()?.[name])
      edits.set({ ...edits.get(), [name]: value })
      // A field that is back at its stored value follows it again, unless a save is about to replace that value.
      if (!saving.running()) edits.set(changes())
      invalid.set({ ...invalid.get(), [name]: false })
      if (refusal.get()?.field === name) refusal.set(undefined)
    })

  const markSaved = (saved: Partial<Values>) => {
    stored.set({ ...stored.get()!, ...saved })
    base = { ...base!, ...saved }
    for (const name in saved) if (written.has(name)) written.set(name, saved[name])
    edits.set(filter(edits.get(), (name) => !(name in saved && equal(edits.get()[name], saved[name]))))
    earlier.set(nothingKept)
  }

  const focusError = () =>
    afterFlush(() => document.getElementById(id)?.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus())

  const send = async () => {
    const before = stored.get()
    if (!before) return
    refusal.set(undefined)
    invalid.set(findErrors())
    const errors = Object.values(invalid.get()) as ErrorText[]
    if (errors.length > 0) {
      if (options.withToasts) {
        for (const error of errors) toast.error(typeof error === 'string' ? escapeHTML(error) : error.html)
      }
      return focusError()
    }
    const sent = changes()
    const savedRecord = record
    let merged: Values | undefined
    try {
      const now = options.load()
      // Nothing may be saved as whoever logs in next.
      if (now instanceof Promise) merged = rebased(values(), before, await latest(() => now).run())
      if ((await options.save(merged ?? values(), sent)) === false) return
      keepUnsaved = undefined
      if (savedRecord !== record) {
        // Whoever has gone back to the list may have been there before the change.
        if (merged) realtime.unseenChanges.changed()
        return
      }
    } catch (error) {
      if (!(error instanceof FieldError)) return void handleError(error)
      refusal.set(error)
      return focusError()
    } finally {
      keepUnsaved?.()
      keepUnsaved = undefined
    }
    // If the server's own version of a value has arrived meanwhile, it wins over what was sent.
    const arrived = filter(stored.get() ?? before, (name) => name in sent && !equal(stored.get()?.[name], before[name]))
    markSaved(sent)
    markSaved(merged ?? arrived)
    isAdded = !shownAs?.[1]
    options.onSaved?.()
  }
  const saving = oneAtATime(() => send().finally(rebase))

  autorun(load)
  const isEdited = () => Object.keys({ ...edits.get(), ...hidden() }).length > 0
  if (options.keptAs) holdEdits(() => (isEdited() ? [title()] : []))
  else holdReload(isEdited)

  const errorOf = (name: Name<Values>): ErrorText | undefined => {
    if (refusal.get()?.field === name) return refusal.get()?.text
    // A correction in one field can settle the error of another.
    const error: ErrorText | false | undefined = invalid.get()[name] && findErrors()[name]
    return error || undefined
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
    stored: () => ({ ...stored.get() }) as Values,
    /** Whether it shows texts from an earlier visit. */
    restored: () => Object.keys(changes()).some((name) => name in earlier.get().texts),
    /** Whether there are others, which don't show since something else has been saved in their place. */
    hidesTexts: () => Object.keys(hidden()).length > 0,
    /** Shows those too. */
    restoreAll: () => {
      const texts = nonreactive(hidden)
      for (const name in texts) set(name, texts[name]!, true)
    },
    changed: () => Object.keys(changes()).length > 0,
    valid: () => Object.keys(findErrors()).length === 0,
    /** Drops the edits and the errors. */
    reset,
    submit: () => nonreactive(saving.run),
    saving: saving.running,
    /** Takes these values as stored: for a `save` that sends field by field, and may fail halfway. */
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
