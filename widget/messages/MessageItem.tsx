/*
 * Draws one row of the message list: the avatar, the attachments, the text and the time, or the
 * dots of those who are typing. `MessageItem` hands text and attachments to `Parts`, which draws
 * each attachment through `drawAttachment`; a quote leads from there back to `Parts`, so quotes
 * may nest. Files are fetched through the API and saved from memory instead of being linked. A
 * system message shows the text registered for its type in place of its own, and no bubble if
 * there is none.
 */
import { For, type JSX, Show } from 'solid-js'
import { isDrawing } from '../../client/platform/drawings'
import { Avatar } from '../controls/Avatar'
import { Icon } from '../controls/Icon'
import { isOwn, systemTexts } from '../conversation/messages'
import { clockTime, isSameDay, weekday } from '../languages/times'
import { attachmentUrlFor } from '../server/address'
import { api } from '../server/api'
import type { Attachment, Message } from '../server/records'
import { showFailure } from '../state/alerts'
import { whileLoading } from '../state/store'
import { FileTypeIcon } from './FileTypeIcon'
import { renderMarkdown } from './markdown'

/** In a foreign frame, a link's request would go without the cookies that open the file. */
const download = async (path: string, name: string) => {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(await whileLoading(() => api.file(path)))
  link.download = name
  link.click()
  // The address must outlive the click, since the browser may still be reading from it. Without
  // revoking it, the file would stay in memory for as long as the page is open.
  setTimeout(URL.revokeObjectURL, 60_000, link.href)
}

/**
 * The first case that fits decides, so the order matters: an attachment with both a `title_link`
 * and a `message_link` becomes a file button, not a quote. One that fits no case draws nothing
 * here, though `Parts` still shows its description.
 */
const drawAttachment = (attachment: Attachment): JSX.Element => {
  const { audio_url, video_url, image_url, title = '', message_link, tmid } = attachment
  if (audio_url) {
    return (
      // biome-ignore lint/a11y/useMediaCaption: people send their recordings without captions
      <audio controls preload="metadata" src={attachmentUrlFor(audio_url)} />
    )
  }
  if (video_url) {
    return (
      // biome-ignore lint/a11y/useMediaCaption: as above
      <video controls preload="metadata" src={attachmentUrlFor(video_url)} />
    )
  }
  // A picture that `isDrawing` recognises is not shown in place. It falls through to the file
  // button below.
  if (image_url && !isDrawing(image_url, attachment.image_type)) {
    return <img src={attachmentUrlFor(image_url)} alt={title} />
  }
  // Such a picture may come without a `title_link`; its own address then serves for the download.
  const title_link = attachment.title_link ?? image_url
  if (title_link) {
    return (
      <button type="button" class="file-attachment" onClick={() => download(title_link, title).catch(showFailure)}>
        <FileTypeIcon url={title_link} />
        <bdi>{title}</bdi>
        <Icon name="download" />
      </button>
    )
  }
  if (message_link || tmid) {
    return (
      <div class="message-quote">
        <Parts text={attachment.text} attachments={attachment.attachments} />
      </div>
    )
  }
}

/**
 * Attachments stand above the text. Descriptions are shown as typed, and only the text goes
 * through Markdown. It is drawn anew when the text changes, and also when the emoji table arrives,
 * since `withEmoji` reads that signal while drawing.
 */
const Parts = (props: { text?: string; attachments?: Attachment[] }) => (
  <>
    <For each={props.attachments}>
      {(attachment) => (
        <>
          {drawAttachment(attachment)}
          <Show when={attachment.description}>
            <div class="message-bubble" dir="auto">
              {attachment.description}
            </div>
          </Show>
        </>
      )}
    </For>
    <Show when={props.text}>
      {(text) => (
        <div class="message-bubble" dir="auto">
          {renderMarkdown(text())}
        </div>
      )}
    </Show>
  </>
)

/**
 * A message of today shows the time alone, any other the weekday too. The full date stands in the
 * list's separator above each day.
 */
const timeText = (ts: string) => (isSameDay(ts, Date.now()) ? clockTime(ts) : `${weekday(ts)} ${clockTime(ts)}`)

/** A `compact` message is followed by one of the same sender: only the last of such a run shows avatar and time. */
export const MessageItem = (props: { message: Message; compact: boolean; isLast: boolean }) => (
  <li
    id={props.message._id}
    // A history that loads isn't read out.
    aria-live={props.isLast ? undefined : 'off'}
    class="message"
    classList={{
      'message--own': isOwn(props.message),
      'message--compact': props.compact,
      'message--system': !!props.message.t,
    }}
  >
    <Show when={!props.compact && props.message.u?.username}>{(username) => <Avatar username={username()} />}</Show>
    <div class="message__content">
      <Parts
        text={props.message.t ? systemTexts.get(props.message.t)?.() : props.message.msg}
        attachments={props.message.attachments}
      />
    </div>
    <Show when={!props.compact}>
      <time dateTime={props.message.ts}>{timeText(props.message.ts)}</time>
    </Show>
  </li>
)

/**
 * The dots are empty spans, so the label gives screen readers the names instead: "anna, ben…".
 */
export const TypingItem = (props: { usernames: string[] }) => (
  <li class="message message--typing">
    <div class="message__typists">
      <For each={props.usernames}>{(username) => <Avatar username={username} />}</For>
    </div>
    <div class="message-bubble typing-dots" role="img" aria-label={`${props.usernames.join(', ')}…`}>
      <span />
      <span />
      <span />
    </div>
  </li>
)
