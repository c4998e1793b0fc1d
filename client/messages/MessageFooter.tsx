/*
 * Draws what follows a message's text, and decides through hasFooter whether there is anything to
 * draw. Message.tsx asks hasFooter first and creates MessageFooter only if it says yes. Most parts
 * are templates included by name, which get either the whole message data or a small object made
 * for them. Until the code for attachments has loaded, their estimated height is kept free so that
 * the list does not jump in length.
 */
import { Index, Show } from 'solid-js'
import type { AttachmentRecord } from '../foundation/data/records'
import type { IconName } from '../foundation/icons'
import { DateFormat } from '../foundation/language/dates'
import { t } from '../foundation/language/texts'
import { Include, isTemplateLoaded, type Slot, type TemplateName } from '../platform/templates'
import type { MessageData } from '../rooms/list/Messages'
import { goToRoomById } from '../shell/goToRoom'
import { Icon } from '../shell/look/Icon'
import { replyDirectly } from './actions/replyDirectly'
import { decryptedQuotes } from './decryptedQuotes'
import { openThread } from './messageClicks'
import './messageFooter.css'
import type { MessageProps } from './messageItem'
import type { PreviewData } from './previews/urlEntry'
import { renderAttachments } from './text/renderChain'

const previews = ({ data }: MessageProps) => {
  const { API_Embed, API_EmbedDisabledFor } = data.settings
  // The setting is a comma-separated list of usernames, and spaces around a name do not matter:
  // 'anna, bob' turns previews off for messages by bob as well as by anna. Without the setting,
  // API_Embed alone decides.
  const isOff = !API_Embed || API_EmbedDisabledFor?.split(',').some((name) => name.trim() === data.msg.u?.username)
  return isOff ? [] : (data.msg.urls ?? [])
}

/**
 * Tells whether to offer a direct reply: the room is a broadcast room, somebody is signed in, and
 * the message is another user's ordinary one, neither private nor of a special type.
 */
const isBroadcast = ({ item, data }: MessageProps) =>
  data.room?.broadcast === true && data.u !== undefined && !item.isOwn() && !data.msg.private && !data.msg.t

/**
 * Each condition matches a part that MessageFooter draws. A new part needs its condition here too,
 * or messages that have nothing else below their text will not show it. With read receipts
 * enabled, every full message gets a footer.
 */
export const hasFooter = (part: MessageProps) => {
  const { msg } = part.data
  return Boolean(
    msg.blocks ||
      msg.urls?.length ||
      msg.attachments?.length ||
      decryptedQuotes(msg).length ||
      msg.drid ||
      msg.tcount ||
      msg.actionLinks ||
      msg.reactions ||
      isBroadcast(part) ||
      part.data.settings.Message_Read_Receipt_Enabled,
  )
}

/** About as high as an attachment will be drawn: a line of text, and a picture as `attachments/Media.tsx` places it. */
const heightOf = ({ image_url, image_dimensions, collapsed }: AttachmentRecord, data: MessageData) => {
  // The attachment's own collapsed wins over the user's setting even when it is false, which is
  // why this is ?? and not ||.
  if (!image_url || (collapsed ?? data.settings.collapseMediaByDefault)) return 30
  const { width, height } = image_dimensions ?? {}
  // The picture is as high as the smallest of its own height, 360, and its height when scaled to
  // the window's width. A picture of 1200 by 800 in a window 390 wide gives min(800, 360, 260), so
  // 290 with the line of text. Without dimensions it is min(200, 360, 360), so 230.
  return 30 + Math.min(height || 200, 360, width && height ? (innerWidth * height) / width : 360)
}

/**
 * Everything below a message's text: previews, attachments, replies and reactions. Other features supply most of it
 * through the templates named here.
 */
