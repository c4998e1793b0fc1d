/*
 * Shows a room's token requirement read-only and lets it be edited in place. The form loads the
 * requirement from the local room record, `RequirementEditor` changes the form's field, and saving
 * sends it to the server as a room setting. `editing` alone decides whether the edit button or the
 * save bar is drawn and whether the editor accepts input.
 */
import { Show } from 'solid-js'
import { roomTypes } from '../../foundation/chat/roomTypes'
import { ChatRoom } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'
import { ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { template } from '../../platform/templates'
import { createForm } from '../../shell/forms/createForm'
import { Form } from '../../shell/forms/Form'
import { SaveBar } from '../../shell/forms/SaveBar'
import { toast } from '../../shell/overlays/toasts'
import { ToolButton } from '../../shell/widgets/ToolButton'
import { RequirementEditor } from './RequirementEditor'

/** A room's token requirement in its information panel. */
const TokenSettings = template('channelSettings__tokenpass', {
  setup: (data: { rid: string }) => {
    const editing = new ReactiveVar(false)
    const form = createForm({
      keptAs: () => ['Tokenpass', data.rid, roomTypes.nameOf(data.rid)],
      load: () => {
        const requirement = ChatRoom.findOne(data.rid, { fields: { tokenpass: 1 } })?.tokenpass
        // A room without a requirement gives undefined, not an object with an empty field, because
        // the editor reads `value.require` and `value.tokens` without a check.
        return requirement && { requirement }
      },
      async save({ requirement }) {
        // If the call is rejected, the error leaves `save` before the success message is shown.
        await realtime.call('saveRoomSettings', data.rid, 'tokenpass', requirement)
        toast.success(t('Room_tokenpass_config_changed_successfully'))
      },
      onSaved: () => editing.set(false),
    })
    return {
      form,
      editing: () => editing.get(),
      edit: () => editing.set(true),
      cancel() {
        // Drops the unsaved changes as well as closing the editor, or the read-only view would go
        // on showing them.
        form.reset()
        editing.set(false)
      },
    }
  },
  // The form's field supplies the editor's `value` and `onChange`, so changes go into the form and
  // not straight to the server.
  view: (block) => (
    <Form form={block.form} class={`tokenpass-settings ${block.editing() ? 'tokenpass__editing' : ''}`}>
      <header>
        <h3 class="pn-input__label">{t('Tokenpass')}</h3>
        <Show when={!block.editing()}>
          <ToolButton icon="edit" label={`${t('Edit')} ${t('Tokenpass')}`} onClick={block.edit} />
        </Show>
      </header>
      <RequirementEditor
        readOnly={!block.editing()}
        placeholders={{ token: t('Token_required'), balance: t('Minimum_balance') }}
        {...block.form.field('requirement')}
      />
      <Show when={block.editing()}>
        <SaveBar form={block.form} onCancel={block.cancel} />
      </Show>
    </Form>
  ),
})

/**
 * Adds the template's type to the shared interface by declaration merging, under the name it is
 * registered with.
 */
declare module '../../platform/templates' {
  interface Templates {
    channelSettings__tokenpass: typeof TokenSettings
  }
}
