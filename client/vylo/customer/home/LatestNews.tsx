/*
 * Draws the home card with up to three articles and a button that leads to the full list. User,
 * language and organisation owner are joined into one key, and `fetched` hands that key to a
 * loader which keeps its answers at module level. Placeholders stand in while `articles()` has no
 * list yet, and an empty list shows `NoResults`. A tapped article goes to the opener, whose dialog
 * is drawn inside the card.
 */
import { For, Index, Show } from 'solid-js'
import { shownLanguage, t } from '../../../foundation/language/texts'
import { accounts } from '../../../platform/accounts'
import { currentOrganization } from '../../currentRole'
import { fetched } from '../fetched'
import { NoResults } from '../NoResults'
import { createArticleOpener } from '../news/ArticleModal'
import { coverOf, fetchArticles } from '../news/articles'
import type { NewsArticle } from '../news/records'
import { Card } from './Card'

const limit = 3
/**
 * In milliseconds, so ten minutes.
 */
const keptFor = 600_000

/** Outlives the card, which is built anew whenever the user comes back from a room. */
const kept = new Map<string, { until: number; articles: Promise<NewsArticle[]> }>()

/** The key names the user, the language and the owner of the organisation. */
const latestArticles = (key: string) => {
  // An entry past its time isn't removed here; the new request below overwrites it under the same
  // key.
  const known = kept.get(key)
  if (known && known.until > Date.now()) return known.articles
  const [, language, ownerId] = key.split(' ')
  // Without an owner the joined key ends in a space, the third part is empty and no community is
  // named. A key of "7 fr 12" gives [12].
  const communityIds = ownerId ? [Number(ownerId)] : undefined
  const articles = fetchArticles({ languages: [language], limit, page: 1, communityIds })
  // The promise is kept, not its result, so callers that come while the request still runs share
  // it.
  kept.set(key, { until: Date.now() + keptFor, articles })
  // A failure must not be kept, or each caller would get the same rejection for ten minutes. The
  // caller still sees it through the returned promise.
  articles.catch(() => kept.delete(key))
  return articles
}

const Placeholder = () => (
  <div class="customer-teaser">
    <span class="customer-placeholder" />
    <div>
      <Index each={Array(3)}>{() => <span class="customer-placeholder" />}</Index>
    </div>
  </div>
)

export const LatestNews = (props: { displayAllNews: () => void }) => {
  // "fr-BE" gives "fr".
  const language = () => shownLanguage().split('-')[0] || 'fr'
  const articles = fetched(
    () => [accounts.userId(), language(), currentOrganization()?.owner?.id].join(' '),
    latestArticles,
    [],
  )
  const { openArticle, dialog } = createArticleOpener()

  return (
    <Card
      title={t('NEWS')}
      text={t('THE_LATEST_NEWS')}
      action={
        <button type="button" class="customer-card__action" onClick={() => props.displayAllNews()}>
          {t('SEE_ALL')}
        </button>
      }
    >
      <Show when={articles()} fallback={<Index each={Array(limit)}>{() => <Placeholder />}</Index>}>
        <For each={articles()} fallback={<NoResults />}>
          {(article) => (
            <button type="button" class="customer-teaser" onClick={() => openArticle(article)}>
              <img src={coverOf(article)} alt="" />
              <span dir="auto">{article.title}</span>
            </button>
          )}
        </For>
      </Show>
      {dialog}
    </Card>
  )
}
