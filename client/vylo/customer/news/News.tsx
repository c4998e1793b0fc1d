/*
 * Draws the news page: rows of communities and themes, a search field and a filter above, the
 * article cards below. All of them work on one feed, which is made when the page is. A choice is
 * sent to the feed and its pressed state is read back from the feed's query, so the controls keep
 * no copy that could differ. The cards come from the rows of `feed.articles`, which is also the
 * pager given to `ListFrame`.
 */
import { Key } from '@solid-primitives/keyed'
import { For, Index, Show } from 'solid-js'
import { t } from '../../../foundation/language/texts'
import { autorun } from '../../../platform/reactivity'
import { ListFrame } from '../../../shell/lists/ListFrame'
import { Avatar } from '../../../shell/look/Avatar'
import { modal } from '../../../shell/overlays/modal'
import { ToolButton } from '../../../shell/widgets/ToolButton'
import { pictureOf } from '../../organizations'
import { NoResults } from '../NoResults'
import { SearchBox } from '../SearchBox'
import { ArticleCard } from './ArticleCard'
import { createArticleOpener } from './ArticleModal'
import { FilterNews } from './FilterNews'
import { communities, createFeed, type Feed, type Filter } from './feed'

/**
 * "All" sends the ids of all communities and counts as pressed unless the query holds exactly one.
 * The row is drawn only when there are at least two to choose from.
 */
const CommunityRow = (props: { feed: Feed }) => (
  <div class="customer-strip news-communities">
    <button
      type="button"
      aria-pressed={props.feed.query().communityIds.length !== 1}
      onClick={() => props.feed.chooseCommunities(communities().map(({ id }) => id))}
    >
      <span class="avatar">{t('All')}</span>
    </button>
    <Key each={communities()} by="id">
      {(community) => (
        <button
          type="button"
          aria-label={community().name ?? `${t('COMMUNITIES')} ${community().id}`}
          aria-pressed={props.feed.query().communityIds.includes(community().id)}
          onClick={() => props.feed.chooseCommunities([community().id])}
        >
          <Avatar url={pictureOf(community())} />
        </button>
      )}
    </Key>
  </div>
)

/**
 * The query holds one theme id, so tapping a theme replaces the one before.
 */
const ThemeRow = (props: { feed: Feed }) => (
  <div class="customer-strip">
    <For each={props.feed.themes()}>
      {({ id, title }) => (
        <button
          type="button"
          class="customer-chip"
          aria-pressed={props.feed.query().themeId === id}
          onClick={() => props.feed.change({ themeId: id })}
        >
          {title}
        </button>
      )}
    </For>
  </div>
)

/**
 * Borrows the classes of the real card, three times over, for the time in which the first page
 * loads.
 */
const SkeletonNews = () => (
  <Index each={Array(3)}>
    {() => (
      <div class="article article--skeleton">
        <div class="article__cover customer-placeholder">
          <span />
          <span />
        </div>
        <div class="article__title customer-placeholder" />
        <div class="article__credits">
          <Index each={Array(3)}>{() => <span class="customer-placeholder" />}</Index>
        </div>
      </div>
    )}
  </Index>
)

/** `onSeen` gets the highest id of the articles that have been loaded. */
export const News = (props: { onSeen: (id: number) => void }) => {
  const feed = createFeed()
  // A function and not a stored list, so that the effect below and the cards each read the current
  // rows.
  const articles = () => feed.articles.rows.find().fetch()
  const { openArticle, dialog } = createArticleOpener()

  autorun(() => {
    // Nothing is reported while a page is loading. Ids 7, 12 and 9 report 12; the 0 is for an
    // empty list, where `Math.max` would otherwise give -Infinity.
    if (!feed.articles.loading()) props.onSeen(Math.max(0, ...articles().map(({ id }) => id)))
  })

  const openFilter = () => {
    // This `dialog` is the filter's and hides the article dialog of the same name. `onFilter` can
    // use it because it runs only on a later tap, when `open` has returned.
    const dialog = modal.open({
      template: FilterNews.templateName,
      title: t('FILTER_YOUR_SEARCH'),
      modifier: 'filter-news',
      data: {
        stateFilter: feed.query(),
        onFilter(filter: Filter) {
          // `change` gets only the parts that the filter covers; the search, the theme and the
          // communities have calls of their own.
          feed.change(filter)
          dialog.close()
        },
      },
      showConfirmButton: false,
      confirmOnEnter: false,
    })
  }

  // The article dialog stands beside the cards and not among them, so the switch to the skeleton
  // doesn't take an open article away. Keying the cards by `_id` lets a card stay when its record
  // is replaced.
  return (
    <ListFrame of={{ pager: feed.articles, label: t('NEWS'), empty: <NoResults /> }}>
      <div class="news-choices">
        <Show when={communities().length > 1}>
          <CommunityRow feed={feed} />
        </Show>
        <Show when={feed.themes().length > 0}>
          <ThemeRow feed={feed} />
        </Show>
        <div class="customer-search">
          <SearchBox onSubmit={(search) => feed.change({ search })} />
          <ToolButton
            icon="filter"
            label={t('FILTER_YOUR_SEARCH')}
            class={feed.query().category || feed.query().tags.length > 0 ? 'active' : ''}
            onClick={openFilter}
          />
        </div>
      </div>
      <div class="customer-cards">
        <Show when={!feed.isLoadingFirstPage()} fallback={<SkeletonNews />}>
          <Key each={articles()} by="_id">
            {(article) => <ArticleCard article={article()} onOpen={() => openArticle(article())} />}
          </Key>
        </Show>
      </div>
      {dialog}
    </ListFrame>
  )
}
