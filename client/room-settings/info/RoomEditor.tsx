/*
 * Lets a user change the settings of one room and saves them through a single form. Setup takes
 * the room once, builds the form from it and derives two questions for each key: whether its
 * control is shown, and whether it is disabled. The view spreads the resulting bindings into the
 * controls. Hidden system messages need extra state, because their switch can be on before any
 * kind is chosen. Leaving the editor is up to the caller, through onCancel.
 */
import { mergeProps, Show } from 'solid-js'
import { MessageTypesValues } from '../../foundation/chat/messageTypesValues'
import type { RoomRecord } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { hasPermission } from '../../foundation/users/permissions'
import { onDemand } from '../../platform/onDemand'
import { nonreactive, ReactiveVar } from '../../platform/reactivity'
import { template } from '../../platform/templates'
import { AvatarChooser } from '../../shell/forms/AvatarChooser'
import { Form } from '../../shell/forms/Form'
import { SaveBar } from '../../shell/forms/SaveBar'
import { DoubleSwitch, SwitchField } from '../../shell/forms/SwitchField'
import { TextArea } from '../../shell/forms/TextArea'
import { TextField } from '../../shell/forms/TextField'
import { cleanName } from '../../shell/widgets/cleanName'
import { DeleteRoom } from './DeleteRoom'
import { RetentionFields } from './RetentionFields'
import { createRoomForm } from './roomForm'
import { canEdit, canView, type RoomKey } from './roomValues'

// It brings the component kit, which nothing else here needs.
const multiselect = onDemand(() => import('./Multiselect'))

const side = (label: string, description: string) => ({ label: t(label), description: t(description) })

