/*
 * Creates or edits a department, depending on whether the route gives an id. Two permissions shape
 * it: one for the department's own fields, the other for its agents. They decide what is shown,
 * what is validated and which server method saves. The agents are turned into a record by id on
 * loading, edited by `DepartmentAgents`, and turned back into a list on saving.
 */
import { Show } from 'solid-js'
import type { UserRef } from '../../../foundation/data/records'
import { t } from '../../../foundation/language/texts'
import { isEmail } from '../../../foundation/network/isEmail'
import { APIClient } from '../../../foundation/network/rest'
import { hasPermission } from '../../../foundation/users/permissions'
import { realtime } from '../../../platform/realtime'
import { template } from '../../../platform/templates'
import { createForm } from '../../../shell/forms/createForm'
import { YesOrNo } from '../../../shell/forms/RadioGroup'
import { TextArea } from '../../../shell/forms/TextArea'
import { TextField } from '../../../shell/forms/TextField'
import type { LivechatDepartment, LivechatDepartmentAgent } from '../../records'
import { FormPage, returnTo } from '../formParts'
import type { Screen } from '../screen'
import { trimmed } from '../settingValues'
import { DepartmentAgents, listed, type Members, withPicked } from './DepartmentAgents'

const mayManage = () => hasPermission('manage-livechat-departments')
const mayAssign = () => hasPermission('add-livechat-department-agents')

/**
 * Gives a message, or a falsy value if all is well. A filled email is checked even when it isn't
 * required: 'abc' is invalid either way, while an empty one is a mistake only if `isRequired`.
 */
const mistakeInEmail = (email: string, isRequired: boolean) =>
  email ? !isEmail(email) && t('Invalid_email') : isRequired && t('Please_fill_an_email')

interface Stored {
  /**
   * Partial, because a new department starts with nothing but `enabled`.
   */
  department: Partial<LivechatDepartment>
  agents?: LivechatDepartmentAgent[] | null
}

/**
 * Without an id nothing is fetched. The id is encoded so that a slash or question mark in it can't
 * change the path.
 */
const loadDepartment = async (id?: string) => {
  const { department, agents } = (
    id ? await APIClient.v1.get(`livechat/department/${encodeURIComponent(id)}`) : { department: { enabled: true } }
  ) as Stored
  // Fills the gaps, as the fields need defined values. Only `enabled` may stay undefined, and
  // validation then asks for a choice. Counts and orders become text: 3 turns into '3' and 0 into
  // '0', while null or undefined gives an empty text.
  return {
    _id: id,
    enabled: department.enabled,
    name: department.name ?? '',
    description: department.description ?? '',
    showOnRegistration: department.showOnRegistration ?? true,
    showOnOfflineForm: department.showOnOfflineForm ?? true,
    requestTagBeforeClosingChat: department.requestTagBeforeClosingChat ?? false,
    email: department.email ?? '',
    picked: [] as UserRef[],
    agents: Object.fromEntries(
      (agents ?? []).map(({ count, order, ...agent }) => [
        agent.agentId,
        { ...agent, count: String(count ?? ''), order: String(order ?? '') },
      ]),
    ) as Members,
  }
}

export const DepartmentForm = template('livechatDepartmentForm', {
  setup: (data: Screen) => ({
    form: createForm({
      keptAs: () => ['Departments', data._id],
      load: () => loadDepartment(data._id),
      // Checks nothing for those who can't manage departments. They don't see these fields and
      // couldn't correct a mistake in them.
      validate: ({ enabled, name, email, showOnOfflineForm }) => ({
        enabled: mayManage() && enabled === undefined && t('Please_select_enabled_yes_or_no'),
        name: mayManage() && !name.trim() && t('Please_fill_a_name'),
        email: mayManage() && mistakeInEmail(email.trim(), showOnOfflineForm),
      }),
      save({ _id, agents, picked, enabled = false, ...fields }) {
        // Includes agents who are still in the picker, so that saving without pressing Add first
        // doesn't lose them. `listed` drops the removed ones, and the server gets the members who
        // remain.
        const members = listed(withPicked(agents, picked))
        // Whoever may manage departments saves fields and members in this one call. `_id` is
        // undefined for a new department.
        if (mayManage()) return realtime.call('livechat:saveDepartment', _id, trimmed({ enabled, ...fields }), members)
        if (!mayAssign()) throw new Error('error-not-authorized')
        // Reached with the right to assign agents alone. Only the members are sent, as the other
        // fields weren't open to change.
        return realtime.call('livechat:saveDepartmentAgents', _id, members)
      },
      onSaved: returnTo('livechat-departments'),
    }),
  }),
  // Without the right to manage, the name is a plain heading in place of the fields.
  view: ({ form }, data) => (
    <FormPage title={data.title} form={form} back="livechat-departments">
      <Show when={mayManage()} fallback={<h2>{form.values().name}</h2>}>
        <YesOrNo label={t('Enabled')} {...form.field('enabled')} />
        <TextField label={t('Name')} placeholder={t('Name')} {...form.field('name')} />
        <TextArea label={t('Description')} rows={3} {...form.field('description')} />
        <YesOrNo label={t('Show_on_registration_page')} {...form.field('showOnRegistration')} />
        <TextField label={t('Email')} placeholder={t('Email')} type="email" {...form.field('email')} />
        <YesOrNo label={t('Show_on_offline_page')} {...form.field('showOnOfflineForm')} />
        <YesOrNo label={t('Request_tag_before_closing_chat')} {...form.field('requestTagBeforeClosingChat')} />
      </Show>
      <Show when={mayAssign()}>
        <DepartmentAgents picked={form.field('picked')} {...form.field('agents')} />
      </Show>
    </FormPage>
  ),
})
