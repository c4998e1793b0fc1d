/*
 * Holds the state of a news list that loads page by page and follows the user's filters. The
 * choices sit in one reactive value; query merges them with defaults, and the pager passes that
 * query to loadPage, which asks for ten articles at a time. Choices change through change,
 * directly or by way of chooseCommunities, which also decides whose themes are fetched. The page
 * counter serves both the request and the test for a first load.
 */
import { passing, record } from '../../../foundation/data/checks'
import { callbacks } from '../../../foundation/hooks'
import { t } from '../../../foundation/language/texts'
import { accounts } from '../../../platform/accounts'
import { computed, ReactiveVar } from '../../../platform/reactivity'
import type { RealtimeError } from '../../../platform/realtime'
import { realtime } from '../../../platform/realtime'
import { latest, pager } from '../../../platform/requests'
import { toast } from '../../../shell/overlays/toasts'
import { currentOrganization } from '../../currentRole'
import { primaryLanguage } from '../../language'
import { profileOf } from '../../organizations'
import { fetched } from '../fetched'
import { fetchArticles } from './articles'
import type { NewsCategory, NewsTag, NewsTheme } from './records'

/** What the filter dialog chooses. */
export interface Filter {
  languages: string[]
  category?: NewsCategory
  tags: NewsTag[]
}

interface Query extends Filter {
  search: string
  communityIds: number[]
  themeId?: number
}

const checkTheme = record<NewsTheme>([], ['id'])

export const communities = () => profileOf()?.memberOfCommunities ?? []

const fetchThemes = async (language: string, communityId: number) => {
  const reply = await realtime.call('getThemesByCommunity', language, communityId)
  return passing(checkTheme, reply?.data?.data ?? [])
}

/** The articles that match the user's choices, page by page. */
export const createFeed = () => {
  // Read once, when the feed is made: it only preselects a community.
  const ownerId = currentOrganization()?.owner?.id
  const language = computed(() => primaryLanguage())
  const ownLanguages = computed(() => [language()])
  const chosen = new ReactiveVar<Omit<Query, 'languages'> & { languages?: string[] }>({
    tags: [],
    search: '',
    communityIds: ownerId ? [ownerId] : [],
  })
  const soleCommunity = computed(() => (communities().length === 1 ? communities()[0].id : undefined))
  // The order of the spreads matters. If 7 is chosen but the user belongs to community 12 alone,
  // the query holds [12]. Languages fall back to the primary one until some are chosen.
  const query = (): Query => ({
    ...chosen.get(),
    ...(soleCommunity() && { communityIds: [soleCommunity()!] }),
    languages: chosen.get().languages ?? ownLanguages(),
  })
  const page = new ReactiveVar(0)
  /** The community whose themes are offered. */
  const themed = new ReactiveVar<number | undefined>(undefined)
  const themes = fetched(
    () => themed.get() && `${language()} ${themed.get()}`,
    () => fetchThemes(language(), themed.get()!),
  )
  const pageRequest = latest(fetchArticles)

  /** Every failure ends the list. "404" is how the platform says that there are no more articles. */
  const loadPage = async (offset: number, { category, tags, ...rest }: Query) => {
    // The server counts pages, not rows: offset 0 starts at page 1, and any other offset takes the
    // page after the last one asked for.
    page.set(offset === 0 ? 1 : page.get() + 1)
    const request = { ...rest, limit: 10, page: page.get(), categoryId: category?.id, tags: tags.map(({ id }) => id) }
    try {
      const articles = await pageRequest.run(request)
      return { rows: articles.map((article) => ({ ...article, _id: String(article.id) })) }
    } catch (error) {
      const code = String((error as RealtimeError).error)
      if (code === '401') {
        callbacks.run('userLogsOut')
        accounts.refuse()
      } else if (code !== '404') toast.error(t('500'))
      return { rows: [] }
    }
  }
  const articles = pager(loadPage, query)

  /** Loads the list again, unless all stays as it is. */
  const change = (changes: Partial<Query>) => {
    // Compares by identity with the effective query, so setting the search to '' at the start
    // changes nothing, while a new array counts as a change even with equal contents.
    const real = Object.entries(changes).filter(([key, value]) => query()[key as keyof Query] !== value)
    if (real.length > 0) chosen.set({ ...chosen.get(), ...Object.fromEntries(real) })
  }

  return {
    articles,
    query,
    change,
    themes: () => themes() ?? [],
    isLoadingFirstPage: () => articles.loading() && page.get() === 1,

    chooseCommunities(communityIds: number[]) {
      // A theme belongs to one community, so a new choice clears it. Themes are offered for [5],
      // but not for [5, 8].
      change({ communityIds, themeId: undefined })
      themed.set(communityIds.length === 1 ? communityIds[0] : undefined)
    },
  }
}

export type Feed = ReturnType<typeof createFeed>
