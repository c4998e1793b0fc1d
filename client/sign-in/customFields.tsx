import { For, Show } from 'solid-js'
import { labelText } from '../foundation/language/texts'
import { settings } from '../foundation/settings'
import { computed, nonreactive } from '../platform/reactivity'
import { template } from '../platform/templates'
import type { Binding } from '../shell/forms/Field'
import { Select } from '../shell/forms/Select'
import { TextField } from '../shell/forms/TextField'
import './customFields.css'

export interface CustomField {
  /** "text" or "select". Other types are not shown in forms. */
  type?: string
  options?: string[]
  defaultValue?: string
  hideFromForm?: boolean
  required?: boolean
  minLength?: number
  maxLength?: number
}

let lastValid: Record<string, CustomField> = {}

/** The custom user fields defined by the administrator, by name. Reactive. */
export const customFields = computed(() => {
  const setting = settings.get('Accounts_CustomFields')
  try {
    lastValid = (typeof setting === 'string' && setting.trim() && JSON.parse(setting)) || {}
  } catch (error) {
    console.error('Invalid JSON for Accounts_CustomFields', error)
  }
  return lastValid
})

interface Data {
  /** The stored values. Changing them does not overwrite what the user is typing. */
  formData?: Record<string, unknown>
  /** Omits the fields that are marked as hidden from forms. */
  hideFromForm?: boolean
  /** Adds an empty option to each select. */
  new?: boolean
  /** Binds the fields to a form, which loads `customFieldValues`. */
  field?(name: string): Binding<string>
}

/** The fields that a form shows, each with the value it starts with. Reactive. */
export const customFieldValues = (data: Omit<Data, 'field'>) => {
  const values: Record<string, string> = {}
  for (const [name, { type, options = [], defaultValue, hideFromForm }] of Object.entries(customFields())) {
    if (data.hideFromForm && hideFromForm === true) continue
    const stored = data.formData?.[name] as string | undefined
    if (type === 'text') values[name] = stored ?? ''
    if (type !== 'select') continue
    values[name] = options.find((option) => option === (stored ?? defaultValue)) ?? (data.new ? '' : (options[0] ?? ''))
  }
  return values
}

const CustomFieldsForm = template('customFieldsForm', {
  setup: (data: Data) => {
    const formData = nonreactive(() => data.formData)
    const initial = () => customFieldValues({ formData, hideFromForm: data.hideFromForm, new: data.new })
    const definition = (name: string): CustomField | undefined => customFields()[name]
    return {
      definition,
      // Rows are keyed by name, so that a changed setting keeps what was typed in the other fields.
      names: () => Object.keys(initial()),
      field: (name: string) => data.field?.(name) ?? { name, value: initial()[name] },
      options: (name: string) =>
        [...(data.new ? [''] : []), ...(definition(name)?.options ?? [])].map((value) => ({
          value,
          label: labelText(value),
        })),
    }
  },
  view: (form) => (
    <Show when={form.names().length > 0}>
      <div class="custom-fields">
        <For each={form.names()}>
          {(name) => (
            <Show
              when={form.definition(name)?.type === 'select'}
              fallback={
                <TextField
                  label={labelText(name)}
                  maxlength={form.definition(name)?.maxLength}
                  data-customfield="true"
                  {...form.field(name)}
                />
              }
            >
              <Select
                label={labelText(name)}
                options={form.options(name)}
                data-customfield="true"
                {...form.field(name)}
              />
            </Show>
          )}
        </For>
      </div>
    </Show>
  ),
})

declare module '../platform/templates' {
  interface Templates {
    customFieldsForm: typeof CustomFieldsForm
  }
}
