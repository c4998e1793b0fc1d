/*
 * Lets one pick roles for a user: a select adds a role, and a tag for each chosen role removes it.
 * The chosen list belongs to the caller, and each change hands it a new array.
 */
import { For, Show } from 'solid-js'
import { Roles } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'
import type { Binding } from '../../shell/forms/Field'
import { Select } from '../../shell/forms/Select'
import { Tag } from '../../shell/widgets/Tag'

export const RoleChooser = (props: Binding<string[]>) => {
  // Chosen roles are left out, so none can be added twice. A role without a description is offered
  // under its id.
  const offered = () =>
    Roles.find({ scope: 'Users', _id: { $nin: props.value } }, { sort: { description: 1, _id: 1 } })
      .fetch()
      .map(({ _id, description }) => ({ value: _id, label: description || _id }))
  // Once no role is left to offer, the select is disabled, while the tags still work.
  return (
    <div>
      <Select<string>
        label={t('Roles')}
        placeholder={t('Select_role')}
        options={offered()}
        disabled={offered().length === 0}
        error={props.error}
        onChange={(role) => props.onChange([...props.value, role])}
        // The select holds no value of its own: it goes back to its placeholder.
        onInput={({ currentTarget }) => setTimeout(() => Object.assign(currentTarget, { value: '' }))}
      />
      <Show when={props.value.length > 0}>
        <div class="pn-tags">
          <For each={props.value}>
            {(role) => <Tag text={role} onRemove={() => props.onChange(props.value.filter((one) => one !== role))} />}
          </For>
        </div>
      </Show>
    </div>
  )
}
