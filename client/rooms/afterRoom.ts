import { startSlashCommands } from '../foundation/chat/slashCommands'
import { templatesFrom } from '../platform/templates'
import { registerClientCommands } from './composer/clientCommands'
import { recoverAll } from './composer/composers'
import './composer/FormattingBar'
import './composer/suggestions/SuggestionPopup'
import './header/RoomsActionTab'
import { followWatchedRooms } from './watchedRooms'

export const registerRoomsAfterRoom = () => {
  registerClientCommands()
  recoverAll().catch(console.warn)
  startSlashCommands()
  followWatchedRooms()
  templatesFrom(() => import('./header/RetentionNotice'), ['retentionNotice'])
  templatesFrom(() => import('./composer/JoinBar'), ['messageBoxJoin', 'messageBoxReadOnly'])
  templatesFrom(() => import('./composer/NotSubscribed'), ['messageBoxNotSubscribed'])
  templatesFrom(() => import('./composer/suggestions/CommandPreviews'), ['messagePopupSlashCommandPreview'])
}
