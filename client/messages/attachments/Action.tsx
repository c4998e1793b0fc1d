import { type JSX, Show } from 'solid-js'
import type { AttachmentAction } from '../../foundation/data/records'
import { safeAddress } from '../../platform/markup'
import { oneAtATime } from '../../platform/requests'
import { template } from '../../platform/templates'
import { composerFor, composerOf } from '../../rooms/composer/composers'
import { say } from '../../rooms/composer/send'
import { replaceText } from '../../rooms/composer/textField'
import type { AttachmentData } from './attachmentRecord'
import { OutsideLink, pictureAddress } from './OutsideLink'

/** Puts a suggested reply into the box. The browser's undo restores the previous text. */
const propose = (message: AttachmentData['msg'], text: string) => {
  const input = composerOf(message)?.input
  if (input) replaceText(input, 0, input.value.length, text)
}

interface ActionData extends AttachmentAction {
  /** The message that it belongs to. */
  message: AttachmentData['msg']
}

const createAction = (data: ActionData) => {
  const answer = oneAtATime(async () => {
    const { msg, message } = data
    const way = data.msg_processing_type || 'sendMessage'
    if (msg && way === 'sendMessage') await say(composerFor(message.rid), msg)
    if (msg && way === 'respondWithMessage') propose(message, msg)
  })
  return { answer }
}

interface Props {
  item: ReturnType<typeof createAction>
  data: ActionData
}

/** An attachment's button, which sends a reply or opens a link. Shows an image, a text or both. */
export const Action = template('messageAction', {
  setup: createAction,
  view: (item, data) => (
    <Show when={data.type === 'button'}>
      <Show when={pictureAddress(data.image_url)}>
        {(picture) => (
          <Buttons item={item} data={data}>
            <img src={picture()} alt={data.text || data.msg || data.url} loading="lazy" />
          </Buttons>
        )}
      </Show>
      <Show when={data.text}>
        <Buttons item={item} data={data}>
          {data.text}
        </Buttons>
      </Show>
    </Show>
  ),
})

const look = 'pn-button pn-button--small pn-button--outline'

const Buttons = (props: Props & { children: JSX.Element }) => (
  <>
    <Show when={safeAddress(props.data.url)}>
      {(address) => (
        <OutsideLink class={look} to={address()}>
          {props.children}
        </OutsideLink>
      )}
    </Show>
    <Show when={props.data.msg_in_chat_window}>
      <button
        type="button"
        class={look}
        title={props.data.msg}
        disabled={props.item.answer.running()}
        onClick={props.item.answer.run}
      >
        {props.children}
      </button>
    </Show>
  </>
)
