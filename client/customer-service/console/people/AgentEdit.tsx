/*
 * Loads an agent together with the departments there are, lets the user choose among these, and
 * saves the chosen ids in one call. The name, username and email are shown disabled. `departments`
 * holds the records and `departmentIds` the agent's choice; the chips are worked out from both.
 * Both ways out, saving and cancelling, end in `back`.
 */
import './people.css'
import { Show } from 'solid-js'
import { t } from '../../../foundation/language/texts'
import { hasPermission } from '../../../foundation/users/permissions'
import { realtime } from '../../../platform/realtime'
import { template } from '../../../platform/templates'
import { createForm } from '../../../shell/forms/createForm'
import { Form } from '../../../shell/forms/Form'
import { FormButtons } from '../../../shell/forms/FormButtons'
import { TextField } from '../../../shell/forms/TextField'
import { Avatar } from '../../../shell/look/Avatar'
import { toast } from '../../../shell/overlays/toasts'
import { ChipsField, withEntry } from '../../ChipsField'
import { departmentOptions } from '../../departments'
import { fetchAgent } from './fetchAgent'

/** Changes an agent's departments. `back` gets the agent's id if something was saved. */
export const AgentEdit = template('agentEdit', {
  setup: (data: { agentId: string; back: (agentId?: string) => void }) => {
    const form = createForm({
      // The agent's id is part of the key, so forms of different agents have different keys.
      keptAs: () => ['Livechat_agents', data.agentId],
      // `departmentId` is the entry of the chips field, and it starts with nothing picked.
      load: async () => ({ ...(await fetchAgent(data.agentId)), departmentId: '' }),
      async save({ agent, departmentIds, departmentId }) {
        // The empty object stands in the place of the custom fields, which this form doesn't edit.
        // The entry is passed along with the ids, so a department that was picked but not yet
        // added isn't left out of the save.
        await realtime.call('livechat:saveAgentInfo', agent._id, {}, withEntry(departmentIds, departmentId))
        toast.success(t('Saved'))
      },
      onSaved: () => data.back(data.agentId),
    })
    const mayAssign = () => hasPermission('add-livechat-department-agents')
    const options = () => departmentOptions(form.values().departments)
    return {
      form,
      // Calls `back` without an id, which tells the panel that it has nothing to load again.
      cancel() {
        form.reset()
        data.back()
      },
      agent: () => form.values().agent,
      options,
      // False also when no department is left to choose from. The field is then read-only if it
      // has chips and hidden if it has none.
      mayAdd: () => mayAssign() && options().length > 0,
      // Chips follow the order of `departments`. An id without a record there gets no chip but
      // stays in the form's value: with ids a and x and the records a and b, only a is shown.
      chips() {
        const { departments, departmentIds } = form.values()
        return departments
          .filter(({ _id }) => departmentIds.includes(_id))
          .map(({ _id, name }) => ({ value: _id, label: name, removable: mayAssign() }))
      },
    }
  },
  view: ({ form, cancel, agent, options, mayAdd, chips }) => (
    <Form form={form}>
      <div class="pn-input console-picture">
        <p class="pn-input__label">{t('Profile_picture')}</p>
        <Avatar username={agent().username} />
      </div>
      <TextField label={t('Name')} value={agent().name} disabled />
      <TextField label={t('Username')} icon="at" value={agent().username} disabled />
      <Show when={agent().emails?.[0]}>
        {(email) => <TextField label={t('Email')} icon="mail" value={email().address} disabled />}
      </Show>
      <Show when={mayAdd() || chips().length > 0}>
        <ChipsField
          label={t('Departments')}
          placeholder={t('Select_department')}
          options={options()}
          readOnly={!mayAdd()}
          chips={chips()}
          entry={form.field('departmentId')}
          {...form.field('departmentIds')}
        />
      </Show>
      <FormButtons form={form} onCancel={cancel} />
    </Form>
  ),
})
