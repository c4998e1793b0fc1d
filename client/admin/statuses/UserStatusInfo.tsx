/*
 * Draws the card of the custom status chosen in the list, with an edit form and a delete action
 * handed to RecordInfo. The status arrives in the panel data, and without one the card stays
 * blank. A deletion runs from the confirmation to the server call and then to the page's
 * onSuccess.
 */
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { template } from '../../platform/templates'
import { call } from '../../shell/call'
import { confirmDeletion } from '../../shell/overlays/confirmDeletion'
import { Enlargeable } from '../lists/Enlargeable'
import { RecordInfo } from '../lists/RecordInfo'
import type { CustomStatus, StatusPanelData } from './customStatus'
import './statuses.css'
import { UserStatusEdit } from './UserStatusEdit'

export const StatusPreview = (props: { status: CustomStatus }) => (
  <span class="user-status-preview" data-user-status={props.status.name} data-presence={props.status.statusType} />
)

const remove = ({ _id, name }: CustomStatus, { onSuccess }: StatusPanelData) =>
  confirmDeletion({
    name,
    warning: t('Custom_User_Status_Delete_Warning'),
    done: t('Custom_User_Status_Has_Been_Deleted'),
    // onSuccess gets the id without any fields, which is what marks a deletion as against an edit.
    // It waits for the call, so a rejected one is not reported as a deletion.
    remove: () => call('deleteCustomUserStatus', _id).then(() => onSuccess(_id)),
  })

export const UserStatusInfo = template('adminUserStatusInfo', {
  view: (_, data: StatusPanelData) => (
    <Show when={data.status}>
      {(status) => (
        <RecordInfo
          id={status()._id}
          form={<UserStatusEdit {...data} userStatus={status()} />}
          onDelete={() => remove(status(), data)}
        >
          <div class="user-status-heading">
            <Enlargeable class="user-status-enlarge">
              <StatusPreview status={status()} />
            </Enlargeable>
            <h3 title={status().name}>
              <bdi>{status().name}</bdi>
            </h3>
          </div>
        </RecordInfo>
      )}
    </Show>
  ),
})
