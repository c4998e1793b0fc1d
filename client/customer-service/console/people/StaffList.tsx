/*
 * Shows a paged table of users with a search box, a remove column and a form that adds the picked
 * users. The pager and the add, remove and search callbacks come from the caller, so the same list
 * can serve any role. Picks are held here until submit, when each goes through props.add and the
 * pager reloads. The reloaded rows then feed back into the picker, which leaves out users already
 * in the table.
 */
import { Show } from 'solid-js'
import type { UserRef } from '../../../foundation/data/records'
import { t } from '../../../foundation/language/texts'
import { ReactiveVar } from '../../../platform/reactivity'
import { oneAtATime, type Pager } from '../../../platform/requests'
import { PagedTable } from '../../../shell/lists/PagedTable'
import { removeColumn } from '../../../shell/lists/RemoveButton'
import { Avatar } from '../../../shell/look/Avatar'
import { UserPicker } from '../../../shell/widgets/UserPicker'
import type { LivechatAgent } from '../../records'
import { ListSearch } from '../listParts'
import './people.css'

export type Staff = LivechatAgent & { fname?: string }

interface Props {
  id: string
  label: string
  pager: Pager<Staff>
  onSearch: (text: string) => void
  /** Reports its own failure. */
  add: (username: string) => Promise<unknown>
  remove: (username: string) => void
  onChoose?: (user: Staff) => void
}

const Person = (props: { user: Staff }) => (
  <div class="pn-table-wrapper">
    <span class="console-avatar" data-status={props.user.status} title={t(props.user.status ?? 'offline')}>
      <Avatar username={props.user.username} />
    </span>
    <div class="pn-table-info">
      <span class="pn-table-title pn-line">{props.user.name}</span>
      <Show when={props.user.fname}>
        <span class="pn-table-subject pn-line">{props.user.fname}</span>
      </Show>
    </div>
  </div>
)

/** The users who hold one role, with a picker to give it to more. */
export const StaffList = (props: Props) => {
  const picked = new ReactiveVar<UserRef[]>([])
  // Covers just the rows the pager holds now. Both the picker's exceptions and the count beside
  // the search box follow from it.
  const listed = () => props.pager.rows.find().fetch()

  const adding = oneAtATime(async () => {
    // This array is kept because results line up with it by index, while picked may change during
    // the requests. With A and B submitted, B refused and C picked meanwhile, A is dropped, B is
    // kept as rejected, and C is kept because indexOf gives -1 and so no result. An add that
    // reports its failure must therefore still reject, or the user counts as added.
    const users = picked.get()
    if (users.length === 0) return
    const results = await Promise.allSettled(users.map(({ username }) => props.add(username!)))
    // Those who were refused, or picked meanwhile, stay in the picker.
    picked.set(picked.get().filter((user) => results[users.indexOf(user)]?.status !== 'fulfilled'))
    // Reached even if some or all adds were refused, since allSettled doesn't reject.
    await props.pager.reload()
  })

  return (
    <PagedTable
      label={props.label}
      pager={props.pager}
      onChoose={props.onChoose}
      toolbar={
        <>
          <form
            class="console-row console-add"
            onSubmit={(event) => {
              // Without this the browser would submit the form itself and load a new page. The
              // button is only aria-disabled, so a submit during a running batch still gets as far
              // as run().
              event.preventDefault()
              adding.run()
            }}
          >
            <UserPicker
              multiple
              name="username"
              label={t('Search_by_username')}
              placeholder={t('Search_by_username')}
              exceptions={listed().map(({ username }) => username ?? '')}
              chosen={picked.get()}
              onChange={(users) => picked.set(users)}
            />
            <button type="submit" class="pn-button pn-button--primary" aria-disabled={adding.running()}>
              {t('Add')}
            </button>
          </form>
          <ListSearch id={`${props.id}-filter`} count={listed().length} onSearch={props.onSearch} />
        </>
      }
      columns={[
        { label: t('Name'), cell: (user) => <Person user={user} /> },
        { label: t('Username'), cell: (user) => user.username },
        { label: t('Email'), secondary: true, cell: (user) => user.emails?.[0]?.address },
        removeColumn(
          (user: Staff) => user.username,
          (user) => props.remove(user.username!),
        ),
      ]}
    />
  )
}
