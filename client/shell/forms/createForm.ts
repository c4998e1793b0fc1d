import { createUniqueId, onCleanup } from 'solid-js'
import { escapeHTML } from '../../platform/markup'
import { afterFlush, autorun, nonreactive, ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { latest, oneAtATime } from '../../platform/requests'
import { equal } from '../../platform/store/values'
import { holdReload } from '../../platform/upgrades'
import { handleError } from '../errors'
import { toast } from '../overlays/toasts'
import type { Binding, ErrorText } from './Field'
import { holdEdits, keptEdits } from './keptEdits'
import { rebased } from './rebased'

type Name<Values> = keyof Values & string
export type Errors<Values> = Partial<Record<keyof Values, ErrorText | false>>

interface Options<Values> {
  /** The form element's id, for styles that need it. */
  id?: string
  /**
   * Returns the stored values, and runs again when what it read changes. Plain values are followed, and what the user
   * has edited stays; undefined means "not there yet". A promise starts the form afresh, as for another record; a save
   * asks for it once more, so that what others have changed since stays.
   */
  load: () => Values | undefined | Promise<Values>
  /**
   * Names the form and its record, for a form that one click can leave, as on a page or in a panel. What is typed then
   * waits until the form is opened again.
   */
  keptAs?: () => string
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

interface Kept<Values> {
  /** The values that were stored when it was typed. */
  before: Values
  edited: Partial<Values>
}

const filter = <T extends object>(record: T, keep: (name: Name<T>) => unknown) =>
  Object.fromEntries(Object.entries(record).filter(([name]) => keep(name as Name<T>))) as Partial<T>

/** The state of a form: the stored values, with the user's edits laid over them. `<Form>` draws it. */
export const createForm = <Values extends object>(options: Options<Values>) => {
  const { id = createUniqueId() } = options
  const stored = new ReactiveVar<Values | undefined>(undefined)
  const edits = new ReactiveVar<Partial<Values>>({})
  const loadError = new ReactiveVar<unknown>(undefined)
  /** The errors from the last submit, minus the fields that have been edited since. */
  const invalid = new ReactiveVar<Errors<Values>>({})
  const refusal = new ReactiveVar<FieldError | undefined>(undefined)
  const loading = latest((answer: Promise<Values>) => answer)
  /** Whether the edits are from an earlier visit. */
  const restored = new ReactiveVar(false)
  const keptForms = keptEdits()
  let keptName: string | undefined
  /** Runs if a save fails whose form has been left meanwhile. */
  let keepUnsaved: (() => void) | undefined
  /** Counts the records loaded, so that a save that ends late leaves the next one alone. */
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
    restored.set(false)
    invalid.set({})
    refusal.set(undefined)
  }

  /** Keeps for the next visit what is not saved. */
  const keep = () =>
    nonreactive(() => {
      const before = stored.get()
      const edited = changes()
      const name = keptName
      if (!name || !before || Object.keys(edited).length === 0) return
      const put = () => void keptForms.set(name, { before, edited } satisfies Kept<Values>)
      if (saving.running()) keepUnsaved = put
      else put()
    })

  const show = (now: Values | undefined) => {
    const isFirst = !nonreactive(() => stored.get())
    stored.set(now)
    const kept = keptName && isFirst && now && (keptForms.get(keptName) as Kept<Values> | undefined)
    if (!kept) return
    keptForms.delete(keptName!)
    const merged = rebased({ ...kept.before, ...kept.edited }, kept.before, now)
    edits.set(filter(merged, (field) => field in kept.edited))
    restored.set(true)
  }

  const load = () => {
    const answer = options.load()
    const name = options.keptAs?.()
    loadError.set(undefined)
    if (!(answer instanceof Promise)) {
      loading.drop()
      keptName = name
      return show(answer)
    }
    keep()
    keptName = name
    record++
    reset()
    stored.set(undefined)
    nonreactive(() => loading.run(answer)).then(show, (error) => loadError.set(error))
  }
  autorun(load)
  const hold = options.keptAs ? holdEdits : holdReload
  hold(() => Object.keys(edits.get()).length > 0)

  const set = <Field extends Name<Values>>(name: Field, value: Values[Field]) =>
    nonreactive(() => {
      edits.set({ ...edits.get(), [name]: value })
      // A field that is back at its stored value follows it again, unless a save is about to replace that value.
      if (!saving.running()) edits.set(changes())
      invalid.set({ ...invalid.get(), [name]: false })
      if (refusal.get()?.field === name) refusal.set(undefined)
    })

  const markSaved = (saved: Partial<Values>) => {
    stored.set({ ...stored.get()!, ...saved })
    edits.set(filter(edits.get(), (name) => !(name in saved && equal(edits.get()[name], saved[name]))))
  }

  const focusError = () =>
    afterFlush(() => document.getElementById(id)?.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus())

  const saving = oneAtATime(async () => {
    const before = stored.get()
    if (!before) return
    refusal.set(undefined)
    restored.set(false)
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
    options.onSaved?.()
  })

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
    /** Whether it still shows edits from an earlier visit. */
    restored: () => restored.get() && Object.keys(changes()).length > 0,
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
      onChange: (value) => set(name, value),
    }),
  }
}

export type FormState<Values extends object> = ReturnType<typeof createForm<Values>>

/** What the frame and the buttons need of any form, whatever its values. */
export type AnyForm = Omit<FormState<object>, 'values' | 'set' | 'markSaved' | 'field'>
