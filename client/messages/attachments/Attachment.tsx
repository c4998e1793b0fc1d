/*
 * Renders one attachment of a message, from its author and title down to its buttons and the
 * attachments nested in it. The setup function holds the collapse state, the title's switch
 * changes it, and the content reads it to decide which parts to draw. Text goes through the
 * message renderer or is shown as typed, while pictures, players, fields and buttons have
 * components of their own. Nested attachments, such as quotes, pass through the same template
 * again, each with its own collapse state.
 */
import { Index, Show } from 'solid-js'
import { DateFormat, today } from '../../foundation/language/dates'
import { t } from '../../foundation/language/texts'
import { filledWith, safeAddress } from '../../platform/markup'
import { contained, ReactiveVar } from '../../platform/reactivity'
import { Include, type Slot, type Template, template } from '../../platform/templates'
import { Icon } from '../../shell/look/Icon'
import { targetOf } from '../text/anchor'
import { asTyped, renderMessageBody } from '../text/renderChain'
import { Action } from './Action'
import type { AttachmentData } from './attachmentRecord'
import './attachments.css'
import { Field } from './Field'
import { Media } from './Media'
import { fileAddress, OutsideLink, pictureAddress } from './OutsideLink'
import { SentPicture } from './SentPicture'

interface Props {
  item: ReturnType<typeof attachment>
  data: AttachmentData
}

/**
 * Only these follow the user's setting to collapse media. The other parts below stay open unless
 * the sender or the user collapses them.
 */
const media = ['image_url', 'audio_url', 'video_url'] as const
const collapsible = [...media, 'thumb_url', 'text', 'fields', 'actions'] as const

/**
 * Keeps the collapse state of one attachment. The user's choice comes first, then the sender's
 * collapsed flag, then the default.
 */
const attachment = (data: AttachmentData) => {
  /** Survives updates of the message for as long as it is rendered. */
  const choice = new ReactiveVar<boolean | undefined>(undefined)
  // With || in place of ??, a choice of false would be passed over, and what the sender has
  // collapsed could not be expanded.
  const isCollapsed = () => choice.get() ?? data.collapsed ?? false
  const isMediaCollapsed = () => choice.get() ?? data.collapsed ?? data.settings.collapseMediaByDefault
  // The media state counts only if there are media. With collapseMediaByDefault on, an attachment
  // of text alone hides nothing and its switch shows it as open.
  const hidesSomething = () => isCollapsed() || (media.some((key) => data[key]) && isMediaCollapsed())
  return {
    isCollapsed,
    isMediaCollapsed,
    // pdfAddress gives a string, false or undefined, hence the conversion.
    isCollapsible: () => collapsible.some((key) => data[key]) || Boolean(pdfAddress(data)),
    hidesSomething,
    // One choice governs text and media together. If an image is collapsed by default under a
    // visible text, the first click stores false and shows both, and the second stores true and
    // hides both.
    toggle: () => choice.set(!hidesSomething()),
  }
}

/** An attachment that fails to render is omitted, so that it can't break the whole room. */
const Attachment: Template<AttachmentData> = template('messageAttachment', {
  setup: attachment,
  // Nested attachments come through here too, so a quote that fails is left out by itself and the
  // attachment around it remains.
  view: (item, data) => contained(() => <Content item={item} data={data} />),
})

/**
 * Names that the sender may use. Any other value, such as a hex code, is passed on as the border
 * colour unchanged.
 */
const colours: Record<string, string> = { good: '#35ac19', warning: '#fcb316', danger: '#d30230' }

/** A file has a border only if it was given a colour. */
const isFramed = ({ color, type }: AttachmentData) => color !== 'none' && (color !== undefined || type !== 'file')

/**
 * The address to preview, or a falsy value. The file type comes from the message, so a nested
 * attachment, whose msg has no file, gets no preview. The ending is compared exactly: "plan.PDF"
 * or an address with a query after ".pdf" doesn't count.
 */
const pdfAddress = ({ type, title_link, msg }: AttachmentData) =>
  type === 'file' && msg.file?.type === 'application/pdf' && title_link?.endsWith('.pdf') && fileAddress(title_link)

/**
 * The pretext stands outside the frame. When collapsed, the pretext, author, title, description
 * and nested attachments stay visible, while text, thumbnail, PDF, fields and buttons go. An
 * image's description is left to Media, which draws it as a caption, so drawing it here as well
 * would show it twice.
 */
const Content = (props: Props) => (
  <div class="attachment">
    <Show when={props.data.pretext}>
      {(text) => (
        <Show when={props.data.mrkdwn_in?.includes('pretext')} fallback={<PlainText text={text()} />}>
          <FormattedText text={text()} />
        </Show>
      )}
    </Show>
    <div
      class="attachment-body"
      classList={{ 'attachment-block': isFramed(props.data) }}
      style={{ 'border-color': colours[props.data.color ?? ''] ?? props.data.color }}
    >
      <Show when={props.data.author_name}>
        <Author data={props.data} />
      </Show>
      <Show when={props.data.title || props.item.hidesSomething()}>
        <Title {...props} />
      </Show>
      <Show when={!props.item.isCollapsed() && (props.data.text || props.data.thumb_url)}>
        <TextContent data={props.data} />
      </Show>
      <Show when={!props.item.isMediaCollapsed()}>
        <Media data={props.data} />
      </Show>
      <Show when={!props.item.isCollapsed() && pdfAddress(props.data)} keyed>
        {(address) => <Include name="pdfPreview" data={{ address, title: props.data.title }} />}
      </Show>
      <Show when={!props.item.isCollapsed() && props.data.fields}>
        {(fields) => (
          <div class="attachment-fields">
            <Index each={fields()}>{(field) => <Field field={field()} />}</Index>
          </div>
        )}
      </Show>
      <Show when={!props.data.image_url && props.data.description}>
        {(description) => <PlainText class="attachment-description" text={description()} />}
      </Show>
      <Show when={!props.item.isCollapsed() && props.data.actions}>
        {(actions) => (
          <div
            class="actions-container"
            classList={{ 'horizontal-buttons': props.data.button_alignment === 'horizontal' }}
          >
            <Index each={actions()}>{(action) => <Action {...action()} message={props.data.msg} />}</Index>
          </div>
        )}
      </Show>
      <Index each={props.data.attachments}>
        {(nested) => {
          // Read once, or each level of a chain of quotes would double the reads. A quote has no file of its own.
          const { _id, rid } = props.data.msg
          return <Attachment {...nested()} msg={{ _id, rid }} settings={props.data.settings} />
        }}
      </Index>
    </div>
  </div>
)

