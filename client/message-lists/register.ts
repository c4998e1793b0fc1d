/*
 * Registers the system messages that announce a pin or a snippet, and the route to the page of a
 * snippet. The notice links to that page through the route's name. It looks the path up only when
 * it is drawn, so the types can be registered before the route.
 */
import { MessageTypes } from '../foundation/chat/messageTypes'
import type { MessageRecord } from '../foundation/data/records'
import { t } from '../foundation/language/texts'
import { escapeHTML } from '../platform/markup'
import { router } from '../platform/router'
import { drawMain } from '../shell/document/page'
import { TabBar } from '../shell/TabBar'

const snippetNotice = ({ snippetId, snippetName }: MessageRecord) => {
  const name = String(snippetName ?? '')
  const path = router.path('snippetView', { snippetId, snippetName: name })
  // Both values go into an HTML string, so both are escaped: '<i>' becomes '&lt;i&gt;'.
  return t('Snippeted_a_message', { snippetLink: `<a href="${escapeHTML(path)}">${escapeHTML(name)}</a>` })
}

export const registerMessageLists = () => {
  MessageTypes.registerType({ id: 'message_pinned', system: true, message: 'Pinned_a_message' })
  MessageTypes.registerType({ id: 'message_snippeted', system: true, render: snippetNotice })
  router.route('/snippet/:snippetId/:snippetName', {
    name: 'snippetView',
    load: () => import('./SnippetPage'),
    // Only the id is passed on. The page takes the name from the message it loads, not from the
    // address.
    action: ({ snippetId }) => drawMain('snippetPage', { snippetId }),
    enter: TabBar.hide,
    exit: TabBar.show,
  })
}
