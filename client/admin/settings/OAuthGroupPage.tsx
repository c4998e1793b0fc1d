/*
 * Draws a group page with buttons that refresh the OAuth services or add a custom one, and gives
 * the section of a custom service its callback address and a delete button. Adding, removing and
 * refreshing are direct calls to the server, separate from the edited values that the page saves.
 */
import { Button } from '@parlonet/quenra'
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { absoluteURL } from '../../platform/host'
import { escapeHTML } from '../../platform/markup'
import { realtime } from '../../platform/realtime'
import { handleError } from '../../shell/errors'
import { confirm } from '../../shell/overlays/confirm'
import { type Modal, modal } from '../../shell/overlays/modal'
import { toast } from '../../shell/overlays/toasts'
import { CallButton } from './CallButton'
import { GroupPage } from './GroupPage'
import { Section, type SectionProps } from './Section'

const refreshServices = async () => {
  toast.info(t('Refreshing'))
  // The second toast waits for this answer; a failure skips it and is told by CallButton.
  await realtime.call('refreshOAuthService')
  toast.success(t('Done'))
}

/**
 * The callback is a plain function because it gets the dialog as `this`, which an arrow function
 * would ignore.
 */
const addService = () =>
  modal.open(
    {
      type: 'input',
      title: t('Add_custom_oauth'),
      text: t('Give_a_unique_name_for_the_custom_oauth'),
      inputPlaceholder: t('Custom_oauth_unique_name'),
      showCancelButton: true,
      closeOnConfirm: false,
    },
    function (this: Modal, name: string) {
      // A name of nothing but spaces leaves the dialog open with an error. That is why
      // closeOnConfirm is off and the dialog is closed by hand below.
      if (!name.trim()) return this.showInputError(t('Name_cant_be_empty'))
      this.close()
      // The dialog has gone by the time an answer comes, so a failure is told through handleError.
      realtime.call('addOAuthService', name).catch(handleError)
    },
  )

/**
 * Catches its own failure, since a plain Button calls it and not a CallButton.
 */
const removeService = async (name: string) => {
  if (await confirm({ text: name, confirmButtonText: t('Yes_delete_it') }))
    await realtime.call('removeOAuthService', name).catch(handleError)
}

/**
 * A section named "Custom OAuth: Example" gives the service "example" and a help text with the
 * address that ends in "_oauth/example". The address is escaped because `help` is markup. A name
 * that doesn't match gives undefined, and the plain section is drawn.
 */
const OAuthSection = (props: SectionProps) => (
  <Show when={/^Custom OAuth:\s(.+)/.exec(props.name)?.[1].toLowerCase()} fallback={<Section {...props} />}>
    {(service) => (
      <Section {...props} help={t('Custom_oauth_helper', escapeHTML(absoluteURL(`_oauth/${service()}`)))}>
        <div class="submit">
          <Button danger onClick={() => removeService(service())}>
            {t('Remove_custom_oauth')}
          </Button>
        </div>
      </Section>
    )}
  </Show>
)

export const OAuthGroupPage = (props: { groupId: string }) => (
  <GroupPage
    groupId={props.groupId}
    headerButtons={
      <>
        <CallButton request={refreshServices}>{t('Refresh_oauth_services')}</CallButton>
        <Button onClick={addService}>{t('Add_custom_oauth')}</Button>
      </>
    }
    section={OAuthSection}
  />
)
