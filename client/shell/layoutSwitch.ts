import { router } from '../platform/router'

/** Whether the client is embedded in another site, which requests this layout in the URL. Reactive. */
export const Layout = { isEmbedded: () => router.query('layout') === 'embedded' }
