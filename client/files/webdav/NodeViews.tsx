import { For, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { Select } from '../../shell/forms/Select'
import { Heading } from '../../shell/lists/PagedTable'
import { Row, Table } from '../../shell/lists/Table'
import { timeAgo } from '../../shell/lists/timeAgo'
import { Icon } from '../../shell/look/Icon'
import type { Browser } from './createBrowser'
import type { WebdavNode } from './names'
import { iconOf, parentFolder, type SortKey, shorten, sizeText } from './nodes'

interface Props {
  browser: Browser
  onChoose(node: WebdavNode): void
}

const orders: { value: SortKey; label: string }[] = [
  { value: 'name', label: 'Name' },
  { value: 'size', label: 'Size' },
  { value: 'date', label: 'Date Modified' },
]

const Back = (props: { browser: Browser }) => (
  <Show when={props.browser.folder.get() !== '/'}>
    <button
      type="button"
      class="pn-tool pn-tool--small"
      aria-label={t('Back')}
      onClick={() => props.browser.folder.set(parentFolder(props.browser.folder.get()))}
    >
      <Icon name="back" />
    </button>
  </Show>
)

const Picture = (props: { browser: Browser; node: WebdavNode }) => (
  <span class="webdav__picture">
    <Show when={props.browser.previewOf(props.node)} fallback={<Icon name={iconOf(props.node)} />}>
      {(address) => <img src={address()} alt="" />}
    </Show>
  </span>
)

export const NodeTable = (props: Props) => (
  <Table fixed onItemClick={props.onChoose}>
    <thead>
      <tr>
        <th>
          <Back browser={props.browser} />
        </th>
        <For each={orders}>
          {({ value, label }) => <Heading column={{ label, sortBy: value }} sort={props.browser.sort} />}
        </For>
      </tr>
    </thead>
    <tbody>
      <For
        each={props.browser.nodes()}
        fallback={
          <tr>
            <td colSpan={4}>
              <div class="pn-empty">{t('Nothing_found')}</div>
            </td>
          </tr>
        }
      >
        {(node) => (
          <Row item={node}>
            <td>
              <Picture browser={props.browser} node={node} />
            </td>
            <td title={node.basename}>
              <span class="pn-line">{shorten(node.basename, 35)}</span>
            </td>
            <td>{sizeText(node)}</td>
            <td>{timeAgo(new Date(node.lastmod))}</td>
          </Row>
        )}
      </For>
    </tbody>
  </Table>
)

export const NodeGrid = (props: Props) => {
  const sort = () => props.browser.sort
  return (
    <>
      <div class="webdav__grid-head">
        <Back browser={props.browser} />
        <button
          type="button"
          class="pn-tool pn-tool--small webdav__direction"
          aria-label={t('Reverse_the_order')}
          onClick={() => sort().toggle(sort().by())}
        >
          <Icon name={sort().direction() === 'asc' ? 'sort-up' : 'sort-down'} />
        </button>
        <Select
          small
          aria-label={t('Sort')}
          options={orders}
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
