import type { UserRef } from '../../../foundation/data/records'
import { t } from '../../../foundation/language/texts'
import type { Binding } from '../../../shell/forms/Field'
import { FormSection } from '../../../shell/forms/FormSection'
import { TextField } from '../../../shell/forms/TextField'
import { removeColumn } from '../../../shell/lists/RemoveButton'
import { type Column, Table } from '../../../shell/lists/Table'
import { UserPicker } from '../../../shell/widgets/UserPicker'
import { changedAt } from '../formParts'
import type { Membership } from '../records'

export const withPicked = (members: Membership[], picked: UserRef[]): Membership[] => [
  ...members,
  ...picked.map(({ _id, ...user }) => ({ ...user, agentId: _id, username: user.username!, count: '', order: '' })),
]

/** The part of the department form that chooses its agents. `picked` is the one who is not added yet. */
export const DepartmentAgents = (props: Binding<Membership[]> & { picked: Binding<UserRef[]> }) => {
  const add = () => {
    props.onChange(withPicked(props.value, props.picked.value))
    props.picked.onChange([])
  }

  const placeOf = ({ agentId }: Membership) => props.value.findIndex((member) => member.agentId === agentId)

  const numberColumn = (name: 'count' | 'order', label: string): Column<Membership, never> => ({
    label,
    width: '80px',
    cell: (member) => (
      <TextField
        small
        inputmode="numeric"
        aria-label={`${label} ${member.username}`}
        value={member[name]}
        onChange={(text) => props.onChange(changedAt(props.value, placeOf(member), { [name]: text }))}
      />
    ),
  })

  return (
    <FormSection title={t('Agents')}>
      <div class="console-row">
        <UserPicker
          label={t('Add_agent')}
          placeholder={t('Search_by_username')}
          conditions={{ roles: 'livechat-agent' }}
          exceptions={props.value.map(({ username }) => username)}
          chosen={props.picked.value}
          onChange={props.picked.onChange}
        />
        <button type="button" class="pn-button" onClick={add}>
          {t('Add')}
        </button>
      </div>
      <div>
        <h3 class="pn-input__label">{t('Selected_agents')}</h3>
        <Table
          label={t('Selected_agents')}
          rows={props.value.toSorted((a, b) => a.username.localeCompare(b.username))}
          by="agentId"
          empty={t('There_are_no_agents_added_to_this_department_yet')}
          columns={[
            { label: t('Username'), cell: ({ username }) => username },
            numberColumn('count', t('Count')),
            numberColumn('order', t('Order')),
            removeColumn<Membership>(
              ({ username }) => username,
              (member) => props.onChange(props.value.toSpliced(placeOf(member), 1)),
            ),
          ]}
        />
      </div>
    </FormSection>
  )
}
