import { t } from '../foundation/language/texts'
import { accounts } from '../platform/accounts'
import { ReactiveVar, until } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { latest } from '../platform/requests'
import { isTemplateLoaded } from '../platform/templates'
import { toast } from '../shell/overlays/toasts'
import type { Payload, Provider, SearchResult } from './names'

/** The state of one search panel. The provider's result view pages and filters by changing a payload and searching again. */
export const createScope = (rid: string, { settings, resultTemplate }: Provider) => {
  const request = latest(async (text: string) => {
    // The view of the results chooses options as it is drawn, and may still be loading.
    await until(() => isTemplateLoaded(resultTemplate))
    return realtime.call('parlonetSearch.search', text, scope.context(), scope.options())
  })

  const scope = {
    settings: settings ?? {},
    text: new ReactiveVar(''),
    result: new ReactiveVar<SearchResult | undefined>(undefined),
    /** Why the last search failed. */
    error: new ReactiveVar<unknown>(undefined),
    searching: (): boolean => request.running(),
    /** Options that outlast a new text, such as filters. */
    parentPayload: {} as Payload,
    /** Options for the current text only, such as its page. */
    payload: {} as Payload,

    context: () => ({ rid, uid: accounts.userId() }),
    options: (): Payload => ({ ...scope.parentPayload, ...scope.payload }),

    /** Runs the current text again. Its result stays until the reply replaces it. */
    async search(): Promise<void> {
      scope.error.set(undefined)
      const text = scope.text.get()
      if (!text) return request.drop()
      try {
        scope.result.set(await request.run(text))
      } catch (error) {
        scope.error.set(error)
        toast.error(t('Search_message_search_failed'))
      }
    },

    searchFor(text: string): void {
      scope.result.set(undefined)
      scope.payload = {}
      scope.text.set(text)
      scope.search()
    },
  }
  return scope
}

export type Scope = ReturnType<typeof createScope>
