import { registerMessageActions } from './actions/defaultActions'
import { startMessageActions } from './actions/MessageActions'
import './attachments/Attachment'
import { registerEmojiPicker } from './emoji/EmojiPicker'
import './Message'
import './text/markdown/MarkdownText'
import { startMessageTexts } from './text/renderChain'

export const registerMessages = () => {
  registerMessageActions()
  registerEmojiPicker()
  startMessageTexts()
  startMessageActions()
}
