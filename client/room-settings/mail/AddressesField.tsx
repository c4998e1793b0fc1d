/*
 * Edits a list of addresses as tags, with an input for the next one behind them. Nothing is stored
 * here: tags and unfinished text are both part of the bound value, and a change hands the owner a
 * new object.
 */
import { For } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { isEmail } from '../../foundation/network/isEmail'
import { type Binding, Field } from '../../shell/forms/Field'
import { Tag } from '../../shell/widgets/Tag'

export interface Addresses {
  entered: string[]
  /** What stands in the field after them. */
  typed: string
}

/** A list of email addresses. Tab, Enter or a comma ends one. */
export const AddressesField = (props: Binding<Addresses> & { label: string }) => {
  // Parts that are not given keep their present value.
  const change = (part: Partial<Addresses>) => props.onChange({ ...props.value, ...part }, true)

  // With nothing typed, Backspace and Delete take the last tag away; on an empty list the slice is
  // empty again.
  const press = (event: KeyboardEvent) => {
    const { entered, typed } = props.value
    if (['Tab', 'Enter', ','].includes(event.key) && isEmail(typed)) {
      // Keeps the comma out of the input and the focus in it. While the text is no valid address,
      // this is not reached and the keys act as usual.
      event.preventDefault()
      change({ entered: [...entered, typed], typed: '' })
    } else if (['Backspace', 'Delete'].includes(event.key) && !typed) change({ entered: entered.slice(0, -1) })
  }

  // Compares by text, so an address that was entered twice loses both tags.
  const remove = (address: string) => change({ entered: props.value.entered.filter((other) => other !== address) })

  return (
    <Field of={props}>
      {(control) => (
        <div class="pn-input__element pn-tags">
          <For each={props.value.entered}>{(address) => <Tag text={address} onRemove={() => remove(address)} />}</For>
          <input
            class="pn-tags__input"
            name={props.name}
            inputmode="email"
            autocapitalize="none"
            placeholder={t('Email_Placeholder_any')}
            value={props.value.typed}
            onInput={(event) => change({ typed: event.currentTarget.value })}
            onKeyDown={press}
            {...control}
          />
        </div>
      )}
    </Field>
  )
}
