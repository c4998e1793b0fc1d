/*
 * Shows whether a message has been read, and by whom. The check mark needs only the message's
 * `unread` flag. The list asks the server once, when it is set up, and keeps the answer in a
 * `ReactiveVar` that the view waits for, so later readers don't appear until it is opened again.
 */
import { For, Show } from 'solid-js'
import type { UserRef } from '../../foundation/data/records'
import { DateFormat } from '../../foundation/language/dates'
import { t } from '../../foundation/language/texts'
import { displayName } from '../../foundation/users/people'
import { ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { fillSlot, template } from '../../platform/templates'
import { Avatar } from '../../shell/look/Avatar'
import { Icon } from '../../shell/look/Icon'
import { Loading } from '../../shell/widgets/Loading'
import './receipts.css'

export interface Receipt {
  user: Omit<UserRef, '_id'>
  ts: Date
  /**
   * Shown as the title of the formatted time, if there is one.
   */
  dateTime?: string
}

/** The check mark that shows whether everyone in the room has read a message. */
fillSlot('messageReceipt', {
  view: (_, data) => (
    <div
      class="read-receipt"
      classList={{ read: !data.msg.unread }}
      role="img"
      aria-label={t(data.msg.unread ? 'Not_read_by_everyone' : 'Read_by_everyone')}
    >
      <Icon name="check" />
    </div>
  ),
})

/** Who has read a message, and when. */
const ReadReceipts = template('readReceipts', {
  setup: ({ messageId }: { messageId: string }) => {
    // Undefined means that no answer has come and shows the loading sign. An empty list counts as
    // an answer.
    const receipts = new ReactiveVar<Receipt[] | undefined>(undefined)
    // A failed call becomes an empty list before `then`, so loading ends either way, with the
    // heading above no names.
    realtime
      .call('getReadReceipts', { messageId })
      .catch(() => [])
      .then((list) => receipts.set(list))
    return { receipts: () => receipts.get() }
  },
  view: ({ receipts }) => (
    <Show when={receipts()} fallback={<Loading class="loading-animation--primary" />}>
      <p>{t('Read_by')}:</p>
      <ul class="read-receipts">
        <For each={receipts()}>
          {(receipt) => (
            <li class="read-receipts__user">
              <Avatar username={receipt.user.username} />
              <span class="read-receipts__name pn-line">{displayName(receipt.user)}</span>
              <span class="pn-note" title={receipt.dateTime}>
                {DateFormat.formatToTheSecond(receipt.ts)}
              </span>
            </li>
          )}
        </For>
      </ul>
    </Show>
  ),
})

/**
 * Adds the template to the shared interface, for type checking alone; it does nothing at run time.
 */
declare module '../../platform/templates' {
  interface Templates {
    readReceipts: typeof ReadReceipts
  }
}
