/*
 * Puts the Zendesk button into the tab bar and has its panel imported on demand.
 */
import { accounts } from '../../platform/accounts'
import { session } from '../../platform/reactivity'
import { templatesFrom } from '../../platform/templates'
import { TabBar } from '../../shell/TabBar'
import { isUserHelpdeskAgentInRoom } from '../organizations'

export const registerHelpdesk = () => {
  templatesFrom(() => import('./HelpdeskPanel'), ['vyloZendeskFlexTab'])
  TabBar.addButton({
    id: 'zendesk',
    groups: ['helpdesk'],
    i18nTitle: 'Zendesk Support',
    icon: 'cvp-zendesk',
    template: 'vyloZendeskFlexTab',
    order: -1,
    // Reads the open room at each evaluation, so the button can come and go with the room.
    condition: () => isUserHelpdeskAgentInRoom({ userId: accounts.userId(), roomId: session.get('openedRoom') ?? '' }),
  })
}
