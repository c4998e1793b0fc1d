/*
 * Shows one agent in the side panel and switches between details and the edit form. `agentId`
 * drives it all: a new id loads new details and closes the form. The form reports through `back`,
 * which loads the details again if something was saved. Removal goes through `removeAgent`, which
 * the list of agents uses as well, so both ask and close the panel in the same way.
 */
import { For, Match, Show, Switch } from 'solid-js'
import { Users } from '../../../foundation/data/collections'
import { t } from '../../../foundation/language/texts'
import { hasPermission } from '../../../foundation/users/permissions'
import { loaded } from '../../../platform/loaded'
import { autorun, computed, ReactiveVar } from '../../../platform/reactivity'
import { template } from '../../../platform/templates'
import { call } from '../../../shell/call'
import { Avatar } from '../../../shell/look/Avatar'
import type { ParlonetTabBar } from '../../../shell/TabBar'
import { EmailAddress, Fact, Facts, Portrait } from '../../../shell/widgets/Facts'
import { LoadFailed } from '../../../shell/widgets/LoadFailed'
import { Loading } from '../../../shell/widgets/Loading'
import { Panel, PanelBody, PanelFooter } from '../../../shell/widgets/Panel'
import { PresenceDot } from '../../../shell/widgets/PresenceDot'
import { DeleteButton, EditButton } from '../../../shell/widgets/RecordButtons'
import { Tag } from '../../../shell/widgets/Tag'
import { confirmRemoval } from '../../confirmRemoval'
import { AgentEdit } from './AgentEdit'
import { fetchAgent } from './fetchAgent'

/** Asks first. The panel closes, whichever agent it shows. */
export const removeAgent = (username: string, tabBar: ParlonetTabBar, onRemoved?: () => unknown) =>
  confirmRemoval(
    username,
    async () => {
      // Comes first, so that a failed call leaves the panel open and the list as it was. A
      // rejection skips the two lines below.
      await call('livechat:removeAgent', username)
      tabBar.close()
      // Awaited, so the removal counts as done only after the caller's refresh.
      await onRemoved?.()
    },
    t('Agent_removed'),
  )

/** One agent, beside the console's list of them. */
export const AgentInfo = template('agentInfo', {
  setup: (data: { agentId: string; tabBar: ParlonetTabBar; onRemoveAgent?: () => void }) => {
    const agentId = computed(() => data.agentId)
    // An empty id, which the page has until a row is chosen, fetches nothing.
    const details = loaded(() => (agentId() ? fetchAgent(agentId()) : undefined))
    const editing = new ReactiveVar(false)
    // Reading `agentId()` is what makes this run again when another agent is chosen. Without that
    // line the form would stay open and turn to the new agent.
    autorun(() => {
      agentId()
      editing.set(false)
    })
    // Only valid once details have loaded. The view keeps to this by using it inside the last
    // match, which requires a value.
    const agent = () => details.value()!.agent

    return {
      details,
      agent,
      // The status in the local collection comes first, then the one loaded with the details, and
      // 'offline' if neither has any.
      status: () => Users.findOne(agentId(), { fields: { status: 1 } })?.status ?? agent().status ?? 'offline',
      departments() {
        const { departments, departmentIds } = details.value()!
        return departments.filter(({ _id }) => departmentIds.includes(_id))
      },
      // With no enabled department there is no edit button, even for someone who has the
      // permission and an agent who belongs to a disabled one.
      mayEdit: () =>
        hasPermission('add-livechat-department-agents') && details.value()!.departments.some(({ enabled }) => enabled),
      editing,
      // The id is missing after cancelling, and then the details on show are still right. After
      // saving they have to be fetched again to show the new departments.
      back(editedId?: string) {
        editing.set(false)
        if (editedId) details.reload()
      },
      askToRemove: () => removeAgent(agent().username ?? '', data.tabBar, data.onRemoveAgent),
    }
  },
  // The order of the matches matters. Editing comes first, so the state of the details can't take
  // the form off the screen. An error comes before the details, and while they load the fallback
  // shows instead of the previous agent.
  view: ({ details, agent, editing, ...info }, data) => (
    <Switch fallback={<Loading />}>
      <Match when={editing.get()}>
        <AgentEdit agentId={data.agentId} back={info.back} />
      </Match>
      <Match when={details.error()}>
        <LoadFailed error={details.error()} onRetry={details.reload} />
      </Match>
      <Match when={!details.loading() && details.value()}>
        <Panel>
          <PanelBody>
            <Portrait picture={<Avatar username={agent().username} />}>
              <h3 dir="auto">{agent().name || t('Unnamed')}</h3>
              <Show when={agent().username}>
                <p>@{agent().username}</p>
              </Show>
              <p class="pn-portrait__status">
                <PresenceDot userId={agent()._id} status={info.status()} titled />
                <bdi>{agent().statusText?.trim() || t(info.status())}</bdi>
              </p>
            </Portrait>
            <Facts>
              <Fact label={t('Email')} when={agent().emails}>
                <For each={agent().emails}>{(email) => <EmailAddress {...email} />}</For>
              </Fact>
              <Fact label={t('Departments')} when={info.departments().length}>
                <div class="pn-chips">
                  <For each={info.departments()}>{({ name }) => <Tag text={name} />}</For>
                </div>
              </Fact>
            </Facts>
          </PanelBody>
          <PanelFooter>
            <Show when={info.mayEdit()}>
              <EditButton onClick={() => editing.set(true)} />
            </Show>
            <Show when={hasPermission('manage-livechat-agents')}>
              <DeleteButton onClick={info.askToRemove} />
            </Show>
          </PanelFooter>
        </Panel>
      </Match>
    </Switch>
  ),
})
