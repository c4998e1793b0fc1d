import { Key } from '@solid-primitives/keyed'
import type { UserRef } from '../../../foundation/data/records'
import { t } from '../../../foundation/language/texts'
import { ReactiveVar } from '../../../platform/reactivity'
import type { Binding } from '../../../shell/forms/Field'
import { FormSection } from '../../../shell/forms/FormSection'
import { TextField } from '../../../shell/forms/TextField'
import { Table } from '../../../shell/lists/Table'
import { UserPicker } from '../../../shell/widgets/UserPicker'
import { changedAt } from '../formParts'
import { RemoveButton } from '../listParts'
import type { Membership } from '../records'
import './people.css'

/** The part of the department form that chooses its agents. */
export const DepartmentAgents = (props: Binding<Membership[]>) => {
  const picked = new ReactiveVar<UserRef[]>([])

  const add = () => {
    const added = picked
      .get()
      .map(({ _id, ...user }) => ({ ...user, agentId: _id, username: user.username!, count: '', order: '' }))
    props.onChange([...props.value, ...added])
    picked.set([])
  }

  const NumberCell = (cell: { member: Membership; name: 'count' | 'order'; label: string }) => (
    <td>
      <TextField
        small
        inputmode="numeric"
        aria-label={`${cell.label} ${cell.member.username}`}
        value={cell.member[cell.name]}
        onChange={(text) =>
          props.onChange(changedAt(props.value, props.value.indexOf(cell.member), { [cell.name]: text }))
        }
      />
    </td>
  )

  return (
    <FormSection title={t('Agents')}>
      <div class="console-row">
        <UserPicker
          label={t('Add_agent')}
          placeholder={t('Search_by_username')}
          conditions={{ roles: 'livechat-agent' }}
          exceptions={props.value.map(({ username }) => username)}
          chosen={picked.get()}
          onChange={(users) => picked.set(users)}
        />
        <button type="button" class="pn-button" onClick={add}>
          {t('Add')}
        </button>
      </div>
      <div class="console-members">
        <h3 class="pn-input__label">{t('Selected_agents')}</h3>
        <Table fixed>
          <thead>
            <tr>
              <th>{t('Username')}</th>
              <th>{t('Count')}</th>
              <th>{t('Order')}</th>
              <th />
            </tr>
          </thead>
          <tbody>
            <Key
              each={props.value.toSorted((a, b) => a.username.localeCompare(b.username))}
              by="agentId"
              fallback={
                <tr>
                  <td colspan="4">{t('There_are_no_agents_added_to_this_department_yet')}</td>
                </tr>
              }
            >
              {(member) => (
                <tr>
                  <td>{member().username}</td>
                  <NumberCell member={member()} name="count" label={t('Count')} />
                  <NumberCell member={member()} name="order" label={t('Order')} />
                  <td>
                    <RemoveButton
                      name={member().username}
                      onClick={() => props.onChange(props.value.filter((other) => other !== member()))}
                    />
                  </td>
                </tr>
              )}
            </Key>
          </tbody>
        </Table>
      </div>
    </FormSection>
  )
}
