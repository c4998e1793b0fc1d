import { ownUser } from '../../foundation/data/collections'
import type { UserRef } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { AutoComplete } from './AutoComplete'
import { cleanName } from './cleanName'

interface Props {
  chosen: UserRef[]
  onSelect: (user: UserRef) => void
  onRemove: (user: UserRef) => void
}

/** Chooses other users to add to a room. */
export const InviteeField = (props: Props) => (
  <AutoComplete
    name="users"
    label={t('Invite_Users')}
    placeholder={t('Username_Placeholder')}
    endpoint="users.autocomplete"
    field="username"
    exceptions={[ownUser()?.username ?? '']}
    clean={cleanName}
    noMatchTemplate="userSearchEmpty"
    {...props}
  />
)
