/*
 * Sets up the message lists: the menu actions, the stubs, the panel templates and a tab button for
 * each panel. The panels' code is behind a dynamic import, so it is not part of this module's own
 * load. The names given to `templatesFrom` must match both the `template` of each button and the
 * exports' registered names.
 */
import { settings } from '../foundation/settings'
import { templatesFrom } from '../platform/templates'
import { TabBar, type TabGroup } from '../shell/TabBar'
import { registerActions } from './actions'
import { registerStubs } from './stubs'

export const registerMessageListsAfterRoom = () => {
  registerActions()
  registerStubs()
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
    // Read when asked, so a changed setting counts. A setting without a value yet hides the
    // button.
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
}
