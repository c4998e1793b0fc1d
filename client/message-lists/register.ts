import { MessageTypes } from '../foundation/chat/messageTypes'
import type { MessageRecord } from '../foundation/data/records'
import { t } from '../foundation/language/texts'
import { settings } from '../foundation/settings'
import { escapeHTML } from '../platform/markup'
import { router } from '../platform/router'
import { templatesFrom } from '../platform/templates'
import { drawMain } from '../shell/document/page'
import { TabBar, type TabGroup } from '../shell/TabBar'
import { registerActions } from './actions'
import { registerStubs } from './stubs'

const snippetNotice = ({ snippetId, snippetName }: MessageRecord) => {
  const name = String(snippetName ?? '')
  const path = router.path('snippetView', { snippetId, snippetName: name })
  return t('Snippeted_a_message', { snippetLink: `<a href="${escapeHTML(path)}">${escapeHTML(name)}</a>` })
}

export const registerMessageLists = () => {
  registerActions()
  registerStubs()
  MessageTypes.registerType({ id: 'message_pinned', system: true, message: 'Pinned_a_message' })
  MessageTypes.registerType({ id: 'message_snippeted', system: true, render: snippetNotice })

  templatesFrom(
    () => import('./MessageLists'),
    ['mentionsFlexTab', 'starredMessages', 'pinnedMessages', 'snippetedMessages'],
  )
  const groups: TabGroup[] = ['channel', 'group', 'direct']
  TabBar.addButton({
    id: 'mentions',
    groups: ['channel', 'group'],
    i18nTitle: 'Mentions',
    icon: 'at',
    template: 'mentionsFlexTab',
    order: 3,
  })
  TabBar.addButton({
    id: 'starred-messages',
    groups,
    i18nTitle: 'Starred_Messages',
    icon: 'star',
    template: 'starredMessages',
    order: 3,
  })
  TabBar.addButton({
    id: 'pinned-messages',
    groups,
    i18nTitle: 'Pinned_Messages',
    icon: 'pin',
    template: 'pinnedMessages',
    order: 10,
    condition: () => settings.get('Message_AllowPinning') === true,
  })
  TabBar.addButton({
    id: 'snippeted-messages',
    groups,
    i18nTitle: 'snippet-message',
    icon: 'code',
    template: 'snippetedMessages',
    order: 20,
    condition: () => settings.get('Message_AllowSnippeting') === true,
  })

  router.route('/snippet/:snippetId/:snippetName', {
    name: 'snippetView',
    load: () => import('./SnippetPage'),
    action: ({ snippetId }) => drawMain('snippetPage', { snippetId }),
    enter: TabBar.hide,
    exit: TabBar.show,
  })
}
