/*
 * Lists the agents and opens the chosen one in a side panel. The search text feeds the pager, and
 * `agentId` carries the choice from the list to the panel. Agents can be removed from the list or
 * from the panel, and either way ends in `agents.reload`.
 */
import { ReactiveVar } from '../../../platform/reactivity'
import { pager } from '../../../platform/requests'
import { template } from '../../../platform/templates'
import { call } from '../../../shell/call'
import { Page } from '../../../shell/pages/Page'
import { ParlonetTabBar } from '../../../shell/TabBar'
import { FlexTabBar } from '../../../shell/widgets/FlexTabBar'
import { growingList } from '../listParts'
import type { Screen } from '../screen'
import { AgentInfo, removeAgent } from './AgentInfo'
import { type Staff, StaffList } from './StaffList'

export const Agents = template('livechatAgents', {
  setup: (_: Screen) => {
    const filter = new ReactiveVar('')
    const agents = pager(growingList('livechat/users/agent', 'users'), () => filter.get())
    const tabBar = new ParlonetTabBar()
    const agentId = new ReactiveVar('')
    return {
      filter,
      agents,
      tabBar,
      // The panel gets the reload as its callback, so that a removal made there also shows in the
      // list.
      panelData: () => ({ agentId: agentId.get(), onRemoveAgent: agents.reload }),
      show(agent: Staff) {
        // Set before the panel opens, so that it starts with the agent just chosen and not with
        // the previous one.
        agentId.set(agent._id)
        tabBar.setData({ label: 'Agent_Info', icon: 'livechat' })
        tabBar.setTemplate(AgentInfo.templateName)
        tabBar.open()
      },
      remove: (username: string) => removeAgent(username, tabBar, agents.reload),
    }
  },
  view: (page, data) => (
    <Page title={data.title} panel={<FlexTabBar tabBar={page.tabBar} data={page.panelData()} />}>
      <StaffList
        id="agents"
        label={data.title}
        pager={page.agents}
        onSearch={(text) => page.filter.set(text)}
        add={(username) => call('livechat:addAgent', username)}
        remove={page.remove}
        onChoose={page.show}
      />
    </Page>
  ),
})
