/*
 * Connects the parts that messages are drawn with: templates, a hook that runs before a message is
 * saved, custom emoji and the rendering of texts. One call starts all of it, but the texts follow
 * only once the subscriptions are ready.
 */
import { CachedChatSubscription } from '../foundation/data/collections'
import { callbacks } from '../foundation/hooks'
import { until } from '../platform/reactivity'
import { templatesFrom } from '../platform/templates'
import { startCustomEmoji } from './emoji/customEmoji'
import { withMusicLinks } from './previews/musicLinks'
import './Message'
import './text/markdown/MarkdownText'
import { startMessageTexts } from './text/renderChain'

export const registerMessages = () => {
  // The dynamic imports keep these modules out of the static imports above.
  templatesFrom(() => import('./reactions/Reactions'), ['messageReactions'])
  templatesFrom(() => import('./attachments/Attachment'), ['messageAttachment'])
  templatesFrom(() => import('./previews/Preview'), ['oembedBaseWidget'])
  templatesFrom(() => import('./receipts/Receipts'), ['messageReceipt', 'readReceipts'])
  templatesFrom(() => import('./actionLinks/ActionLinkList'), ['messageActionLinks'])
  callbacks.add('beforeSaveMessage', withMusicLinks, callbacks.priority.LOW, 'spotify-save')
  startCustomEmoji()
  // What the texts need would hold up the rooms on a slow line.
  until(() => CachedChatSubscription.ready.get()).then(startMessageTexts)
}
