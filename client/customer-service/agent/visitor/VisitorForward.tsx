/*
 * Passes a chat on by calling livechat:transfer with either a user or a department as the target.
 * The form begins empty, refuses to be sent without a target, and reports by toast whether
 * somebody could take the chat. After a successful transfer the agent is led away from the room,
 * unless he has already gone elsewhere.
 */
import { Show } from 'solid-js'
import type { UserRef } from '../../../foundation/data/records'
import { t } from '../../../foundation/language/texts'
import { loaded } from '../../../platform/loaded'
import { realtime } from '../../../platform/realtime'
import { router } from '../../../platform/router'
import { template } from '../../../platform/templates'
import { createForm } from '../../../shell/forms/createForm'
import { Form } from '../../../shell/forms/Form'
import { FormButtons } from '../../../shell/forms/FormButtons'
import { Select } from '../../../shell/forms/Select'
import { toast } from '../../../shell/overlays/toasts'
import { Fact, Facts } from '../../../shell/widgets/Facts'
import { UserPicker } from '../../../shell/widgets/UserPicker'
import { departmentOptions, fetchDepartments } from '../../departments'
import type { Visitor } from '../../records'
import { roomState } from '../roomType'
import type { FormDetails } from './details'

/** Hands a chat to another agent, or to a department's queue. */
export const VisitorForward = template('visitorForward', {
  setup: (data: FormDetails & { visitor?: Visitor }) => {
    const departments = loaded(() => fetchDepartments())
    const form = createForm({
      load: () => ({ agents: [] as UserRef[], departmentId: '' }),
      // One message covers both inputs and is shown at the user picker. With a department or an
      // agent chosen the expression is false, which means no error.
      validate: ({ agents, departmentId }) => ({
        agents: agents.length === 0 && !departmentId && t('Choose_an_agent_or_a_department'),
      }),
      async save({ agents: [agent], departmentId }) {
        // Taken before the call, so that the answer can be compared with where the agent was when
        // he sent the form.
        const stays = router.stays()
        // A chosen agent wins: with both an agent and a department filled in, the department is
        // not sent.
        const target = agent ? { userId: agent._id } : { departmentId }
        const isTransferred = await realtime.call('livechat:transfer', { roomId: data.roomId, ...target })
        // A falsy answer is no exception: nobody could take the chat, so the agent stays where he
        // is and can choose again.
        if (!isTransferred) toast.warning(t('No_available_agents_to_transfer'))
        else {
          toast.success(t('Transferred'))
          // The transfer may take a while. An agent who has opened another room meanwhile must not
          // be pulled out of it.
          if (stays()) router.go('/')
        }
        return Boolean(isTransferred)
      },
      onSaved: () => data.save(),
    })
    return {
      form,
      options: () => departmentOptions(departments.value()),
      agentConditions() {
        const servedBy = roomState(data.roomId)?.servedBy
        // Leaves the current agent out of the choice. Without a known one this is undefined, and
        // spreading it below adds no condition.
        const others = servedBy && { _id: { $ne: servedBy._id } }
        return { status: { $ne: 'offline' }, statusLivechat: 'available', ...others }
      },
    }
  },
  view: ({ form, options, agentConditions }, data) => (
    <Form form={form}>
      <h3>{t('Forward_chat')}</h3>
      <Facts>
        <Fact label={t('Name')} when={data.visitor?.username} />
      </Facts>
      <Show when={options().length > 0}>
        <Select
          label={t('Forward_to_department')}
          options={[{ value: '', label: t('Select_a_department') }, ...options()]}
          {...form.field('departmentId')}
        />
        <p class="visitor-forward__or">{t('or')}</p>
      </Show>
      <UserPicker
        name="agent"
        label={t('Forward_to_user')}
        placeholder={t('Select_a_user')}
        conditions={agentConditions()}
        error={form.field('agents').error}
        chosen={form.values().agents}
        onChange={(agents) => form.set('agents', agents)}
      />
      <FormButtons form={form} text={t('Forward')} onCancel={data.cancel} />
    </Form>
  ),
})
