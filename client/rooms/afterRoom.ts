/*
 * Wires up the secondary parts of the room view. The bare imports run for their side effects, as
 * ActionMenu does when it fills two template slots on loading, while the exported function
 * registers the rest when it is called. Templates that can load later are named next to a function
 * that imports their module.
 */
import { startSlashCommands } from '../foundation/chat/slashCommands'
import { CachedChatSubscription } from '../foundation/data/collections'
import { autorun } from '../platform/reactivity'
import { templatesFrom } from '../platform/templates'
import './composer/ActionMenu'
import { registerClientCommands } from './composer/clientCommands'
import { recoverAll } from './composer/recoverAll'
import './composer/FormattingBar'
import './composer/ReplyPreview'
import './composer/suggestions/SuggestionPopup'
import './header/RoomsActionTab'
import './list/MentionTicks'
import { registerRoomMenu } from './roomMenu'
import { registerStubs } from './stubs'

export const registerRoomsAfterRoom = () => {
  registerStubs()
  registerRoomMenu()
  registerClientCommands()
  // At each login, once the names of the rooms are known.
  autorun(() => {
    // Reading `ready` inside the autorun is what makes it run again. Nobody awaits the recovery,
    // so the catch keeps a failure from becoming an unhandled rejection.
    if (CachedChatSubscription.ready.get()) recoverAll().catch(console.warn)
  })
  startSlashCommands()
  templatesFrom(() => import('./header/LeaderBar'), ['leaderBar'])
  templatesFrom(() => import('./header/RetentionNotice'), ['retentionNotice'])
  templatesFrom(() => import('./composer/JoinBar'), ['messageBoxJoin', 'messageBoxReadOnly'])
  templatesFrom(() => import('./composer/NotSubscribed'), ['messageBoxNotSubscribed'])
  templatesFrom(() => import('./composer/suggestions/CommandPreviews'), ['messagePopupSlashCommandPreview'])
}
