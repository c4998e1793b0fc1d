/*
 * Draws the buttons of an attachment and handles a press on them. Each button has a sender of its
 * own, whose running state disables it while a message is on its way. A press puts the text into
 * the box, sends it at once or, for a command, sends it after a question. An address is drawn as a
 * link instead, which doesn't pass through that code.
 */
import { type JSX, Show } from 'solid-js'
import { paragraph } from '../../foundation/data/checks'
import type { AttachmentAction } from '../../foundation/data/records'
import { isRepeated } from '../../platform/doubleClicks'
import { safeAddress } from '../../platform/markup'
import { oneAtATime } from '../../platform/requests'
import { template } from '../../platform/templates'
import { composerFor, composerOf } from '../../rooms/composer/composers'
import { say } from '../../rooms/composer/send'
import { replaceText } from '../../rooms/composer/textField'
import { confirm } from '../../shell/overlays/confirm'
import type { AttachmentData } from './attachmentRecord'
import { OutsideLink, pictureAddress } from './OutsideLink'
import { SentPicture } from './SentPicture'

/** Puts a suggested reply into the box. The browser's undo restores the previous text. */
const propose = (message: AttachmentData['msg'], text: string) => {
  // Without a box nothing happens. The range from 0 to the value's length covers the whole draft,
  // so 18 typed characters are replaced, not added to.
  const input = composerOf(message)?.input
  if (input) replaceText(input, 0, input.value.length, text)
}

interface ActionData extends AttachmentAction {
  /** The message that it belongs to. */
  message: AttachmentData['msg']
}

const createAction = (data: ActionData) => {
  const sending = oneAtATime((msg: string) => say(composerFor(data.message.rid), msg))
  const press = async () => {
    const { msg, message } = data
    const way = data.msg_processing_type || 'sendMessage'
    if (msg && way === 'respondWithMessage') propose(message, msg)
    // Any other processing type ends here, so an unknown one sends nothing.
    if (!msg || way !== 'sendMessage') return
    // The label can promise anything, so a command runs only as far as its reader has seen it.
    const command = msg.startsWith('/') && paragraph(msg)
    // Ordinary text goes out as it is. Of a command, the text shown in the question is sent, not
    // the original msg.
    if (!command) await sending.run(msg)
    else if (await confirm({ text: command })) await sending.run(command)
  }
  return { sending, press }
}

interface Props {
  item: ReturnType<typeof createAction>
  data: ActionData
}

/** An attachment's button, which sends a reply or opens a link. Shows an image, a text or both. */
export const Action = template('messageAction', {
  setup: createAction,
  // Picture and text each get their own Buttons, which can draw both a link and a button. With an
  // image, a text, an address and msg_in_chat_window all set, that makes four controls.
  view: (item, data) => (
    <Show when={data.type === 'button'}>
      <Show when={pictureAddress(data.image_url)}>
        {(picture) => (
          <SentPicture address={picture()}>
            <Buttons item={item} data={data}>
              <img src={picture()} alt={data.text || paragraph(data.msg || data.url)} loading="lazy" />
            </Buttons>
          </SentPicture>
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

/**
 * Solid creates the children anew at each read, so the link and the button each get an image of
 * their own.
 */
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
        title={paragraph(props.data.msg)}
        disabled={props.item.sending.running()}
        onClick={(event) => !isRepeated(event) && props.item.press()}
      >
        {props.children}
      </button>
    </Show>
  </>
)
