/*
 * Sets up `UserPicker` for inviting several users at once, with the user's own name as an
 * exception; the caller holds the chosen list and hears of changes through `onChange`.
 */
import { ownUser } from '../../foundation/data/collections'
import type { UserRef } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { cleanName } from './cleanName'
import { UserPicker } from './UserPicker'

interface Props {
  chosen: UserRef[]
  onChange: (chosen: UserRef[]) => void
}

/** Chooses other users to add to a room. */
export const InviteeField = (props: Props) => (
  <UserPicker
    multiple
    name="users"
    label={t('Invite_Users')}
    placeholder={t('Username_Placeholder')}
    exceptions={[ownUser()?.username ?? '']}
    clean={cleanName}
    {...props}
  />
)
