import type { UserRef } from '../foundation/data/records'
import { template } from '../platform/templates'
import { AutoComplete } from '../shell/widgets/AutoComplete'

interface Picker {
  label: string
  name?: string
  placeholder?: string
  chosen: UserRef[]
  onChange: (chosen: UserRef[]) => void
  /** Without it, a second choice replaces the first. */
  multiple?: boolean
  /** Usernames that are never offered. */
  exceptions?: string[]
  /** What users must meet to be offered, in the server's selector language. */
  conditions?: object
}

/** A field that looks users up on the server, and shows the chosen ones as chips. */
export const UserPicker = template('livechatAutocompleteUser', {
  view: (_, data: Picker) => (
    <AutoComplete
      endpoint="users.autocomplete"
      field="username"
      noMatchTemplate="userSearchEmpty"
      label={data.label}
      name={data.name}
      placeholder={data.placeholder}
      exceptions={data.exceptions}
      conditions={data.conditions}
      chosen={data.chosen}
      onSelect={(user) => data.onChange(data.multiple ? [...data.chosen, user] : [user])}
      onRemove={({ username }) => data.onChange(data.chosen.filter((user) => user.username !== username))}
    />
  ),
})
