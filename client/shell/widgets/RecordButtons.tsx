/*
 * Draws the two buttons for editing and deleting a record; both take the same props and leave the
 * work itself, and any question before it, to the caller's `onClick`.
 */
import { t } from '../../foundation/language/texts'
import { Icon } from '../look/Icon'

interface Props {
  disabled?: boolean
  onClick: () => void
}

export const EditButton = (props: Props) => (
  <button type="button" class="pn-button" disabled={props.disabled} onClick={() => props.onClick()}>
    <Icon name="edit" />
    {t('Edit')}
  </button>
)

export const DeleteButton = (props: Props) => (
  <button
    type="button"
    class="pn-button pn-button--danger delete"
    disabled={props.disabled}
    onClick={() => props.onClick()}
  >
    <Icon name="trash" />
    {t('Delete')}
  </button>
)
