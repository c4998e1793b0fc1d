/*
 * Holds types alone and leaves nothing behind at run time. It adds the customer's server methods
 * and session keys to the platform's own interfaces, so that a call such as
 * `realtime.call('getTags', …)` is checked for its arguments and its answer by the method's name.
 */
import type { RoomRecord } from '../../foundation/data/records'
import type { NewsArticle, NewsCategory, NewsRequest, NewsTag, NewsTheme } from './news/records'

export type Tab = 'home' | 'discussions' | 'discover' | 'news'

export interface Service {
  _id: string
  name: string
  description?: string
}

/** The platform's answer, as the server passes it on. */
interface PlatformList<Item> {
  /**
   * Either level can be missing, so readers fall back to an empty list.
   */
  data?: { data?: Item[] }
}

/**
 * Because the imports make this a module, the block extends the platform's module and doesn't
 * declare a new one.
 */
declare module '../../platform/methods' {
  interface Methods {
    getMyFiduciaryServices(ownerId: number): Service[]
    createServiceChannel(serviceId: string, organizationId: number): Pick<RoomRecord, 't' | 'name'>
    importCVPNews(request: NewsRequest): PlatformList<NewsArticle>
    importCVPLastNews(request: { lng: string; id: number; communityId?: number }): { data?: unknown[] }
    getCategories(language: string): PlatformList<NewsCategory>
    getTags(language: string, text: string): PlatformList<NewsTag>
    getThemesByCommunity(language: string, communityId: number): PlatformList<NewsTheme>
  }
}

declare module '../../platform/reactivity' {
  interface Session {
    currentTab: Tab
    /** What the route "articleDetail" shows. */
    article: NewsArticle
  }
}
