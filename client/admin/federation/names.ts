/*
 * Declares the two federation methods that the dashboard calls, by merging them into the shared
 * `Methods`.
 */
import type {} from '../../platform/methods'

interface Figure {
  /** The key of a text. */
  title: string
  value: string | number
}

declare module '../../platform/methods' {
  interface Methods {
    'federation:getOverviewData'(): { data: Figure[] }
    'federation:getServers'(): { data: { domain: string }[] }
  }
}
