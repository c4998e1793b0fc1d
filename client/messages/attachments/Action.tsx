import { type JSX, Show } from 'solid-js'
import { safeAddress } from '../../platform/markup'
import { once } from '../../platform/requests'
import { template } from '../../platform/templates'
import { composerFor, composerOf } from '../../rooms/composer/composers'
import { say } from '../../rooms/composer/send'
import { replaceText } from '../../rooms/composer/textField'
import type { AttachmentAction, AttachmentData } from './attachmentRecord'
import { fileAddress, OutsideLink } from './OutsideLink'

/** Puts an answer into the box, to be changed or sent. What stood there comes back with the browser's undo. */
const propose = (message: AttachmentData['msg'], text: string) => {
  const input = composerOf(message)?.input
  if (input) replaceText(input, 0, input.value.length, text)
}

/** A button with which a card offers an answer or leads elsewhere. */
export const Action = template('messageAction', {
  setup: (data: AttachmentAction, instance) => {
    const { msg: message }: AttachmentData = instance.parent!.data
    const answer = once(async () => {
      const { msg, msg_processing_type: way = 'sendMessage' } = data
      if (msg && way === 'sendMessage') await say(composerFor(message.rid), msg)
      if (msg && way === 'respondWithMessage') propose(message, msg)
    })
    return { answer }
  },
  view: ({ answer }, data) => {
    const Button = (props: { children: JSX.Element }) => (
      <>
        <Show when={data.url}>
          <OutsideLink class="pn-button pn-button--small pn-button--outline" to={safeAddress(data.url)}>
            {props.children}
          </OutsideLink>
        </Show>
        <Show when={data.msg_in_chat_window}>
          <button
            type="button"
            class="pn-button pn-button--small pn-button--outline"
            title={data.msg}
            disabled={answer.running()}
            onClick={answer.run}
          >
            {props.children}
          </button>
        </Show>
      </>
    )
    return (
      <Show when={data.type === 'button'}>
        <Show when={fileAddress(data.image_url)}>
          {(picture) => (
            <Button>
              <img src={picture()} alt={data.text ?? data.msg ?? data.url} loading="lazy" />
            </Button>
          )}
        </Show>
        <Show when={data.text}>
          <Button>{data.text}</Button>
        </Show>
      </Show>
    )
  },
})
