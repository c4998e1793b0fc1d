import { startSlashCommands } from '../foundation/chat/slashCommands'
import { templatesFrom } from '../platform/templates'
import { registerClientCommands } from './composer/clientCommands'
import './composer/FormattingBar'
import './composer/JoinBar'
import './composer/suggestions/SuggestionPopup'
import './header/RoomsActionTab'

export const registerRoomsAfterRoom = () => {
  registerClientCommands()
  startSlashCommands()
  templatesFrom(() => import('./composer/NotSubscribed'), ['messageBoxNotSubscribed'])
  templatesFrom(() => import('./composer/suggestions/CommandPreviews'), ['messagePopupSlashCommandPreview'])
}
