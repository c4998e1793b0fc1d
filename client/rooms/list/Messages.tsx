import { Key } from '@solid-primitives/keyed'
import { createMemo } from 'solid-js'
import type { MessageRecord } from '../../foundation/data/records'
import { timeZone } from '../../foundation/language/dates'
import { Include } from '../../platform/templates'
import { type Grouping, type Place, placeOf } from './grouping'
import type { MessageContext } from './renderContext'

/** Data shared by all messages of a list. */
export interface MessageListData extends Grouping, MessageContext {
  settings: MessageContext['settings']
  room?: MessageContext['room']
  /** Prefixes element ids, for when a message can appear twice on the page. */
  templatePrefix?: string
  customClass?: string
  /** The kind of list, which decides the message actions: "threads", "starred" and so on. */
  context?: string
  hideRoles?: boolean
  /** Whether its messages count as ignored, whoever sent them. */
  ignored?: boolean
  /** Shows the date on older messages, for lists without date separators. */
  timeAgo?: boolean
  /** How to open a thread. Without it, the room's panel shows the thread. */
  openThread?(button: HTMLElement, parent: MessageRecord): void
  /** In a thread's panel, the thread's parent message. */
  thread?: MessageRecord
}

interface Row extends Place {
  msg: MessageRecord
  firstUnread: boolean
  highlighted: boolean
  editing: boolean
}

/** The data of the "message" template. */
export interface MessageData extends MessageListData, Partial<Row> {
  msg: MessageRecord
}

interface Messages extends MessageListData {
  messages: MessageRecord[]
  /** Message ids. */
  firstUnread?: string
  highlighted?: string
  editing?: string
}

const isSame = (a: Row, b: Row) => (Object.keys(b) as (keyof Row)[]).every((key) => a[key] === b[key])

/** Renders each message with the "message" template, passing its grouping. */
export const Messages = (props: Messages) => {
  const rows = createMemo<Row[]>((before) => {
    // It decides where a day begins.
    timeZone()
    const drawn = new Map(before.map((row) => [row.msg._id, row]))
    return props.messages.map((msg, index, all) => {
      const place = placeOf(msg, all[index - 1], props)
      const firstUnread = msg._id === props.firstUnread
      const row = {
        msg,
        newDay: place.newDay,
        // The unread line starts a new group.
        sequential: place.sequential && !firstUnread,
        firstUnread,
        highlighted: msg._id === props.highlighted,
        editing: msg._id === props.editing,
      }
      const known = drawn.get(msg._id)
      // Reuse unchanged rows, so they don't re-render.
      return known && isSame(known, row) ? known : row
    })
  }, [])
  return (
    <Key each={rows()} by={({ msg }) => msg._id}>
      {(row) => {
        const data = {
          // Each row inherits the list's data.
          __proto__: props,
          get msg() {
            return row().msg
          },
          get sequential() {
            return row().sequential
          },
          get newDay() {
            return row().newDay
          },
          get firstUnread() {
            return row().firstUnread
          },
          get highlighted() {
            return row().highlighted
          },
          get editing() {
            return row().editing
          },
        }
        return <Include name="message" data={data as typeof data & MessageListData} />
      }}
    </Key>
  )
}
