/*
 * Draws the content of a WebDAV folder, as a table or as a grid of tiles. Both views take the same
 * props and read folder, nodes and sort order from the shared browser object, so switching between
 * them loses neither place nor order. A chosen node is handed to onChoose; going back and sorting
 * act on the browser directly.
 */
import { For, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { Select } from '../../shell/forms/Select'
import { Table } from '../../shell/lists/Table'
import { timeAgo } from '../../shell/lists/timeAgo'
import { Icon } from '../../shell/look/Icon'
import { ToolButton } from '../../shell/widgets/ToolButton'
import type { Browser } from './createBrowser'
import type { WebdavNode } from './names'
import { iconOf, parentFolder, type SortKey, shorten, sizeText } from './nodes'

/**
 * NodeTable and NodeGrid must both accept these props, as the picker swaps one for the other in
 * place.
 */
interface Props {
  browser: Browser
  onChoose(node: WebdavNode): void
}

/**
 * Column headings of the table and options of the grid's sort menu. The Record type makes the
 * compiler demand a label for each SortKey.
 */
const orders: Record<SortKey, string> = { name: 'Name', size: 'Size', date: 'Date Modified' }

/**
 * Leads to the parent of the current folder. At the root, "/", there is no parent, so the button
 * is not drawn.
 */
const Back = (props: { browser: Browser }) => (
  <Show when={props.browser.folder.get() !== '/'}>
    <ToolButton
      icon="back"
      label={t('Back')}
      class="pn-tool--small"
      onClick={() => props.browser.folder.set(parentFolder(props.browser.folder.get()))}
    />
  </Show>
)

/**
 * Shows the icon for the node until previewOf gives an address, and the image from then on. The
 * alt text is empty because the name is shown beside the picture.
 */
const Picture = (props: { browser: Browser; node: WebdavNode }) => (
  <span class="webdav__picture">
    <Show when={props.browser.previewOf(props.node)} fallback={<Icon name={iconOf(props.node)} />}>
      {(address) => <img src={address()} alt="" />}
    </Show>
  </span>
)

/**
 * Rows are identified by filename, the node's path, while the name column shows basename. The
 * first column has no sort key, and its heading holds the back button.
 */
export const NodeTable = (props: Props) => (
  <div class="webdav__table">
    <Table
      label={props.browser.folder.get()}
      rows={props.browser.nodes()}
      by="filename"
      sort={props.browser.sort}
      onChoose={props.onChoose}
      empty={t('Nothing_found')}
      columns={[
        {
          label: <Back browser={props.browser} />,
          width: '52px',
          cell: (node) => <Picture browser={props.browser} node={node} />,
        },
        {
          label: orders.name,
          sortBy: 'name',
          // Names are shortened with a limit of 35 here and 20 in the grid; the title attribute
          // keeps the full name within reach.
          cell: ({ basename }) => (
            <span class="pn-table-title pn-line" title={basename}>
              {shorten(basename, 35)}
            </span>
          ),
        },
        { label: orders.size, sortBy: 'size', width: '108px', cell: sizeText },
        {
          label: orders.date,
          sortBy: 'date',
          width: '128px',
          secondary: true,
          cell: ({ lastmod }) => timeAgo(new Date(lastmod)),
        },
      ]}
    />
  </div>
)

/**
 * A grid has no column headings to click, so its head offers the sort order as a direction button
 * and a menu. Choosing another key in the menu passes the present direction along, so that it
 * stays as it was.
 */
export const NodeGrid = (props: Props) => {
  // A function rather than a constant, so that each use reads the prop afresh and Solid can track
  // it.
  const sort = () => props.browser.sort
  return (
    <>
      <div class="webdav__grid-head">
        <Back browser={props.browser} />
        <ToolButton
          icon={sort().direction() === 'asc' ? 'sort-up' : 'sort-down'}
          label={t('Reverse_the_order')}
          class="pn-tool--small webdav__direction"
          onClick={() => sort().toggle(sort().by())}
        />
        <Select
          small
          aria-label={t('Sort')}
          options={Object.entries(orders).map(([value, label]) => ({ value: value as SortKey, label }))}
          value={sort().by()}
          onChange={(by) => sort().set(by, sort().direction())}
        />
      </div>
      <div class="webdav__grid">
        <For each={props.browser.nodes()} fallback={<div class="pn-empty">{t('Nothing_found')}</div>}>
          {(node) => (
            <button type="button" class="webdav__tile" title={node.basename} onClick={() => props.onChoose(node)}>
              <Picture browser={props.browser} node={node} />
              <span class="pn-line">{shorten(node.basename, 20)}</span>
            </button>
          )}
        </For>
      </div>
    </>
  )
}
