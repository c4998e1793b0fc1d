/*
 * Edits who belongs to a department and each member's count and order. It keeps no state of its
 * own: the members and the pending pick are bindings of the surrounding form, and each change
 * hands that form a new object. A removed agent keeps a key with the value undefined, so anything
 * that shows or saves members has to go through `listed` first.
 */
import type { UserRef } from '../../../foundation/data/records'
import { t } from '../../../foundation/language/texts'
import type { Binding } from '../../../shell/forms/Field'
import { FormSection } from '../../../shell/forms/FormSection'
import { TextField } from '../../../shell/forms/TextField'
import { removeColumn } from '../../../shell/lists/RemoveButton'
import { type Column, Table } from '../../../shell/lists/Table'
import { UserPicker } from '../../../shell/widgets/UserPicker'
import type { Membership } from '../records'

/** By agent, so that each counts by itself if others have changed some too. Undefined stands for one who is removed. */
export type Members = Record<string, Membership | undefined>

export const listed = (members: Members) => Object.values(members).filter((member) => member !== undefined)

/**
 * Also used when the form is saved, for picks that were never added by the button.
 */
export const withPicked = (members: Members, picked: UserRef[]): Members => {
  const added = picked.map(({ _id, username }) => {
    // An agent who is already a member keeps the entry: if a has count '2' and both a and b are
    // picked, a stays at '2' and b starts with empty texts. One who was removed before starts
    // afresh, as undefined falls through to the new entry.
    const member = members[_id] ?? { agentId: _id, username: username!, count: '', order: '' }
    return [_id, member]
  })
  // Builds a new object and leaves `members` as it was.
  return { ...members, ...Object.fromEntries(added) }
}

/** The part of the department form that chooses its agents. `picked` is the one who is not added yet. */
export const DepartmentAgents = (props: Binding<Members> & { picked: Binding<UserRef[]> }) => {
  // Clears the pick after adding it, or it would still stand in the picker as not added.
  const add = () => {
    props.onChange(withPicked(props.value, props.picked.value))
    props.picked.onChange([])
  }

  // Without `member` the agent is marked as removed. The key stays, so the removal can be told
  // from an agent who was never there.
  const replace = ({ agentId }: Membership, member?: Membership) =>
    props.onChange({ ...props.value, [agentId]: member })

  // Count and order are kept as the text that was typed. Nothing here turns them into numbers or
  // checks them.
  const numberColumn = (name: 'count' | 'order', label: string): Column<Membership, never> => ({
    label,
    width: '80px',
    cell: (member) => (
      <TextField
        small
        inputmode="numeric"
        aria-label={`${label} ${member.username}`}
        value={member[name]}
        onChange={(text) => replace(member, { ...member, [name]: text })}
      />
    ),
  })

  // The picker leaves out the usernames that are listed, so nobody is offered twice, while a
  // removed agent can be picked again. The table is sorted by username, whatever the order of
  // adding.
  return (
    <FormSection title={t('Agents')}>
      <div class="console-row">
        <UserPicker
          label={t('Add_agent')}
          placeholder={t('Search_by_username')}
          conditions={{ roles: 'livechat-agent' }}
          exceptions={listed(props.value).map(({ username }) => username)}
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
          rows={listed(props.value).toSorted((a, b) => a.username.localeCompare(b.username))}
          by="agentId"
          empty={t('There_are_no_agents_added_to_this_department_yet')}
          columns={[
            { label: t('Username'), cell: ({ username }) => username },
            numberColumn('count', t('Count')),
            numberColumn('order', t('Order')),
            removeColumn<Membership>(
              ({ username }) => username,
              (member) => replace(member),
            ),
          ]}
        />
      </div>
    </FormSection>
  )
}
