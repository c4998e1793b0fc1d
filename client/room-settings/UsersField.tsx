import { toName } from '../foundation/chat/namePattern'
import { t } from '../foundation/language/texts'
import type { Binding } from '../shell/forms/Field'
import { AutoComplete } from '../shell/widgets/AutoComplete'

/** A list of usernames, chosen among the server's users. */
export const UsersField = (props: Binding<string[]> & { label: string; exceptions?: string[] }) => (
  <AutoComplete
    endpoint="users.autocomplete"
    field="username"
    name={props.name}
    label={props.label}
    placeholder={t('Username_Placeholder')}
    noMatchTemplate="userSearchEmpty"
    clean={toName}
    exceptions={props.exceptions}
    chosen={props.value.map((username) => ({ username }))}
    onSelect={({ username }) => props.onChange([...props.value, username])}
    onRemove={({ username }) => props.onChange(props.value.filter((other) => other !== username))}
  />
)
