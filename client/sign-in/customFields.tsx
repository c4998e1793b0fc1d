import { For, Match, Show, Switch } from 'solid-js'
import { t } from '../foundation/language/texts'
import { settings } from '../foundation/settings'
import { computed, nonreactive } from '../platform/reactivity'
import { template } from '../platform/templates'
import { Field, Labelled, type Mistake } from './controls'
import './customFields.css'

export interface CustomField {
  /** "text" or "select". Others are not for people to fill in. */
  type?: string
  options?: string[]
  defaultValue?: string
  hideFromForm?: boolean
  required?: boolean
  minLength?: number
  maxLength?: number
}

let lastValid: Record<string, CustomField> = {}

/** What the administrator wants to know of each person, by the names of the fields. Reactive. */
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
  /** What was stored. What is being written here it doesn't change. */
  formData?: Record<string, unknown>
  /** Leaves out the fields that aren't for every form. */
  hideFromForm?: boolean
  /** Lets people choose nothing. */
  new?: boolean
  mistake?(name: string): Mistake | undefined
}

/** The form around it finds its fields by their names, and by the mark that each of them bears. */
const CustomFieldsForm = template('customFieldsForm', {
  setup: (data: Data) => {
    const stored = nonreactive(() => data.formData) ?? {}
    const field = (name: string): CustomField | undefined => customFields()[name]
    return {
      field,
      // Rows go by name, so that a changed setting leaves what is written in the others.
      names: () =>
        Object.keys(customFields()).filter((name) => !(data.hideFromForm && field(name)?.hideFromForm === true)),
      valueOf: (name: string) => stored[name] as string | undefined,
    }
  },
  view: (form, data) => (
    <Show when={form.names().length > 0}>
      <div class="custom-fields">
        <For each={form.names()}>
          {(name) => (
            <Switch>
              <Match when={form.field(name)?.type === 'text'}>
                <Field
                  name={name}
                  label={t(name)}
                  value={form.valueOf(name) ?? ''}
                  maxlength={form.field(name)?.maxLength}
                  mistake={data.mistake?.(name)}
                  data-customfield="true"
                />
              </Match>
              <Match when={form.field(name)?.type === 'select'}>
                <Labelled name={name} label={t(name)} mistake={data.mistake?.(name)}>
                  <select
                    id={name}
                    name={name}
                    class="pn-input__element"
                    aria-describedby={`${name}-error`}
                    data-customfield="true"
                  >
                    <Show when={data.new}>
                      <option value="" />
                    </Show>
                    <For each={form.field(name)?.options}>
                      {(option) => (
                        <option
                          value={option}
                          selected={option === (form.valueOf(name) ?? form.field(name)?.defaultValue)}
                        >
                          {t(option)}
                        </option>
                      )}
                    </For>
                  </select>
                </Labelled>
              </Match>
            </Switch>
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
