/*
 * The admin page shared by sounds and emoji: a searchable, paged table beside a panel of tabs. The
 * `kind` supplies the requests, the second column, the texts and the buttons. The chosen record
 * and `reload` are handed to the panel, whose forms call `reload` after a change so that table and
 * panel agree again.
 */
import { t } from '../../foundation/language/texts'
import { autorun, ReactiveVar } from '../../platform/reactivity'
import { pager } from '../../platform/requests'
import { PagedTable } from '../../shell/lists/PagedTable'
import { ResultCount } from '../../shell/lists/ResultCount'
import { SearchField } from '../../shell/lists/SearchField'
import { Page } from '../../shell/pages/Page'
import { FlexTabBar } from '../../shell/widgets/FlexTabBar'
import { chosenRow } from '../lists/chosenRow'
import { noResults } from '../lists/listParts'
import { matching, pageSize } from '../lists/listRequests'
import { pagePanel } from '../lists/pagePanel'
import './customFiles.css'
import type { CustomFile, Kind } from './kind'

/** The list of sounds or emoji, with the panel that shows, edits and adds them. */
export const CustomFilesPage = (props: { kind: Kind }) => {
  const filter = new ReactiveVar('')
  // The second function yields the trimmed filter, which the first receives as `text`. An empty
  // one asks for all records with the query `{}`.
  const list = pager(
    (offset, text) =>
      props.kind.list({ count: pageSize, offset, query: text ? props.kind.selector(matching(text)) : {} }),
    () => filter.get().trim(),
  )
  const chosen = chosenRow(list)
  const { tabBar, show } = pagePanel(props.kind.group, [props.kind.addButton, props.kind.infoButton])
  // Choosing a sound switches to `custom-sounds-selected`, which adds its info button. Emoji have
  // no `chosenGroup`, so their group stays as it is.
  autorun(() => tabBar.showGroup((chosen.get() && props.kind.chosenGroup) ?? props.kind.group))

  const choose = (record: CustomFile) => {
    chosen.set(record)
    show(props.kind.infoButton)
  }

  // Looks the chosen record up again after the list has loaded, as the old object would still show
  // the old name. If it was deleted, or no longer matches the filter, the choice is cleared.
  const reload = async () => {
    await list.reload()
    const id = chosen.get()?._id
    if (id) chosen.set(list.rows.findOne(id))
  }

  return (
    <Page
      title={t(props.kind.texts.title)}
      panel={<FlexTabBar tabBar={tabBar} data={{ kind: props.kind, record: chosen.get(), reload }} />}
    >
      <PagedTable
        label={t(props.kind.texts.title)}
        pager={list}
        chosen={chosen.get()?._id}
        onChoose={choose}
        columns={[{ label: t('Name'), cell: ({ name }) => <bdi>{name}</bdi> }, props.kind.secondColumn()]}
        empty={noResults(filter.get())}
        toolbar={
          <>
            <SearchField id={props.kind.searchId} autofocus onSearch={(text) => filter.set(text)} />
            <ResultCount count={list.rows.find().count()} />
          </>
        }
      />
    </Page>
  )
}