/**
 * For text without message formatting, such as a description or a pretext that mrkdwn_in doesn't
 * list.
 */
const PlainText = (props: { text: string; class?: string }) => (
  <div class={props.class} dir="auto" ref={filledWith(() => asTyped(props.text))} />
)

/** Renders text with message formatting. Integrations may also send numbers. */
const FormattedText = (props: { text: string }) => (
  <div
    class="markdown attachment-text"
    dir="auto"
    ref={filledWith(() => renderMessageBody({ msg: String(props.text) }))}
  />
)

/** What the server has of an encrypted message: the id of its key, and blocks of 16 bytes. */
const cipherText = /^eyJ[\w+/]{9}([\w+/]{64})*([\w+/]{64}|[\w+/]{43}=|[\w+/]{22}==)$/

/** The server quotes what it has, also in rooms that aren't encrypted. */
const readable = ({ message_link, text }: AttachmentData) =>
  message_link && text && cipherText.test(text) ? t('Encrypted_message') : text

/**
 * The thumbnail isn't told to wait, so it loads without a click unless SentPicture takes it for a
 * drawing. Encrypted text in a quote is replaced by a notice before it is formatted.
 */
const TextContent = (props: { data: AttachmentData }) => (
  <div class="attachment-flex">
    <Show when={pictureAddress(props.data.thumb_url)}>
      {(address) => (
        <SentPicture address={address()}>
          <img class="attachment-thumb" src={address()} alt="" loading="lazy" />
        </SentPicture>
      )}
    </Show>
    <Show when={readable(props.data)}>{(text) => <FormattedText text={text()} />}</Show>
  </div>
)

/**
 * The name becomes a link only if author_link gives a usable address; otherwise OutsideLink
 * renders the bare name. The time leads to the quoted message.
 */
const Author = (props: { data: AttachmentData }) => (
  <div class="attachment-author">
    <Show when={pictureAddress(props.data.author_icon)}>{(icon) => <img src={icon()} alt="" loading="lazy" />}</Show>
    <OutsideLink to={fileAddress(props.data.author_link)}>
      <bdi>{props.data.author_name}</bdi>
    </OutsideLink>
    <Show when={props.data.ts}>{(ts) => <Time ts={ts()} link={safeAddress(props.data.message_link)} />}</Show>
  </div>
)

/**
 * Leaves out the date for today, by the calendar day and not by the last 24 hours: at 00:10, a
 * message from 23:50 is shown with its date.
 */
const timeOf = (date: Date) =>
  date.toDateString() === today() ? DateFormat.formatTime(date) : DateFormat.formatDateAndTime(date)

/**
 * Falls back to plain text where there is no address to link to, so the time itself is always
 * readable.
 */
const Time = (props: { ts: Date; link: string | undefined }) => (
  <Show when={props.link} fallback={<span class="time">{timeOf(new Date(props.ts))}</span>}>
    {(link) => (
      <a class="time-link" href={link()} target={targetOf(link())} rel="noopener noreferrer">
        {timeOf(new Date(props.ts))}
      </a>
    )}
  </Show>
)

/** The "download" parameter makes the server send the file as a download. */
const downloadAddress = (address: string) => `${address}${address.includes('?') ? '&' : '?'}download`

/**
 * Holds the title, the download link and the collapse switch. The download link needs both the
 * sender's flag and a usable address; the switch needs something that can collapse.
 */
const Title = (props: Props) => {
  // A function and not a value, so that the links follow when the message is updated.
  const address = () => fileAddress(props.data.title_link)
  // Without a title, this line shows only while there is something to expand.
  const title = () => props.data.title || t('More')
  return (
    <div class="attachment-title">
      <OutsideLink to={address()}>
        <bdi>{title()}</bdi>
      </OutsideLink>
      <Show when={props.data.title_link_download && address()}>
        {(address) => (
          <a
            class="attachment-download-icon"
            href={downloadAddress(address())}
            download={title()}
            target="_blank"
            rel="noopener noreferrer"
            title={t('Download')}
            aria-label={t('Download')}
          >
            <Icon name="download" />
          </a>
        )}
      </Show>
      <Show when={props.item.isCollapsible()}>
        <button
          type="button"
          class="collapse-switch"
          aria-expanded={!props.item.hidesSomething()}
          aria-label={title()}
          onClick={props.item.toggle}
        >
          <Icon name={props.item.hidesSomething() ? 'right-dir' : 'down-dir'} />
        </button>
      </Show>
    </div>
  )
}

/**
 * Declaration merging adds these two names to the shared template types. pdfPreview is only a slot
 * here: Content includes it by name and passes the address and title.
 */
declare module '../../platform/templates' {
  interface Templates {
    messageAttachment: typeof Attachment
    pdfPreview: Slot<{ address: string; title?: string }>
  }
}
