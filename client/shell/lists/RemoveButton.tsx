import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { Icon } from '../look/Icon'
import type { Column } from './Table'

/** Takes a row out of a list. `name` tells screen readers which. */
export const RemoveButton = (props: { name?: string; onClick: () => void }) => (
  <button
    type="button"
    class="pn-tool pn-tool--small"
    title={t('Remove')}
    aria-label={`${t('Remove')} ${props.name ?? ''}`}
    onClick={() => props.onClick()}
  >
    <Icon name="trash" />
  </button>
)

/** The last column of a table. */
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