export const MessageFooter = (props: MessageProps) => {
  const message = () => props.data.msg
  // Decrypted quotes stand in only when renderAttachments returns null or undefined. An empty list
  // from it is kept as it is.
  const attachments = () => renderAttachments(message()) ?? decryptedQuotes(message())
  /** Until their code has loaded. Else many more rows would be drawn to fill the view, and count as read. */
  const keptFree = () => {
    if (isTemplateLoaded('messageAttachment')) return ''
    // A picture of 290 and an attachment without one, at 30, keep '320px' free. No attachments
    // give '0px'.
    return `${attachments().reduce((sum, one) => sum + heightOf(one, props.data), 0)}px`
  }
  // The children are drawn in the order they have here. A tcount of 0 shows no thread link,
  // whereas a discussion with a dcount of 0 still shows its link, with the text for no messages
  // yet. A list can bring its own openThread in its data, which then replaces the default one.
  return (
    <div class="message-below" style={{ 'min-block-size': keptFree() }}>
      <Show when={message().blocks}>
        <div class="pn-ui-kit">
          <Include name="Blocks" data={{ blocks: message().blocks, rid: message().rid, mid: message()._id }} />
        </div>
      </Show>
      <Entries name="oembedBaseWidget" entries={previews(props)} {...props} />
      <Entries name="messageAttachment" entries={attachments()} {...props} />
      <Show when={message().drid}>
        <RepliesLink
          class="js-navigate-to-discussion"
          icon="discussion"
          label={message().dcount ? counted('message_counter', message().dcount!) : t('No_messages_yet')}
          latest={message().dlm}
          onClick={() => goToRoomById(message().drid)}
        />
      </Show>
      <Show when={props.data.settings.showReplyButton && message().tcount}>
        {(count) => (
          <RepliesLink
            class="js-open-thread"
            icon="thread"
            label={counted('reply_counter', count())}
            latest={message().tlm}
            onClick={({ currentTarget }) => (props.data.openThread ?? openThread)(currentTarget, message())}
          />
        )}
      </Show>
      <Show when={props.data.settings.Message_Read_Receipt_Enabled}>
        <Include name="messageReceipt" data={props.data} />
      </Show>
      <Show when={message().actionLinks}>
        <Include name="messageActionLinks" data={props.data} />
      </Show>
      <Show when={isBroadcast(props)}>
        <button
          type="button"
          class="js-reply-broadcast pn-button pn-button--small pn-button--outline"
          onClick={() => replyDirectly(message())}
        >
          <Icon name="reply" />
          {t('Reply')}
        </button>
      </Show>
      <Show when={message().reactions}>
        <Include name="messageReactions" data={props.data} />
      </Show>
    </div>
  )
}

/**
 * The name is that of the template to draw once for each entry. The interface and the component
 * below can share a name because types and values are separate in TypeScript.
 */
interface Entries extends MessageProps {
  name: TemplateName
  entries: object[]
}

/** Entries keep their elements when the message changes, so media keeps playing. */
const Entries = (props: Entries) => (
  <Index each={props.entries}>
    {(entry, index) => {
      // Read once, outside the JSX, so later changes to the message do not reach the entry through
      // msg. Only these three fields are passed on. In the data below, msg, index and settings
      // come after the spread and so replace fields of the same name in an entry.
      const { _id, rid, file } = props.data.msg
      return (
        <Include
          name={props.name}
          data={{ ...entry(), msg: { _id, rid, file }, index, settings: props.data.settings }}
        />
      )
    }}
  </Index>
)

const counted = (key: string, count: number) => t(key, { counter: count, count })

interface Replies {
  class: string
  icon: IconName
  label: string
  latest: Date | undefined
  onClick: (event: { currentTarget: HTMLElement }) => void
}

/**
 * Serves both discussions and threads, which differ only in what they pass in. The date is left
 * out while latest is undefined.
 */
const RepliesLink = (props: Replies) => (
  <div class="message-discussion" translate="no">
    <button type="button" class={props.class} onClick={(event) => props.onClick(event)}>
      <Icon name={props.icon} />
      {props.label}
    </button>
    <Show when={props.latest}>
      {(latest) => <span class="discussion-reply-lm">{DateFormat.formatDateAndTime(latest())}</span>}
    </Show>
  </div>
)

/**
 * Declares the data that each slot receives. The features that draw them fill the slots elsewhere,
 * as ActionLinkList.tsx does with messageActionLinks.
 */
declare module '../platform/templates' {
  interface Templates {
    Blocks: Slot<{ blocks: unknown[] | undefined; rid: string; mid: string }>
    oembedBaseWidget: Slot<PreviewData>
    messageReceipt: Slot<MessageData>
    messageActionLinks: Slot<MessageData>
    messageReactions: Slot<MessageData>
  }
}
