/*
 * Fills the messageActionLinks slot with a button for each action link of a message. A click is
 * either reported to the embedding page or run here, through a handler registered in actionLinks
 * and a call to the server. Errors from running a link end in handleError.
 */
import { For, Show } from 'solid-js'
import { isSubscribed } from '../../foundation/chat/roomTypes'
import type { MessageRecord } from '../../foundation/data/records'
import { outsideIcon } from '../../foundation/icons'
import { t } from '../../foundation/language/texts'
import { accounts } from '../../platform/accounts'
import { RealtimeError, realtime } from '../../platform/realtime'
import { oneAtATime } from '../../platform/requests'
import { fillSlot } from '../../platform/templates'
import { withCipherText } from '../../rooms/confidential'
import { fireGlobalEvent } from '../../shell/embedding/embedding'
import { handleError } from '../../shell/errors'
import { Layout } from '../../shell/layoutSwitch'
import { Icon } from '../../shell/look/Icon'
import { type RoomView, roomViewOf } from '../roomView'
import './actionLinks.css'
import { actionLinks } from './actionLinks'

const refusal = (error: string, reason: string) =>
  new RealtimeError(error, reason, { function: 'actionLinks.getMessage' })

/**
 * Both checks come first, so a refused link reaches neither the handler nor the server.
 */
const run = async (name: string, message: MessageRecord, view: RoomView | undefined) => {
  if (!accounts.userId()) throw refusal('error-invalid-user', 'Invalid user')
  if (!isSubscribed(message.rid)) throw refusal('error-not-allowed', 'Not allowed')
  const { method_id = '', params } = message.actionLinks![name]
  const handler = actionLinks.actions.get(method_id)
  // The handler's result is not awaited, so the server call starts without waiting for
  // asynchronous work. A handler that throws at once prevents that call.
  handler?.(message, params, view)
  // The server is told even when a client handler ran. Its error is then dropped, but without a
  // handler it is thrown on to the caller.
  await realtime.call('actionLinkHandler', name, message._id).catch((error) => {
    // A link that the client handles need not be known to the server.
    if (!handler) throw error
  })
}

fillSlot('messageActionLinks', {
  setup: (data, instance) => ({
    // A function, so that the links are read from the current message each time. A message without
    // any gives an empty list, and the view draws nothing.
    links: () => Object.entries(data.msg.actionLinks ?? {}),
    follow: oneAtATime(async (actionlink: string) => {
      const { msg: message } = data
      // In an embedded layout the outside page gets the link's id and the message and decides what
      // happens. No handler runs and no server call is made.
      if (Layout.isEmbedded())
        fireGlobalEvent('click-action-link', { actionlink, value: message._id, message: withCipherText(message) })
      else await run(actionlink, message, roomViewOf(instance)).catch(handleError)
    }),
  }),
  // An icon named 'icon-phone' is looked up as 'phone'. A translation key in i18nLabel wins over
  // the plain label.
  view: ({ links, follow }) => (
    <Show when={links().length > 0}>
      <ul class="pn-chips actionLinks">
        <For each={links()}>
          {([id, { icon, i18nLabel, label }]) => (
            <li>
              <button
                type="button"
                class="action-link pn-button pn-button--small pn-button--outline"
                data-actionlink={id}
                onClick={() => follow.run(id)}
              >
                {icon && <Icon name={outsideIcon(icon.replace(/^icon-/, ''))} />}
                {i18nLabel ? t(i18nLabel) : label}
              </button>
            </li>
          )}
        </For>
      </ul>
    </Show>
  ),
})
