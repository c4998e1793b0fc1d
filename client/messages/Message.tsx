/*
 * Draws one message of a list as an li whose attributes carry its id, type, author and time for
 * styles and scripts. A thread reply is handed to ThreadReply, and any other message is drawn here
 * in full. A sequential message shows only its time where the sender's picture would be, and has
 * no title. Marks, extras and footer each sit behind a check that runs before the component is
 * created.
 */
import { For } from 'solid-js'
import { t } from '../foundation/language/texts'
import { filledWith } from '../platform/markup'
import { Include, template } from '../platform/templates'
import { isGroupable } from '../rooms/list/grouping'
import type { MessageData } from '../rooms/list/Messages'
import { Avatar } from '../shell/look/Avatar'
import { hasMarks, Marks, Time } from './Marks'
import { hasFooter, MessageFooter } from './MessageFooter'
import './message.css'
import { type MessageProps, messageItem } from './messageItem'
import { ThreadReply } from './ThreadReply'
import './separators.css'
import './viewModes.css'

/** One message in a list. A room renders thousands, so rarely used parts sit behind a single check. */
export const Message = template('message', {
  setup: messageItem,
  // An attribute given undefined is left out, so data-groupable appears only as 'false', on
  // messages that isGroupable rejects. The templatePrefix goes in front of the id, while data-id
  // keeps the bare _id.
  view: (item, data: MessageData) => (
    <li
      id={`${data.templatePrefix ?? ''}${data.msg._id}`}
      class={item.classes()}
      tabIndex={-1}
      data-id={data.msg._id}
      data-type={data.msg.t}
      data-username={data.msg.u?.username}
      data-tmid={data.msg.tmid}
      data-groupable={isGroupable(data.msg, data) ? undefined : 'false'}
      data-date={item.date()}
      data-timestamp={data.msg.ts.getTime()}
      data-alias={data.msg.alias}
      data-unread-text={data.firstUnread ? t('Unread_Messages') : undefined}
    >
      {item.isThreadReply() ? <ThreadReply item={item} data={data} /> : <FullMessage item={item} data={data} />}
    </li>
  ),
})

/**
 * Browsers move a tap to the nearest thing that listens to the mouse. Without this, that is the name above the text. One
 * that listened to clicks would be read out as clickable.
 */
const takeTap = () => {}

/**
 * Marks belong to the title, so a sequential message, which has none, draws them directly. The
 * body comes from the template that bodyTemplate names, or else is filled from item.body.
 */
const FullMessage = (props: MessageProps) => (
  <>
    {props.data.sequential ? <Time {...props} /> : <Sender {...props} />}
    <div class="message-body-wrapper">
      {props.data.sequential ? hasMarks(props) && <Marks {...props} /> : <Title {...props} />}
      {props.item.bodyTemplate() ? (
        <div class="body" dir="auto" onMouseMove={takeTap}>
          <Include name={props.item.bodyTemplate()} data={props.data} />
        </div>
      ) : (
        <div class="body" dir="auto" onMouseMove={takeTap} ref={filledWith(props.item.body)} />
      )}
    </div>
    {hasFooter(props) && <MessageFooter {...props} />}
  </>
)

const Sender = (props: MessageProps) => (
  <button
    type="button"
    class="thumb user-card-message"
    aria-label={props.data.msg.u?.username}
    data-username={props.data.msg.u?.username}
  >
    <Picture {...props} />
  </button>
)

const Picture = (props: MessageProps) => {
  const own = () => props.data.msg.avatar ?? ''
  const isSomebodys = () => own().startsWith('@')
  return (
    <>
      {props.data.msg.emoji && !own() ? (
        <div class="avatar avatar--emoji">
          <Include name="renderEmoji" data={{ emoji: props.data.msg.emoji }} />
        </div>
      ) : (
        <Avatar
          username={isSomebodys() ? own().slice(1) : props.data.msg.u?.username}
          url={isSomebodys() ? undefined : own() || undefined}
        />
      )}
    </>
  )
}

/**
 * Has to list each condition under which Extras draws something. A part added there but not here
 * stays hidden on messages that have no other extra.
 */
const hasExtras = ({ item, data }: MessageProps) => item.showUsername() || data.msg.bot || item.roleTags().length > 0

/**
 * The name is set through textContent, so markup characters in it show up as plain text.
 */
const Title = (props: MessageProps) => (
  <div class="title">
    <button
      type="button"
      class="user user-card-message"
      translate="no"
      data-username={props.data.msg.u?.username}
      textContent={props.item.getName()}
    />
    {hasExtras(props) && <Extras {...props} />}
    <Time {...props} />
    {hasMarks(props) && <Marks {...props} />}
  </div>
)

/**
 * Each part repeats its own check, because hasExtras lets the whole group through as soon as one
 * of them applies.
 */
const Extras = (props: MessageProps) => (
  <>
    {props.item.showUsername() && <span class="message-alias">@{props.data.msg.u?.username}</span>}
    <For each={props.item.roleTags()}>
      {(role) => (
        <span class="pn-label role-tag" data-role={role}>
          {role}
        </span>
      )}
    </For>
    {props.data.msg.bot && <span class="pn-label is-bot">{t('Bot')}</span>}
  </>
)

declare module '../platform/templates' {
  interface Templates {
    message: typeof Message
  }
}