export const RoomEditor = template('channelSettingsEditing', {
  setup: (data: { room: RoomRecord; onCancel: () => void }) => {
    // Read once and untracked, so the form, the permission checks and the save all work on the
    // record with which the editor opened. An update of the room therefore does not disturb what
    // is being typed. The deletion part of the view takes data.room instead.
    const room = nonreactive(() => data.room)
    const form = createRoomForm(room)
    // Covers the time between switching on and choosing the first kind, when the form's sysMes is
    // still null or empty and cannot tell that the switch is on.
    const switchedOn = new ReactiveVar(false)
    return {
      room,
      form,
      // Broadcast can be shown but not edited, so it is no key of the form and has to be admitted
      // to the type separately.
      shows: (key: RoomKey | 'broadcast') => canView(room, key),
      // Merging keeps the getters of the form's binding live, where a plain spread would read them
      // once. The getter for disabled comes last and so wins, and it asks again when permissions
      // change.
      field: <Key extends RoomKey>(key: Key) =>
        mergeProps(form.field(key), {
          get disabled() {
            return !canEdit(room, key)
          },
        }) as ReturnType<typeof form.field<Key>> & { disabled: boolean },
      // With the flag off, null and an empty list both give false, and a list of one kind gives
      // true. A room that already hides kinds thus opens with the switch on.
      hidesOwnKinds: () => switchedOn.get() || Boolean(form.values().sysMes?.length),
      /** Switching on changes nothing until kinds are chosen. */
      switchOwnKinds(on: boolean) {
        // Both have to be cleared when switching off: a flag left on would keep the list open, and
        // a list left in sysMes would turn the switch on again. Null, unlike an empty list, leaves
        // the matter to the server's setting.
        switchedOn.set(on)
        if (!on) form.set('sysMes', null)
      },
      // Sets the flag as well, because removing the last kind leaves an empty list. Without it the
      // switch would go off and take the list away while the user is still choosing.
      chooseKinds(kinds: string[]) {
        switchedOn.set(true)
        form.set('sysMes', kinds)
      },
      // Decides about the whole section at once. Inside it, the binding of each field still brings
      // its own disabled state.
      showsRetention: () =>
        settings.get('RetentionPolicy_Enabled') && hasPermission('edit-room-retention-policy', room._id),
    }
  },
  // Where a control has its own value or onChange, it stands after the spread of field(), since
  // the later prop wins. The encrypted switch of a private group also depends on the unsaved form:
  // once t is set to public, it disappears before anything is saved.
  view: ({ room, form, shows, field, ...editor }, data) => (
    <Form form={form} markChanges class="room-editor">
      <Show when={shows('avatar')}>
        <AvatarChooser
          label={t('Avatar')}
          uploadLabel={t('Upload_avatar')}
          username={room.name ?? ''}
          {...field('avatar')}
          onChange={(choice) => form.set('avatar', { contentType: '', ...choice, chosenAt: Date.now() })}
        />
      </Show>
      <Show when={shows('name')}>
        <TextField
          label={t('Name')}
          verbatim
          autocomplete="off"
          filter={(text) => cleanName(text, room)}
          {...field('name')}
        />
      </Show>
      <Show when={shows('topic')}>
        <TextArea label={t('Topic')} rows={2} {...field('topic')} />
      </Show>
      <Show when={shows('announcement')}>
        <TextField label={t('Announcement')} {...field('announcement')} />
      </Show>
      <Show when={shows('description')}>
        <TextArea label={t('Description')} rows={2} {...field('description')} />
      </Show>
      <Show when={shows('t')}>
        <DoubleSwitch
          off={side('Public', 'Everyone_can_access_this_channel')}
          on={side('Private', 'Just_invited_people_can_access_this_channel')}
          {...field('t')}
        />
      </Show>
      <Show when={shows('ro')}>
        <DoubleSwitch
          off={side('Collaborative', 'All_users_in_the_channel_can_write_new_messages')}
          on={side('Read_only', 'Only_authorized_users_can_write_new_messages')}
          {...field('ro')}
        />
      </Show>
      <Show when={shows('reactWhenReadOnly')}>
        <DoubleSwitch
          off={side('Disallow_reacting', 'Disallow_reacting_Description')}
          on={side('React_when_read_only', 'React_when_read_only')}
          {...field('reactWhenReadOnly')}
        />
      </Show>
      <Show when={shows('sysMes')}>
        <SwitchField
          label={t('Hide_System_Messages')}
          description={t(editor.hidesOwnKinds() ? 'Use_Room_configuration' : 'Use_Server_configuration')}
          {...field('sysMes')}
          value={editor.hidesOwnKinds()}
          onChange={editor.switchOwnKinds}
        />
        <Show when={editor.hidesOwnKinds() && multiselect()}>
          {(module) => {
            // Show calls this once the import has arrived. Until then multiselect() is empty, so
            // the switch above already works while the list is still loading.
            const { Multiselect } = module()
            return (
              <Multiselect
                label={t('Hide_System_Messages')}
                values={MessageTypesValues}
                value={form.values().sysMes ?? []}
                disabled={field('sysMes').disabled}
                onChangeValue={editor.chooseKinds}
              />
            )
          }}
        </Show>
      </Show>
      <Show when={shows('archived')}>
        <SwitchField label={t('Room_archivation_state_true')} {...field('archived')} />
      </Show>
      <Show when={shows('encrypted') && (room.t !== 'p' || form.values().t)}>
        <SwitchField label={t('Encrypted')} {...field('encrypted')} />
      </Show>
      <Show when={shows('broadcast')}>
        <SwitchField label={t('Broadcast_channel')} value={room.broadcast} disabled />
      </Show>
      <Show when={shows('joinCode')}>
        <TextField
          label={t('Password')}
          verbatim
          autocomplete="off"
          {...field('joinCode')}
          // Not kept as a text: one that was thought better of must not lock the room later.
          onChange={(code) => form.set('joinCode', code)}
        />
      </Show>
      <Show when={editor.showsRetention()}>
        <RetentionFields roomType={room.t} field={field} />
      </Show>
      <div class="room-editor__deletion">
        <DeleteRoom room={data.room} />
      </div>
      <SaveBar form={form} onCancel={data.onCancel} withReset />
    </Form>
  ),
})
