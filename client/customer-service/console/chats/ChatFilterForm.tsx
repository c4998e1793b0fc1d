import { Index, type JSX } from 'solid-js'
import { t } from '../../../foundation/language/texts'
import { loaded } from '../../../platform/loaded'
import { createForm } from '../../../shell/forms/createForm'
import { Form } from '../../../shell/forms/Form'
import { Select } from '../../../shell/forms/Select'
import { TextField } from '../../../shell/forms/TextField'
import { RemoveButton } from '../../../shell/lists/RemoveButton'
import { Icon } from '../../../shell/look/Icon'
import { popover } from '../../../shell/overlays/popover'
import { UserPicker } from '../../../shell/widgets/UserPicker'
import { fetchCustomFields } from '../../definitions'
import type { LivechatDepartment } from '../../records'
import { changedAt } from '../formParts'
import { TagSelector } from './TagSelector'
import './chatFilter.css'
import { type ChatFilter, noFilter } from './roomsQuery'

interface Props {
  departments: LivechatDepartment[]
  onSubmit: (filter: ChatFilter) => void
  /** Stands beside the "Filter" button. */
  children?: JSX.Element
}

export const ChatFilterForm = (props: Props) => {
  const form = createForm({ load: () => noFilter, save: (filter) => props.onSubmit(filter) })
  const known = loaded(fetchCustomFields)
  const tags = () => form.values().tags
  const fields = () => form.values().customFields

  const offerFilters = ({ currentTarget }: { currentTarget: HTMLElement }) => {
    const unused = (known.value() ?? [])
      .filter(({ visibility, scope }) => visibility === 'visible' && scope === 'room')
      .filter(({ _id }) => !fields().some((field) => field._id === _id))
    const items = [
      { name: t('Tags'), action: () => form.set('tags', [...tags(), '']) },
      ...unused.map(({ _id, label }) => ({
        name: label,
        action: () => form.set('customFields', [...fields(), { _id, label, value: '' }]),
      })),
    ]
    popover.open({ currentTarget, offsetVertical: currentTarget.clientHeight, columns: [{ groups: [{ items }] }] })
  }

  return (
    <Form form={form} class="chat-filter">
      <TextField label={t('Guest')} placeholder={t('Name')} {...form.field('name')} />
      <UserPicker
        isFilter
        name="agent"
        label={t('Served_By')}
        placeholder={t('Served_By')}
        chosen={form.values().agents}
        onChange={(agents) => form.set('agents', agents)}
        onEmptied={() => form.set('agents', [])}
      />
      <Select
        label={t('Status')}
        options={[
          { value: '', label: t('All') },
          { value: 'opened', label: t('Opened') },
          { value: 'closed', label: t('Closed') },
        ]}
        {...form.field('status')}
      />
      <Select
        label={t('Department')}
        options={[
          { value: '', label: t('Select_a_department') },
          ...props.departments.map(({ _id, name }) => ({ value: _id, label: name })),
        ]}
        {...form.field('department')}
      />
      <TextField label={t('From')} type="date" {...form.field('from')} />
      <TextField label={t('To')} type="date" {...form.field('to')} />
      <Index each={fields()}>
        {(field, index) => (
          <div class="chat-filter__added">
            <TextField
              label={field().label}
              placeholder={field().label}
              autocomplete="off"
              value={field().value}
              onChange={(value) => form.set('customFields', changedAt(fields(), index, { value }))}
            />
            <RemoveButton name={field().label} onClick={() => form.set('customFields', fields().toSpliced(index, 1))} />
          </div>
        )}
      </Index>
      <Index each={tags()}>
        {(tag, index) => (
          <div class="chat-filter__added">
            <TagSelector value={tag()} onChange={(value) => form.set('tags', tags().with(index, value))} />
            <RemoveButton name={t('Tags')} onClick={() => form.set('tags', tags().toSpliced(index, 1))} />
          </div>
        )}
      </Index>
      <div class="chat-filter__buttons">
        <button
          type="button"
          class="pn-button"
          aria-haspopup="menu"
          aria-label={t('Add_filter')}
          title={t('Add_filter')}
          onClick={offerFilters}
        >
          <Icon name="plus" />
        </button>
        <button type="submit" class="pn-button pn-button--primary">
          {t('Filter')}
        </button>
        {props.children}
      </div>
    </Form>
  )
}
