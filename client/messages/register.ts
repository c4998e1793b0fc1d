import { CachedChatSubscription } from '../foundation/data/collections'
import { callbacks } from '../foundation/hooks'
import { until } from '../platform/reactivity'
import { templatesFrom } from '../platform/templates'
import { registerMessageActions } from './actions/defaultActions'
import { startMessageActions } from './actions/MessageActions'
import { registerMarkUnread } from './actions/markUnread'
import { startCustomEmoji } from './emoji/customEmoji'
import { registerEmojiPicker } from './emoji/EmojiPicker'
import { startMessageClicks } from './messageClicks'
import { withMusicLinks } from './previews/musicLinks'
import { registerReactions } from './reactions/setReaction'
import { registerReceiptAction } from './receipts/receiptAction'
import './Message'
import './text/markdown/MarkdownText'
import { startRowKeys } from './rowKeys'
import { startMessageTexts } from './text/renderChain'

export const registerMessages = () => {
  registerMessageActions()
  registerReactions()
  registerMarkUnread()
  registerReceiptAction()
  registerEmojiPicker()
  templatesFrom(() => import('./reactions/Reactions'), ['messageReactions'])
  templatesFrom(() => import('./attachments/Attachment'), ['messageAttachment'])
  templatesFrom(() => import('./previews/Preview'), ['oembedBaseWidget'])
  templatesFrom(() => import('./receipts/Receipts'), ['messageReceipt', 'readReceipts'])
  templatesFrom(() => import('./actionLinks/ActionLinkList'), ['messageActionLinks'])
  callbacks.add('beforeSaveMessage', withMusicLinks, callbacks.priority.LOW, 'spotify-save')
  startCustomEmoji()
  // What the texts need would hold up the rooms on a slow line.
  until(() => CachedChatSubscription.ready.get()).then(startMessageTexts)
  startMessageActions()
  startMessageClicks()
  startRowKeys()
}
