import type { UserRef } from '../../foundation/data/records'
import { AutoComplete, type Lookup } from './AutoComplete'

interface Props<User> extends Omit<Lookup, 'endpoint' | 'find' | 'field' | 'selector' | 'onSelect' | 'onRemove'> {
  chosen: User[]
  onChange: (chosen: (User | UserRef)[]) => void
  /** Without it, a second choice replaces the first. */
  multiple?: boolean
}

/** A field that looks users up on the server, and shows the chosen ones as chips. */
export const UserPicker = <User extends Pick<UserRef, 'username'>>(props: Props<User>) => (
  <AutoComplete
    endpoint="users.autocomplete"
    field="username"
    icon="at"
    noMatchTemplate="userSearchEmpty"
    onSelect={(user) => props.onChange(props.multiple ? [...props.chosen, user] : [user])}
    onRemove={({ username }) => props.onChange(props.chosen.filter((user) => user.username !== username))}
    {...props}
  />
)
