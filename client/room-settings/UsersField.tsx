import { toName } from '../foundation/chat/namePattern'
import { t } from '../foundation/language/texts'
import type { Binding } from '../shell/forms/Field'
import { UserPicker } from '../shell/widgets/UserPicker'

/** A list of usernames, chosen among the server's users. */
export const UsersField = (props: Binding<string[]> & { label: string; exceptions?: string[] }) => (
  <UserPicker
    multiple
    name={props.name}
    label={props.label}
    placeholder={t('Username_Placeholder')}
    clean={toName}
    exceptions={props.exceptions}
    chosen={props.value.map((username) => ({ username }))}
    onChange={(users) => props.onChange(users.map(({ username }) => username!))}
  />
)
