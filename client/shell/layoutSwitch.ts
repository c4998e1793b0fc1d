import { nonreactive } from '../platform/reactivity'
import { router } from '../platform/router'

/** Whether the client is embedded in another site, which requests this layout in the URL. Reactive. */
export const Layout = { isEmbedded: () => router.query('layout') === 'embedded' }

/** Goes to the home page. An embedded client keeps its layout. */
export const goHome = (replace = false) =>
  nonreactive(() => router.go('home', {}, { layout: router.query('layout') }, { replace }))
