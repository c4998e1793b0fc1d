/*
 * Draws a message's time, its status marks and the button that stands in for an ignored message.
 * `hasMarks` tells whether `Marks` has something to show, so the two must test the same
 * conditions: a mark added to one has to be added to the other. Whether a message is translated
 * comes from outside, through the function held in `translationState`.
 */
import { Show } from 'solid-js'
import { roomTypes } from '../foundation/chat/roomTypes'
import type { MessageRecord } from '../foundation/data/records'
import type { IconName } from '../foundation/icons'
import { DateFormat } from '../foundation/language/dates'
import { t } from '../foundation/language/texts'
import { ReactiveVar } from '../platform/reactivity'
import { Icon } from '../shell/look/Icon'
import './marks.css'
import type { MessageProps } from './messageItem'

/**
 * `ts` must be a valid date, as `toISOString` throws on an invalid one.
 */
export const Time = (props: MessageProps) => (
  <time
    class="time"
    dateTime={props.data.msg.ts.toISOString()}
    title={props.item.fullTime()}
    textContent={props.item.time()}
  />
)

/**
 * A system message does not count as edited, even if it has an `editedAt`.
 */
const isEdited = ({ item, data }: MessageProps) => data.msg.editedAt !== undefined && !item.isSystem()

/** Whether a message shows a translation or waits for one. The translation feature sets it. */
export const translationState = new ReactiveVar<(message: MessageRecord) => 'shown' | 'awaited' | undefined>(
  () => undefined,
)

/**
 * The first call gets the function and the second asks it about this message. Getting it on each
 * use lets the marks follow when the translation feature sets another one.
 */
const translation = ({ data }: MessageProps) => translationState.get()(data.msg)

/**
 * Gives the first truthy value and not a strict boolean, for example 'shown' or the text of
 * `alert`, so use it only as a condition.
 */
export const hasMarks = (part: MessageProps) =>
  isEdited(part) ||
  part.data.msg.sentByEmail ||
  part.data.msg.t === 'otr-ack' ||
  part.data.msg.alert ||
  part.data.msg.private ||
  part.item.isIgnored() ||
  part.item.fromSearch() ||
  translation(part)

/** The small status icons after a message's time. */
export const Marks = (props: MessageProps) => (
  <span class="marks">
    <Show when={translation(props)}>
      {(state) => <Mark kind={`translated translated--${state()}`} icon="language" label={t('Translated')} />}
    </Show>
    <Show when={props.data.msg.sentByEmail}>
      <Mark kind="sent-by-email" icon="mail" label={t('Message_sent_by_email')} />
    </Show>
    <Show when={props.data.msg.t === 'otr-ack'}>
      <Mark kind="otr-ack" icon="shield-check" label={t('OTR_acknowledged')} />
    </Show>
    <Show when={isEdited(props)}>
      <Edited {...props} />
    </Show>
    <Show when={props.data.msg.alert}>{(key) => <Mark kind="message-unread" icon="warning" label={t(key())} />}</Show>
    <Show when={props.data.msg.private}>
      <span class="private">{t('Only_you_can_see_this_message')}</span>
    </Show>
    <Show when={props.item.fromSearch()}>
      <span class="found-in">
        <Icon name={(props.data.room && roomTypes.getIcon(props.data.room)) ?? 'at'} />
        {roomTypes.nameOf(props.data.msg.rid) ?? props.data.subscription?.name}
      </span>
    </Show>
    <Show when={props.item.isIgnored()}>
      <Ignored {...props} />
    </Show>
  </span>
)

/**
 * The icon alone says nothing to a screen reader, so the span takes the role of an image and
 * carries the label, which is also its tooltip.
 */
const Mark = (props: { kind: string; icon: IconName; label: string }) => (
  <span class={props.kind} role="img" title={props.label} aria-label={props.label}>
    <Icon name={props.icon} />
  </span>
)

/**
 * Draw this only where `isEdited` holds, as the `!` on `editedAt` relies on it.
 */
const Edited = (props: MessageProps) => {
  // An unknown editor becomes '?', which differs from the author's name and so gets the error
  // colour. If ben edits his own message there is no such colour; if ann edits it, there is. Being
  // functions, `editor` and `when` read the message anew, so a later edit updates the mark.
  const editor = () => props.data.msg.editedBy?.username ?? '?'
  const when = () => DateFormat.formatDateAndTime(props.data.msg.editedAt!)
  return (
    <Mark
      kind={`edited ${editor() === props.data.msg.u?.username ? '' : 'error-color'}`}
      icon="edit"
      label={[t('edited'), t('at'), when(), t('by'), editor()].join(' ')}
    />
  )
}

/** Replaces the text of an ignored user's message, with a button to reveal it. */
export const Ignored = (props: MessageProps) => (
  <button type="button" class="toggle-hidden" onClick={props.item.toggleHidden}>
    <Icon name="right-dir" />
    {t('Message_Ignored')}
  </button>
)
