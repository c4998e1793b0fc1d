import { ChatSubscription } from '../../foundation/data/collections'
import { callbacks } from '../../foundation/hooks'
import { t } from '../../foundation/language/texts'
import { accounts } from '../../platform/accounts'
import { session } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { warningDialog } from '../overlays/confirm'
import { modal } from '../overlays/modal'
import { popover } from '../overlays/popover'
import { isCommand, isField, writesText } from '../overlays/writing'

const callsAtOnce = 4

/** Marks every room as read, a few at a time: there may be hundreds. */
const readAll = () =>
  accounts.duringLogin(async (ended) => {
    const unread = { open: true, $or: [{ alert: true }, { unread: { $gt: 0 } }] }
    const rooms = ChatSubscription.find(unread, { reactive: false }).fetch().values()
    const readOn = async () => {
      for (const { rid } of rooms) {
        if (ended.aborted) return
        await realtime.call('readMessages', rid).catch(() => {})
      }
    }
    await Promise.all(Array.from({ length: callsAtOnce }, readOn))
  })

const askToReadAll = () =>
  modal.open(warningDialog({ title: t('Clear_all_unreads_question'), confirmButtonText: t('Yes_clear_all') }), readAll)

/** Unlike `key`, the key code is the same in every alphabet. */
const isSearch = ({ keyCode }: KeyboardEvent) => keyCode === 75 || keyCode === 80

const onKeyDown = (event: KeyboardEvent) => {
  if (event.defaultPrevented) return
  const command = isCommand(event)
  if (!modal.isOpen() && command && !event.shiftKey && isSearch(event)) {
    event.preventDefault()
    callbacks.run('search-shortcut')
  } else if (!modal.isOpen() && event.key === 'Escape' && (event.shiftKey || event.ctrlKey) && session.get('unread')) {
    event.preventDefault()
    askToReadAll()
  } else if (!isField(event.target) && (command || writesText(event))) {
    popover.close()
    // Typing anywhere focuses the composer.
    if (!command && !modal.isOpen()) callbacks.run('focus-composer')
  }
}

/** Global keyboard shortcuts. The search and the composer listen to the hooks that they run. */
export const startPageKeys = () => document.addEventListener('keydown', onKeyDown)
