import { check, checkArrayOf } from '../../../core/check'
import { notAllowed, ServerError } from '../../../core/errors'
import { isLoopback } from '../../../core/loopback'
import type { Server } from '../../../core/server'

export const webhookSettings = {
  Livechat_webhookUrl: '',
  Livechat_secret_token: { value: '', type: 'password' as const },
  Livechat_webhook_on_close: false,
  Livechat_webhook_on_offline_msg: false,
  Livechat_webhook_on_visitor_message: false,
  Livechat_webhook_on_agent_message: false,
}

const webhookIds = Object.keys(webhookSettings)

const appearanceIds = [
  'title',
  'title_color',
  'show_agent_info',
  'show_agent_email',
  'display_offline_form',
  'offline_form_unavailable',
  'offline_message',
  'offline_success_message',
  'offline_title',
  'offline_title_color',
  'offline_email',
  'conversation_finished_message',
  'conversation_finished_text',
  'registration_form',
  'name_field_registration_form',
  'email_field_registration_form',
  'registration_form_message',
].map((name) => `Livechat_${name}`)

/** The settings that a manager changes without access to the administration. */
export const registerSettingPages = (server: Server) => {
  const { data } = server

  const read = (ids: string[]) => ids.map((_id) => ({ _id, value: data.setting(_id) }))

  const write = (ids: string[], changes: unknown[][]) => {
    const fits = ([id, value]: unknown[]) =>
      ids.includes(id as string) && typeof value === typeof data.setting(id as string)
    if (!changes.every(fits)) throw notAllowed()
    for (const [id, value] of changes) data.setSetting(id as string, value)
  }

  server.rest('GET', 'livechat/appearance', (request) => {
    request.requirePermission('view-livechat-appearance')
    return { appearance: read(appearanceIds) }
  })

  server.method('livechat:saveAppearance', function (appearance) {
    this.requirePermission('view-livechat-appearance')
    checkArrayOf(appearance, 'object')
    write(
      appearanceIds,
      appearance.map(({ _id, value }) => [_id, value]),
    )
  })

  server.rest('GET', 'livechat/integrations.settings', (request) => {
    request.requirePermission('view-livechat-webhooks')
    return { settings: read(webhookIds) }
  })

  server.method('livechat:saveIntegration', function (values) {
    this.requirePermission('view-livechat-webhooks')
    check(values, 'object')
    write(webhookIds, Object.entries(values))
  })

  server.method('livechat:webhookTest', async function () {
    this.requirePermission('view-livechat-webhooks')
    const url = String(data.setting('Livechat_webhookUrl'))

    const request: RequestInit = {
      method: 'POST',
      headers: { 'X-Livechat-Token': String(data.setting('Livechat_secret_token')) },
      body: JSON.stringify({ type: 'test' }),
      redirect: 'error',
      signal: AbortSignal.timeout(5000),
    }
    const answer = isLoopback(url) ? await fetch(url, request).catch(() => undefined) : undefined
    if (!answer?.ok) throw new ServerError('Webhook_did_not_answer', 'The webhook did not answer')
  })
}
