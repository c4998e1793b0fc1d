/*
 * Connects a form's list of users to a picker for several, and reduces such a list to usernames.
 */
import { toName } from '../foundation/chat/namePattern'
import type { UserRef } from '../foundation/data/records'
import { t } from '../foundation/language/texts'
import type { Binding } from '../shell/forms/Field'
import { UserPicker } from '../shell/widgets/UserPicker'

/** A list of users, chosen among the server's. */
export const UsersField = (props: Binding<UserRef[]> & { label: string; exceptions?: string[] }) => (
  <UserPicker
    multiple
    name={props.name}
    label={props.label}
    placeholder={t('Username_Placeholder')}
    clean={toName}
    exceptions={props.exceptions}
    chosen={props.value}
    onChange={props.onChange}
  />
)

/**
 * Expects records that carry a username: the assertion checks nothing at run time, so one without
 * it yields undefined.
 */
export const usernames = (users: UserRef[]) => users.map(({ username }) => username!)
