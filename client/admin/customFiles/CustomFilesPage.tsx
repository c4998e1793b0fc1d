import { t } from '../../foundation/language/texts'
import { autorun, ReactiveVar } from '../../platform/reactivity'
import { pager } from '../../platform/requests'
import { PagedTable } from '../../shell/lists/PagedTable'
import { SearchField } from '../../shell/lists/SearchField'
import { Page } from '../../shell/pages/Page'
import { ParlonetTabBar, TabBar } from '../../shell/TabBar'
import { FlexTabBar } from '../../shell/widgets/FlexTabBar'
import { ResultCount } from '../ResultCount'
import './customFiles.css'
import type { CustomFile, Kind } from './kind'

/** The list of sounds or emoji, with the panel that shows, edits and adds them. */
export const CustomFilesPage = (props: { kind: Kind }) => {
  const filter = new ReactiveVar('')
  const chosen = new ReactiveVar<CustomFile | undefined>(undefined)
  const list = pager(
    (offset, text) =>
      props.kind.list({ count: 50, offset, query: text ? props.kind.selector({ $regex: text, $options: 'i' }) : {} }),
    () => filter.get().trim(),
  )
  const tabBar = new ParlonetTabBar()
  autorun(() => tabBar.showGroup((chosen.get() && props.kind.chosenGroup) ?? props.kind.group))

  const choose = (record: CustomFile) => {
    chosen.set(record)
    const button = TabBar.getButton(props.kind.infoButton)!
    if (!tabBar.isActive(button)) tabBar.toggle(button)
  }

  const onSuccess = async () => {
    await list.reload()
    const id = chosen.get()?._id
    if (id) chosen.set(list.rows.findOne(id))
  }

  return (
    <Page
      title={t(props.kind.texts.title)}
      panel={<FlexTabBar tabBar={tabBar} data={{ kind: props.kind, record: chosen.get(), onSuccess }} />}
    >
      <PagedTable
        label={t(props.kind.texts.title)}
        pager={list}
        onChoose={choose}
        columns={[{ label: t('Name'), cell: ({ name }) => <bdi>{name}</bdi> }, props.kind.secondColumn()]}
        empty={filter.get() ? `${t('No_results_found_for')} ${filter.get()}` : undefined}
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
