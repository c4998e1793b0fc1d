import { router } from '../platform/router'

/** Whether the client stands in a frame of another site, which asks for that in the address. Reactive. */
export const Layout = { isEmbedded: () => router.query('layout') === 'embedded' }
