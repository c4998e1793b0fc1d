import { For } from 'solid-js'
import { ChatMessage } from '../foundation/data/collections'
import { callbacks } from '../foundation/hooks'
import { displayName } from '../foundation/users/people'
import { accounts } from '../platform/accounts'
import { paragraph } from '../platform/checks'
import { ReactiveVar } from '../platform/reactivity'
import { drawIn } from '../platform/templates'
import { RoomManager } from '../rooms/RoomManager'
import { messagePreview, wordsOf } from './messageBody'

/** Lines that go aren't announced, so that a few are enough. */
const kept = 10

/**
 * Lets those who hear the page follow the room in view. The rows themselves are no live region: a list that opens or
 * scrolls would be read out whole.
 */
export const startNewsLog = () => {
  const lines = new ReactiveVar<string[]>([])
  callbacks.add(
    'streamNewMessage',
    (sent) => {
      if (sent.rid !== RoomManager.shownRoom()) return
      // The stored one is decrypted.
      const message = ChatMessage.findOne(sent._id, { reactive: false }) ?? sent
      lines.set([
        ...lines.get().slice(1 - kept),
        `${displayName(message.u)}: ${paragraph(wordsOf(messagePreview(message)))}`,
      ])
    },
    callbacks.priority.LOW,
    'news-log',
  )
  accounts.onLogout(() => lines.set([]))

  const log = document.createElement('div')
  log.role = 'log'
  log.className = 'pn-heard'
  document.body.append(log)
  drawIn(log, () => <For each={lines.get()}>{(line) => <p>{line}</p>}</For>)
}
