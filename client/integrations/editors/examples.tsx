/*
 * Shows what a webhook's post looks like, as a JSON payload, as a curl command and as a drawn
 * message. All three start from the same `Sender`, the editor's trimmed name, alias, emoji and
 * avatar, and share one sample attachment, so they agree with each other.
 */
import { Show } from 'solid-js'
import { Message } from '../../messages/Message'
import { randomId } from '../../platform/random'
import { shellQuote } from '../../platform/shellQuote'
import type { MessageContext } from '../../rooms/list/renderContext'
import type { Sender } from '../records'

/**
 * Shared by the payload and the drawn message, in the field names that both use.
 */
const attachments = [
  {
    title: 'Parlonet',
    title_link: 'https://parlonet.example',
    text: 'Parlonet, team chat',
    image_url: '/images/integration-attachment-example.png',
    color: '#764FA5',
  },
]

/** What an outside system sends to have a message posted. */
export const examplePayload = ({ alias, emoji, avatar }: Sender, text = 'Example message') => ({
  username: alias,
  icon_emoji: emoji,
  icon_url: avatar,
  text,
  attachments,
})

/**
 * Both arguments are quoted for the shell, because an alias may hold spaces or an apostrophe. An
 * alias, emoji or avatar that was left blank is undefined in the payload, and `JSON.stringify`
 * drops its key.
 */
export const curlCommand = (sender: Sender, url: string) =>
  `curl -X POST -H 'Content-Type: application/json' --data ${shellQuote(JSON.stringify(examplePayload(sender)))} ${shellQuote(url)}`

/**
 * The username belongs under `u`, while the alias, emoji and avatar go on the message itself. Ids
 * and time are made anew at each call.
 */
const exampleMessage = ({ username, ...looks }: Sender) => ({
  _id: randomId(),
  rid: '',
  ...looks,
  msg: 'Example message',
  bot: { i: randomId() },
  groupable: false,
  attachments,
  ts: new Date(),
  u: { _id: randomId(), username },
})

/** It belongs to no room, so nothing in it can be pressed. */
export const ExampleMessage = (props: { sender: Sender }) => (
  <ul class="integration-preview" inert>
    <Show when={exampleMessage(props.sender)} keyed>
      {(msg) => (
        <Message msg={msg} settings={{ autoImageLoad: true } as MessageContext['settings']} u={{ _id: randomId() }} />
      )}
    </Show>
  </ul>
)
