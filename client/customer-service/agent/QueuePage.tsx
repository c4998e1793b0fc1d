/*
 * Shows a paged table of chat counts by agent and department to those whom `maySeeQueue` lets in.
 * `QueueTable` owns the filter that applies, while `FilterForm` keeps unfinished choices to itself
 * and hands over a complete new filter on submit. The pager takes its query from that filter, so
 * typing or selecting alone changes nothing in the table.
 */
import { Show } from 'solid-js'
import type { UserRecord, UserRef } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { loaded } from '../../platform/loaded'
import { ReactiveVar } from '../../platform/reactivity'
import { pager } from '../../platform/requests'
import { template } from '../../platform/templates'
import { Select } from '../../shell/forms/Select'
import { PagedTable } from '../../shell/lists/PagedTable'
import { Avatar } from '../../shell/look/Avatar'
import { Page } from '../../shell/pages/Page'
import { UserPicker } from '../../shell/widgets/UserPicker'
import { departmentOptions, fetchDepartments } from '../departments'
import { fetchPage } from '../fetchPage'
import { maySeeQueue } from './availability'
import './queuePage.css'

/**
 * The cells allow for gaps: without a department the cell stays empty, and without a status the
 * agent reads as offline.
 */
export interface QueueEntry {
  user: Pick<UserRecord, 'username' | 'status'>
  department?: { name: string }
  chats: number
}

/**
 * An id that is undefined means no restriction by it.
 */
interface QueueFilter {
  includeOfflineAgents: boolean
  agentId?: string
  departmentId?: string
}

/**
 * The two selects get a constant `value` and no `onChange`, so their choice lives in the form's
 * own fields and is read at submit. Only the picker's choice needs a variable here.
 */
const FilterForm = (props: { onSubmit: (filter: QueueFilter) => void }) => {
  // A list because the picker deals in lists. Only its first entry is used.
  const agents = new ReactiveVar<UserRef[]>([])
  // The options are worked out from `value()` in the view, so the list can fill in after the form
  // is already shown.
  const departments = loaded(() => fetchDepartments({ sort: { name: 1 } }))
  const submit = (event: SubmitEvent & { currentTarget: HTMLFormElement }) => {
    // Otherwise the browser would send the form itself and load a new page.
    event.preventDefault()
    // Unlike `createForm`, this also has the text typed in the picker, which counts when no agent is chosen.
    const fields = Object.fromEntries(new FormData(event.currentTarget)) as Record<string, string>
    // A chosen agent beats typed text. With 'a1' chosen, `agentId` is 'a1' whatever the field
    // holds; with none chosen and 'ann' typed it is 'ann'; with neither, `||` turns the empty
    // string into undefined. The department's empty option becomes undefined in the same way.
    props.onSubmit({
      includeOfflineAgents: fields.agentStatus === 'offline',
      agentId: agents.get()[0]?._id ?? (fields.agent || undefined),
      departmentId: fields.department || undefined,
    })
  }
  return (
    <form class="livechat-queue__filter" onSubmit={submit}>
      <UserPicker
        isFilter
        name="agent"
        label={t('Served_By')}
        placeholder={t('Served_By')}
        chosen={agents.get()}
        onChange={(chosen) => agents.set(chosen)}
      />
      <Select
        name="agentStatus"
        label={t('Status')}
        value={'' as string}
        options={[
          { value: '', label: t('Online') },
          { value: 'offline', label: t('Include_Offline_Agents') },
        ]}
      />
      <Select
        name="department"
        label={t('Department')}
        value={'' as string}
        options={[{ value: '', label: t('Select_a_department') }, ...departmentOptions(departments.value())]}
      />
      <button type="submit" class="pn-button pn-button--primary">
        {t('Filter')}
      </button>
    </form>
  )
}

const QueueTable = () => {
  // Matches what the untouched form shows, where the status stands at its first option, online.
  const filter = new ReactiveVar<QueueFilter>({ includeOfflineAgents: false })
  const entries = pager(
    (offset, query) => fetchPage('livechat/queue', 'queue', offset, query),
    () => filter.get(),
  )
  return (
    <PagedTable
      label={t('Livechat_Queue')}
      pager={entries}
      moreText={t('Load_more')}
      toolbar={<FilterForm onSubmit={(submitted) => filter.set(submitted)} />}
      columns={[
        {
          label: t('Served_By'),
          cell: ({ user }) => (
            <span class="livechat-queue__agent">
              <Avatar username={user.username} />
              <span class="pn-line">{user.username}</span>
            </span>
          ),
        },
        { label: t('Department'), cell: ({ department }) => department?.name },
        { label: t('Total'), cell: ({ chats }) => chats },
        { label: t('Status'), cell: ({ user }) => t(user.status ?? 'offline') },
      ]}
    />
  )
}

/** How many chats each agent is serving, by department. */
const QueuePage = template('livechatQueue', {
  // `Show` builds the table only when the check passes, so without permission neither the pager
  // nor the request for departments is created.
  view: () => (
    <Page title={t('Livechat_Queue')}>
      <Show when={maySeeQueue()} fallback={<p class="pn-empty">{t('You_are_not_authorized_to_view_this_page')}</p>}>
        <QueueTable />
      </Show>
    </Page>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    livechatQueue: typeof QueuePage
  }
}
