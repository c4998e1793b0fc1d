/*
 * Small pieces that the console's list pages share: a loader for pagers, a search field with its
 * count, a link styled as the main button, and the text for a boolean.
 */
import { t } from '../../foundation/language/texts'
import type { Known } from '../../foundation/network/rest'
import { type RouteName, router } from '../../platform/router'
import { ResultCount } from '../../shell/lists/ResultCount'
import { SearchField } from '../../shell/lists/SearchField'
import { fetchRows, pageSize } from '../fetchPage'

/** For a pager over an endpoint that takes no offset: each further page asks for a longer list. */
export const growingList =
  <Path extends string, Key extends string>(endpoint: Known<'GET v1/', Path>, key: Key) =>
  async (offset: number, text: string) => {
    // With a page size of 50, offset 100 asks for 150 rows. If 120 come back the list has ended
    // and 120 is the total. A full 150 leaves the total undefined, as more may follow.
    const count = offset + pageSize
    const { rows } = await fetchRows(endpoint, key, { count, text: text || undefined })
    return { rows, total: rows.length < count ? rows.length : undefined }
  }

/**
 * An undefined value reads as No.
 */
export const yesOrNo = (value?: boolean) => (value ? t('Yes') : t('No'))

export const ListSearch = (props: { id: string; count: number; onSearch: (text: string) => void }) => (
  <>
    <SearchField id={props.id} autofocus onSearch={props.onSearch} />
    <ResultCount count={props.count} />
  </>
)

export const NewLink = (props: { route: RouteName; text: string }) => (
  <a class="pn-button pn-button--primary" href={router.path(props.route)}>
    {props.text}
  </a>
)
