/*
 * Shows what a Chatpal search has found, either as an overview of users, rooms and messages or as
 * pages of messages. The tabs, the More button and the page buttons all end in `searchWith`, which
 * updates the scope's payload and starts a search. The view then follows the scope: a loading sign
 * while it is searching, then whatever `scope.result` holds. The `type` variable decides between
 * the two layouts.
 */
import { For, type JSX, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { ReactiveVar } from '../../platform/reactivity'
import { template } from '../../platform/templates'
import { Icon } from '../../shell/look/Icon'
import { Loading } from '../../shell/widgets/Loading'
import { PanelBody } from '../../shell/widgets/Panel'
import { Tabs } from '../../shell/widgets/Tabs'
import type { Payload, SearchResult, Suggestion } from '../names'
import type { Scope } from '../scope'
import './chatpal.css'
import { FoundMessage, FoundRoom, FoundUser, type MessageEntry, type RoomEntry, type UserEntry } from './Entries'

type Result = SearchResult<MessageEntry, UserEntry, RoomEntry>

const Results = template('ChatpalSearchResultTemplate', {
  setup: (scope: Scope) => {
    // A size of 0 also falls back to 10, as the page numbers are worked out by dividing by it.
    const pageSize = scope.settings.PageSize || 10
    const type = new ReactiveVar(scope.settings.DefaultResultType ?? 'All')
    // Tells the scope the initial tab at once, so that the type is there before any tab is
    // clicked.
    scope.parentPayload.resultType = type.get()

    const searchWith = (payload: Payload) => {
      // Merges into the existing object: keys that are not named keep their values, so turning a
      // page leaves `rows` as it was.
      Object.assign(scope.payload, payload)
      scope.search()
    }

    const showType = (resultType: string, payload?: Payload) => {
      // `type` steers the view and `resultType` is its copy in the scope, so both change together.
      // The start goes back to 0, since an offset into one kind of result means nothing in the
      // other. A `start` in `payload` would override that.
      type.set(resultType)
      scope.parentPayload.resultType = resultType
      searchWith({ start: 0, ...payload })
    }

    return {
      pageSize,
      type: () => type.get(),
      // The cast checks nothing at run time. `undefined` leads to the welcome text.
      result: () => scope.result.get() as Result | undefined,
      showType,
      showMore: () => showType('Messages', { rows: pageSize }),
      // Pages count from 1 and offsets from 0: page 3 with 10 per page starts at 20.
      showPage: (page: number) => searchWith({ start: (page - 1) * pageSize }),
    }
  },
  view: (results, scope) => (
    <>
      <Tabs
        tabs={[
          { value: 'All', label: t('Chatpal_All_Results') },
          { value: 'Messages', label: t('Chatpal_Messages_Only') },
        ]}
        value={results.type()}
        onChange={results.showType}
      />
      <PanelBody class="chatpal-results">
        <Show when={!scope.searching()} fallback={<Loading />}>
          <Show when={results.result()} fallback={<p class="pn-empty">{t('Chatpal_Welcome')}</p>}>
            {(result) => (
              <Show
                when={results.type() === 'Messages'}
                fallback={<Overview result={result()} onMore={results.showMore} />}
              >
                <MessagePage result={result()} pageSize={results.pageSize} onPage={results.showPage} />
              </Show>
            )}
          </Show>
        </Show>
      </PanelBody>
    </>
  ),
})

/**
 * Leaves out the heading too if there are no entries. The comma after the type parameter keeps TSX
 * from reading it as a tag.
 */
const Section = <Entry,>(props: { title: string; entries?: Entry[]; children: (entry: Entry) => JSX.Element }) => (
  <Show when={props.entries?.length}>
    <section>
      <h3>{props.title}</h3>
      <ul>
        <For each={props.entries}>{props.children}</For>
      </ul>
    </section>
  </Show>
)

/**
 * More is offered if only some of the messages came along, such as 5 of 12. The notice of no
 * results appears only if none of the three groups reports a `numFound` above 0.
 */
const Overview = (props: { result: Result; onMore: () => void }) => {
  const message = () => props.result.message
  return (
    <>
      <Section title={t('Chatpal_Users')} entries={props.result.user?.docs}>
        {(entry) => <FoundUser {...entry} />}
      </Section>
      <Section title={t('Chatpal_Rooms')} entries={props.result.room?.docs}>
        {(entry) => <FoundRoom {...entry} />}
      </Section>
      <Section title={t('Chatpal_Messages')} entries={message()?.docs}>
        {(entry) => <FoundMessage {...entry} />}
      </Section>
      <Show when={message()?.docs?.length && message()!.docs!.length < (message()!.numFound ?? 0)}>
        <button type="button" class="pn-button" onClick={props.onMore}>
          {t('Chatpal_More')}
        </button>
      </Show>
      <Show when={![message(), props.result.user, props.result.room].some((found) => found?.numFound)}>
        <h3 class="pn-empty">{t('Chatpal_No_Results')}</h3>
      </Show>
    </>
  )
}

const MessagePage = (props: { result: Result; pageSize: number; onPage: (page: number) => void }) => {
  const count = () => props.result.message?.numFound ?? 0
  // The inverse of `showPage`: a start of 20 with 10 per page gives 1 + 2 = 3. A missing start
  // counts as the first page.
  const page = () => 1 + (props.result.message?.start ?? 0) / props.pageSize
  // Rounds up for a last page that is not full: 25 hits make 3 pages of 10.
  const pages = () => Math.ceil(count() / props.pageSize)
  const title = () => (count() === 1 ? t('Chatpal_one_search_result') : t('Chatpal_search_results', String(count())))
  return (
    <Show when={count() > 0} fallback={<h3 class="pn-empty">{t('Chatpal_no_search_results')}</h3>}>
      <Section title={title()} entries={props.result.message?.docs}>
        {(entry) => <FoundMessage {...entry} />}
      </Section>
      <div class="chatpal-pages">
        <Show when={page() > 1}>
          <button type="button" class="pn-button pn-button--small" onClick={() => props.onPage(page() - 1)}>
            {t('Previous')}
          </button>
        </Show>
        <span>{t('Chatpal_search_page_of', String(page()), String(pages()))}</span>
        <Show when={page() < pages()}>
          <button type="button" class="pn-button pn-button--small" onClick={() => props.onPage(page() + 1)}>
            {t('Next')}
          </button>
        </Show>
      </div>
    </Show>
  )
}

const SuggestionItem = template('ChatpalSuggestionItemTemplate', {
  setup: (suggestion: Suggestion) => {
    if (suggestion.type === 'link') suggestion.action = () => void console.log('A link was suggested, not a search')
    return {}
  },
  view: (_, suggestion) => (
    <>
      <span class="pn-line">{suggestion.text}</span>
      <span class="chatpal-hint">
        {t('Chatpal_run_search')}
        <Icon name="chatpal-enter" />
      </span>
    </>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    ChatpalSearchResultTemplate: typeof Results
    ChatpalSuggestionItemTemplate: typeof SuggestionItem
  }
}
