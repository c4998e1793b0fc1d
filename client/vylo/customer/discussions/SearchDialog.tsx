/*
 * Searches the user's conversations in a sheet, starting from the full list that the caller hands
 * in. Typed text is first parsed into a wish, then matched against the local subscriptions, whose
 * results show at once, and finally completed by the server's finds if there are fewer local ones
 * than the limit.
 */
import { Match, Switch } from 'solid-js'
import { ChatSubscription, ownUser } from '../../../foundation/data/collections'
import { t } from '../../../foundation/language/texts'
import { escapeRegExp } from '../../../platform/escapeRegExp'
import { ReactiveVar } from '../../../platform/reactivity'
import { latest } from '../../../platform/requests'
import { Loading } from '../../../shell/widgets/Loading'
import { type Found, findOthers, parseQuery } from '../../../sidebar/search/findRooms'
import { NoResults } from '../NoResults'
import { SearchBox } from '../SearchBox'
import { Sheet } from '../Sheet'
import { ConversationList } from './ConversationList'

/** The server is asked only where the user's own rooms give fewer results. */
const limit = 30
const pause = 500

const findSubscriptions = ({ words, users, rooms }: ReturnType<typeof parseQuery>) => {
  const contains = { $regex: escapeRegExp(words), $options: 'i' }
  // With users false only 'c' rooms match, with rooms false only 'd' rooms; with both true the
  // type isn't restricted. The $ne joins the name condition alone, which is why the shared pattern
  // is spread into a new object there.
  const selector = {
    ...(!users && { t: 'c' }),
    ...(!rooms && { t: 'd' }),
    $or: [{ name: { ...contains, $ne: ownUser()?.username } }, { fname: contains }],
  }
  return ChatSubscription.find(selector, { sort: { unread: -1, ls: -1 }, limit }).fetch()
}

export const SearchDialog = (props: { all: Found[]; onClosed: () => void }) => {
  // Undefined means that nothing was searched yet, and the full list shows. An empty array means a
  // search without results.
  const found = new ReactiveVar<Found[] | undefined>(undefined)
  const typing = latest(async (text: string) => parseQuery(text), pause)
  const server = latest(findOthers)

  const search = async (text: string) => {
    const wish = await typing.run(text)
    const own = findSubscriptions(wish)
    // Set before the server is asked, so local results needn't wait for it and remain if the
    // request fails.
    found.set(own)
    // With 30 own results the list is full, and a request for an earlier text is no longer wanted.
    // With 29 the server is asked.
    if (own.length === limit) return server.drop()
    try {
      found.set([...own, ...(await server.run(wish, own))])
    } catch (error) {
      console.error(error)
    }
  }

  // Loading is matched before NoResults, so an empty local result isn't presented as final while
  // the server is still being asked.
  return (
    <Sheet label="Search Modal" header={<SearchBox autofocus onInput={search} />} onClosed={props.onClosed}>
      <ConversationList title={t('Search')} rooms={found.get() ?? props.all} />
      <Switch>
        <Match when={server.running()}>
          <Loading />
        </Match>
        <Match when={found.get()?.length === 0}>
          <NoResults />
        </Match>
      </Switch>
    </Sheet>
  )
}
