import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { ReactiveVar } from '../../platform/reactivity'
import { template } from '../../platform/templates'
import { call } from '../../shell/call'
import { confirmDeletion } from '../../shell/overlays/confirmDeletion'
import { Panel, PanelBody, PanelFooter } from '../../shell/widgets/Panel'
import { DeleteButton, EditButton } from '../../shell/widgets/RecordButtons'
import type { CustomStatus, StatusPanelData } from './customStatus'
import './statuses.css'
import { UserStatusEdit } from './UserStatusEdit'

export const StatusPreview = (props: { status: CustomStatus }) => (
  <span class="user-status-preview" data-user-status={props.status.name} data-presence={props.status.statusType} />
)

const UserStatusInfo = template('adminUserStatusInfo', {
  setup: (data: StatusPanelData) => {
    const edited = new ReactiveVar<string | undefined>(undefined)
    return {
      // Choosing another row ends the editing.
      isEditing: () => edited.get() === data.status?._id,
      edit: () => edited.set(data.status?._id),
      remove({ _id }: CustomStatus) {
        const { onSuccess } = data
        confirmDeletion({
          warning: t('Custom_User_Status_Delete_Warning'),
          done: t('Custom_User_Status_Has_Been_Deleted'),
          remove: () => call('deleteCustomUserStatus', _id).then(() => onSuccess(_id)),
        })
      },
    }
  },
  view: ({ isEditing, edit, remove }, data) => (
    <Show when={data.status}>
      {(status) => (
        <Show when={!isEditing()} fallback={<UserStatusEdit {...data} userStatus={status()} />}>
          <Panel>
            <PanelBody>
              <h3 class="user-status-name" title={status().name}>
                <StatusPreview status={status()} />
                <bdi>{status().name}</bdi>
              </h3>
            </PanelBody>
            <PanelFooter>
              <EditButton onClick={edit} />
              <DeleteButton onClick={() => remove(status())} />
            </PanelFooter>
          </Panel>
        </Show>
      )}
    </Show>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    adminUserStatusInfo: typeof UserStatusInfo
  }
}
