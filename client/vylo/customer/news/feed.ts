import { t } from '../../../foundation/language/texts'
import { computed, ReactiveVar } from '../../../platform/reactivity'
import type { RealtimeError } from '../../../platform/realtime'
import { realtime } from '../../../platform/realtime'
import { latest, pager } from '../../../platform/requests'
import { logOut } from '../../../shell/login/logOut'
import { toast } from '../../../shell/overlays/toasts'
import { currentOrganization } from '../../currentRole'
import { primaryLanguage } from '../../language'
import { profileOf } from '../../organizations'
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

export const communities = () => profileOf()?.memberOfCommunities ?? []

const fetchThemes = async (communityId: number) => {
  const reply = await realtime.call('getThemesByCommunity', primaryLanguage(), communityId).catch(() => undefined)
  return reply?.data?.data ?? []
}

/** The articles that match the user's choices, page by page. */
export const createFeed = () => {
  const ownerId = currentOrganization()?.owner?.id
  const chosen = new ReactiveVar<Query>({
    languages: [primaryLanguage()],
    tags: [],
    search: '',
    communityIds: ownerId ? [ownerId] : [],
  })
  const soleCommunity = computed(() => (communities().length === 1 ? communities()[0].id : undefined))
  const query = () => (soleCommunity() ? { ...chosen.get(), communityIds: [soleCommunity()!] } : chosen.get())
  const page = new ReactiveVar(0)
  const themes = new ReactiveVar<NewsTheme[]>([])
  const themesRequest = latest(fetchThemes)
  const pageRequest = latest(fetchArticles)

  /** Every failure ends the list. "404" is how the platform says that there are no more articles. */
  const loadPage = async (offset: number, { category, tags, ...rest }: Query) => {
    page.set(offset === 0 ? 1 : page.get() + 1)
    const request = { ...rest, limit: 10, page: page.get(), categoryId: category?.id, tags: tags.map(({ id }) => id) }
    try {
      const articles = await pageRequest.run(request)
      return { rows: articles.map((article) => ({ ...article, _id: String(article.id) })) }
    } catch (error) {
      const code = String((error as RealtimeError).error)
      if (code === '401') logOut()
      else if (code !== '404') toast.error(t('500'))
      return { rows: [] }
    }
  }
  const articles = pager(loadPage, query)

  /** Loads the list again, unless all stays as it is. */
  const change = (changes: Partial<Query>) => {
    const differs = Object.entries(changes).some(([key, value]) => chosen.get()[key as keyof Query] !== value)
    if (differs) chosen.set({ ...chosen.get(), ...changes })
  }

  return {
    articles,
    query,
    change,
    themes: () => themes.get(),
    isLoadingFirstPage: () => articles.loading() && page.get() === 1,

    async chooseCommunities(communityIds: number[]) {
      change({ communityIds, themeId: undefined })
      themes.set([])
      if (communityIds.length === 1) themes.set(await themesRequest.run(communityIds[0]))
      else themesRequest.drop()
    },
  }
}

export type Feed = ReturnType<typeof createFeed>
