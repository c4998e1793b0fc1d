import { Key } from '@solid-primitives/keyed'
import { createMemo } from 'solid-js'
import type { MessageRecord } from '../../foundation/data/records'
import { Include } from '../../platform/templates'
import { type Grouping, type Place, placeOf } from './grouping'
import type { MessageContext } from './renderContext'

/** What a list says of all its messages. */
export interface MessageListData extends Grouping, MessageContext {
  settings: MessageContext['settings']
  room?: MessageContext['room']
  /** Put before the ids of the elements, where a message may stand in the page twice. */
  templatePrefix?: string
  customClass?: string
  /** Where the list stands, for the actions that its messages offer: "threads", "starred" and so on. */
  context?: string
  hideRoles?: boolean
  /** Whether its messages count as ignored, whoever sent them. */
  ignored?: boolean
  /** Tells the day for older messages, where no line between the days does. */
  timeAgo?: boolean
  snippetName?: string
  /** In a thread's panel, the message that began the thread. */
  thread?: MessageRecord
}

interface Row extends Place {
  msg: MessageRecord
  /** The one at which the keyboard enters the list. */
  last: boolean
  firstUnread: boolean
  highlighted: boolean
  editing: boolean
}

/** What the template "message" draws. */
export interface MessageData extends MessageListData, Partial<Row> {
  msg: MessageRecord
}

interface Messages extends MessageListData {
  messages: MessageRecord[]
  /** Ids. */
  firstUnread?: string
  highlighted?: string
  editing?: string
}

const isSame = (a: Row, b: Row) => (Object.keys(b) as (keyof Row)[]).every((key) => a[key] === b[key])

/** A list of messages, each drawn by the template "message" and told of its place among the others. */
export const Messages = (props: Messages) => {
  const rows = createMemo<Row[]>((before) => {
    const drawn = new Map(before.map((row) => [row.msg._id, row]))
    let lastSent: MessageRecord | undefined
    return props.messages.map((msg, index, all) => {
      // What is still being sent may yet move, so the others don't follow it.
      const place = placeOf(msg, msg.temp ? all[index - 1] : lastSent, props)
      if (!msg.temp) lastSent = msg
      const firstUnread = msg._id === props.firstUnread
      const row = {
        msg,
        last: index === all.length - 1,
        newDay: place.newDay,
        // After a line one looks for a name again.
        sequential: place.sequential && !firstUnread,
        firstUnread,
        highlighted: msg._id === props.highlighted,
        editing: msg._id === props.editing,
      }
      const known = drawn.get(msg._id)
      // Only what has changed wakes its row.
      return known && isSame(known, row) ? known : row
    })
  }, [])
  return (
    <Key each={rows()} by={({ msg }) => msg._id}>
      {(row) => {
        const data = {
          // What the list says of all its messages, each of them has.
          __proto__: props,
          get msg() {
            return row().msg
          },
          get last() {
            return row().last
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
