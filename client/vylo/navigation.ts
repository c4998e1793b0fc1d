import { router } from '../platform/router'

/** Goes on to another page, with the present query and without leaving this one in the history. */
export const redirect = (page: string) => router.go(page, {}, router.queryParams(), { replace: true })
