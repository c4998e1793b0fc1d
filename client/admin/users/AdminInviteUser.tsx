/*
 * Sends invitations to the addresses found in a freely typed text, for whoever holds the
 * permission to register users in bulk. Saving reduces the text to its valid addresses, passes
 * them to the server in one call and, after a truthy answer, puts them in a reactive list. The
 * view shows that list below the field as the confirmation.
 */
import { For, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { template } from '../../platform/templates'
import { createForm } from '../../shell/forms/createForm'
import { Form } from '../../shell/forms/Form'
import { SubmitButton } from '../../shell/forms/SubmitButton'
import { TextArea } from '../../shell/forms/TextArea'
import { toast } from '../../shell/overlays/toasts'
import { Panel, PanelBody, PanelFooter } from '../../shell/widgets/Panel'
import { RequiresPermission } from '../../shell/widgets/RequiresPermission'
import './adminInviteUser.css'
import { findAddresses } from './findAddresses'

export const AdminInviteUser = template('adminInviteUser', {
  setup: () => {
    const invited = new ReactiveVar<string[]>([])
    const form = createForm({
      keptAs: () => ['Invite_Users'],
      load: () => ({ text: '' }),
      async save({ text }) {
        const addresses = findAddresses(text)
        // Pieces that are no address are dropped without a word. "nobody a@-b" leaves nothing and
        // ends here with the error, while "root@host;word" goes on with root@host alone.
        if (addresses.length === 0) {
          toast.error(t('Send_invitation_email_error'))
          return false
        }
        if (!(await realtime.call('sendInvitationEmail', addresses))) return false
        // Set after the answer, so a refused call leaves the list of the previous invitation as it
        // was.
        invited.set(addresses)
      },
      // The empty text becomes the saved state, so that what was sent isn't offered again. The
      // written return type is needed because `form` is used inside its own initializer, where
      // TypeScript could not infer its type.
      onSaved: (): void => form.markSaved({ text: '' }),
    })
    return { form, invited: () => invited.get() }
  },
  view: ({ form, invited }) => (
    <RequiresPermission permission="bulk-register-user">
      <Form form={form} class="admin-invite">
        <Panel>
          <PanelBody>
            <TextArea
              label={t('Send_invitation_email')}
              description={t('Send_invitation_email_info')}
              rows={3}
              {...form.field('text')}
            />
            <Show when={invited().length > 0}>
              <div role="status">
                <p class="admin-invite__success">{t('Send_invitation_email_success')}</p>
                <ul>
                  <For each={invited()}>{(address) => <li class="pn-line">{address}</li>}</For>
                </ul>
              </div>
            </Show>
          </PanelBody>
          <PanelFooter>
            <button type="button" class="pn-button js-close" onClick={form.reset}>
              {t('Cancel')}
            </button>
            <SubmitButton form={form} text={t('Send')} />
          </PanelFooter>
        </Panel>
      </Form>
    </RequiresPermission>
  ),
})

declare module '../../platform/methods' {
  interface Methods {
    /** Any truthy result means that the invitations went out. */
    sendInvitationEmail(addresses: string[]): unknown
  }
}
