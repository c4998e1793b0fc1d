/*
 * Lets the user choose which kind of webhook to create, each choice leading to the form for its
 * kind. Someone who may manage neither kind is told so instead.
 */
import { Show } from 'solid-js'
import { t } from '../foundation/language/texts'
import { router } from '../platform/router'
import { template } from '../platform/templates'
import { Page } from '../shell/pages/Page'
import { BackToIntegrations, WebhookLink } from './parts'
import { mayManage, mayManageAny } from './permissions'
import type { Kind } from './records'

/**
 * Each choice checks the permission for its own kind, so a user who may manage only incoming
 * webhooks sees just that one. The kind also completes the route name.
 */
const Choice = (props: { kind: Kind; description: string }) => (
  <Show when={mayManage(props.kind)}>
    <WebhookLink kind={props.kind} href={router.path(`admin-integrations-${props.kind}`)}>
      <span class="pn-row__note">{props.description}</span>
    </WebhookLink>
  </Show>
)

export const NewIntegration = template('integrationsNew', {
  view: () => (
    <Page title={t('Integration_New')}>
      <BackToIntegrations />
      <Show when={mayManageAny()} fallback={<p class="pn-empty">{t('Not_authorized')}</p>}>
        <Choice kind="incoming" description={t('Send_data_into_Parlonet_in_realtime')} />
        <Choice kind="outgoing" description={t('Outgoing_WebHook_Description')} />
      </Show>
    </Page>
  ),
})
