/*
 * Reads and changes two groups of settings, the look of the livechat and its webhook, each under
 * its own permission, and sends a test request to the webhook. Both groups share `read` and
 * `write`, and the lists of ids set the limits: a setting that is in neither list can't be reached
 * from here.
 */
import { check, checkArrayOf } from '../../../core/check'
import { notAllowed, ServerError } from '../../../core/errors'
import { isLoopback } from '../../../core/loopback'
import type { Server } from '../../../core/server'
import type { DeclaredSetting } from '../../../core/settings'

/**
 * The keys double as the list of ids for the webhook page, so a setting added here can be read and
 * saved there at once.
 */
export const webhookSettings = {
  Livechat_webhookUrl: '',
  Livechat_secret_token: { value: '', type: 'password' as const },
  Livechat_webhook_on_close: false,
  Livechat_webhook_on_offline_msg: false,
  Livechat_webhook_on_visitor_message: false,
  Livechat_webhook_on_agent_message: false,
}

const webhookIds = Object.keys(webhookSettings) as DeclaredSetting[]

const appearanceIds: DeclaredSetting[] = [
  'Livechat_title',
  'Livechat_title_color',
  'Livechat_show_agent_info',
  'Livechat_show_agent_email',
  'Livechat_display_offline_form',
  'Livechat_offline_form_unavailable',
  'Livechat_offline_message',
  'Livechat_offline_success_message',
  'Livechat_offline_title',
  'Livechat_offline_title_color',
  'Livechat_offline_email',
  'Livechat_conversation_finished_message',
  'Livechat_conversation_finished_text',
  'Livechat_registration_form',
  'Livechat_name_field_registration_form',
  'Livechat_email_field_registration_form',
  'Livechat_registration_form_message',
]

/** The settings that a manager changes without access to the administration. */
export const registerSettingPages = (server: Server) => {
  const { data } = server

  const read = (ids: DeclaredSetting[]) => ids.map((_id) => ({ _id, value: data.setting(_id) }))

  const write = (ids: DeclaredSetting[], changes: unknown[][]) => {
    // A change fits if its id is in the list and its value has the type of the current one. The
    // text 'true' is refused where a boolean is stored.
    const fits = ([changed, value]: unknown[]) =>
      ids.some((id) => id === changed && typeof value === typeof data.setting(id))
    // All changes are checked before the first is written, so one that doesn't fit leaves every
    // setting as it was.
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
    // The records become pairs of id and value, the same form that `Object.entries` gives for the
    // webhook settings.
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

    // A redirect makes `fetch` fail instead of leading on to an address that the loopback check
    // below hasn't seen. The signal ends the wait after five seconds.
    const request: RequestInit = {
      method: 'POST',
      headers: { 'X-Livechat-Token': String(data.setting('Livechat_secret_token')) },
      body: JSON.stringify({ type: 'test' }),
      redirect: 'error',
      signal: AbortSignal.timeout(5000),
    }
    // Only a loopback address is called. For any other URL nothing is sent, and the caller gets
    // the same error as for a failed connection, a timeout or a status outside 200 to 299.
    const answer = isLoopback(url) ? await fetch(url, request).catch(() => undefined) : undefined
    if (!answer?.ok) throw new ServerError('Webhook_did_not_answer', 'The webhook did not answer')
  })
}
