import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { APIClient } from '../../foundation/network/rest'
import { Markup } from '../../platform/markup'
import { router } from '../../platform/router'
import type { Column } from '../../shell/lists/PagedTable'
import { SearchField } from '../../shell/lists/SearchField'
import { Icon } from '../../shell/look/Icon'
import { pageSize } from '../fetchPage'

/** For a pager over an endpoint that takes no offset: each further page asks for a longer list. */
export const growingList =
  <Row,>(endpoint: string, key: string) =>
  async (offset: number, text: string) => {
    const count = offset + pageSize
    const rows: Row[] = (await APIClient.v1.get(endpoint, { count, text: text || undefined }))[key]
    return { rows, total: rows.length < count ? rows.length : undefined }
  }

export const yesOrNo = (value?: boolean) => (value ? t('Yes') : t('No'))

export const RemoveButton = (props: { name?: string; onClick: () => void }) => (
  <button
    type="button"
    class="console-remove"
    title={t('Remove')}
    aria-label={`${t('Remove')} ${props.name ?? ''}`}
    onClick={() => props.onClick()}
  >
    <Icon name="trash" />
  </button>
)

/** The last column of a list. */
export const removeColumn = <Row,>(
  nameOf: (row: Row) => string | undefined,
  remove: (row: Row) => void,
  offered: (row: Row) => boolean = () => true,
): Column<Row, never> => ({
  label: '',
  width: '56px',
  cell: (row) => (
    <Show when={offered(row)}>
      <RemoveButton name={nameOf(row)} onClick={() => remove(row)} />
    </Show>
  ),
})

export const ListSearch = (props: { id: string; count: number; onSearch: (text: string) => void }) => (
  <>
    <SearchField id={props.id} autofocus onSearch={props.onSearch} />
    <Markup class="console-note" html={t('Showing_results', props.count)} />
  </>
)

export const NewLink = (props: { route: string; text: string }) => (
  <a class="pn-button pn-button--primary" href={router.path(props.route)}>
    {props.text}
  </a>
)
