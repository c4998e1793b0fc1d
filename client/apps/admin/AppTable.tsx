/*
 * Draws a list of apps as a table that can be searched and sorted by name. The pager passed in
 * holds the rows, and the search text and sort direction are applied here, in the browser. Each
 * row can be opened for its details, and its last column offers the app's controls.
 */
import { createSignal, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import type { Pager } from '../../platform/requests'
import { type RouteName, router } from '../../platform/router'
import { createSort } from '../../shell/lists/createSort'
import { FilterField } from '../../shell/lists/FilterField'
import { PagedTable } from '../../shell/lists/PagedTable'
import type { Column } from '../../shell/lists/Table'
import { Apps } from './Apps'
import type { AppRow } from './appList'
import { AppControls, AppIcon, Categories } from './pieces'

interface Props {
  label: string
  list: Pager<AppRow>
  /** The route of an app's details. */
  route: RouteName
  /** Shows the description below the summary, not only in place of it. */
  withDescription?: boolean
}

const Name = (props: { app: AppRow }) => (
  <div class="pn-table-wrapper">
    <AppIcon app={props.app} />
    <div class="pn-table-info">
      <span class="pn-table-title pn-line">{props.app.name}</span>
      <Show when={props.app.author?.name}>{(name) => <span class="pn-table-subject pn-line">by {name()}</span>}</Show>
    </div>
  </div>
)

/**
 * With a summary and a description, withDescription shows both and its absence shows the summary
 * alone. Without a summary the description takes its place, and isn't repeated below.
 */
const Details = (props: { app: AppRow; withDescription?: boolean }) => (
  <div class="app-table__details">
    <span class="pn-line">{props.app.summary || props.app.description}</span>
    <Show when={props.withDescription && props.app.summary}>
      <span class="pn-table-subject pn-line">{props.app.description}</span>
    </Show>
    <Categories app={props.app} />
  </div>
)

export const AppTable = (props: Props) => {
  const [searchText, setSearchText] = createSignal('')
  const sort = createSort<'name'>('name')

  // Searches the rows that the pager holds, ignoring case: "po" finds "Poll". An empty search
  // keeps every row. A direction of -1 turns the comparison round for descending order.
  const rows = () => {
    const direction = sort.direction() === 'asc' ? 1 : -1
    return props.list.rows
      .find()
      .fetch()
      .filter(({ name }) => name.toLocaleLowerCase().includes(searchText().toLocaleLowerCase()))
      .sort((a, b) => direction * a.name.localeCompare(b.name))
  }

  const columns = (): Column<AppRow, 'name'>[] => [
    { label: t('Name'), sortBy: 'name', width: 'var(--name-width)', cell: (app) => <Name app={app} /> },
    {
      label: t('Details'),
      secondary: true,
      cell: (app) => <Details app={app} withDescription={props.withDescription} />,
    },
    { label: t('Status'), width: '190px', cell: (app) => <AppControls app={app} install={Apps.installApp} /> },
  ]

  // Choosing a row passes its version along in the query, where the details page reads it to ask
  // the marketplace for that version.
  return (
    <div class="app-table">
      <PagedTable
        label={props.label}
        pager={props.list}
        rows={rows()}
        sort={sort}
        columns={columns()}
        onChoose={({ id, version }) => router.go(props.route, { appId: id }, { version })}
        toolbar={<FilterField placeholder={t('Search_Apps')} onChange={setSearchText} />}
      />
    </div>
  )
}
