/*
 * Frames a block of the home page: a header with logo, title, unread count, action and text, and
 * below it whatever the caller puts inside. RoomButton is a link into a room that looks like a
 * button.
 */
import { type JSX, Show } from 'solid-js'
import type { RoomData } from '../../../foundation/chat/roomTypes'
import { Icon } from '../../../shell/look/Icon'
import { linkTo } from '../rooms'
import { Unread } from '../Unread'

interface Props {
  /**
   * Also serves as the section's aria-label, so it has to be plain text.
   */
  title: string
  text?: string
  /**
   * Without it no img element is rendered.
   */
  logo?: string
  unread?: number
  /** Stands at the end of the title's line. */
  action?: JSX.Element
  children: JSX.Element
}

export const Card = (props: Props) => (
  <section class="customer-card" aria-label={props.title}>
    <header>
      <Show when={props.logo}>
        <img src={props.logo} alt="" />
      </Show>
      <div>
        <div class="customer-card__title">
          <h2 dir="auto">{props.title}</h2>
          <Unread count={props.unread} />
          {props.action}
        </div>
        <p dir="auto">{props.text}</p>
      </div>
    </header>
    {props.children}
  </section>
)

export const RoomButton = (props: { room: RoomData; label: string }) => (
  <a class="pn-button pn-button--primary" href={linkTo(props.room)}>
    <Icon name="send" /> {props.label}
  </a>
)
