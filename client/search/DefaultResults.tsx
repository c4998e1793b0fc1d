/*
 * Shows the messages found by a search, and renders a suggestion as plain text. The setup builds a
 * pager on the scope it is given, and the frame and the keyed list in the view both read from that
 * pager. The `searchAll` choice travels through `scope.parentPayload`, not as an argument.
 */
import { Key } from '@solid-primitives/keyed'
import { Show } from 'solid-js'
import type { MessageRecord } from '../foundation/data/records'
import { t } from '../foundation/language/texts'
import { Message } from '../messages/Message'
import '../messages/panel/panelMessages.css'
import { computed } from '../platform/reactivity'
import { template } from '../platform/templates'
import { messageContext } from '../rooms/list/renderContext'
import { Checkbox } from '../shell/forms/Checkbox'
import { ListFrame } from '../shell/lists/ListFrame'
import { foundMessages } from './foundMessages'
import type { Suggestion } from './names'
import type { Scope } from './scope'

const DefaultResults = template('DefaultSearchResultTemplate', {
  setup: (scope: Scope) => {
    const pager = foundMessages(scope)
    const offersGlobal = scope.settings.GlobalSearchEnabled === true
    // The checkbox in the view is drawn ticked, so `searchAll` has to start as true where it is
    // offered. Any setting other than exactly `true` hides the checkbox and starts with false.
    scope.parentPayload.searchAll = offersGlobal
    return {
      pager,
      offersGlobal,
      setGlobal(searchAll: boolean) {
        // Written before the reload, which could otherwise ask with the old choice.
        scope.parentPayload.searchAll = searchAll
        pager.reload()
      },
    }
  },
  view: ({ pager, offersGlobal, setGlobal }) => (
    <>
      <Show when={offersGlobal}>
        <div class="search-options">
          <Checkbox id="global-search" label={t('Global_Search')} value onChange={setGlobal} />
        </div>
      </Show>
      <ListFrame of={{ pager, label: t('Search_Messages') }}>
        <ul class="panel-messages" aria-label={t('Search_Messages')}>
          <Key each={pager.messages()} by="_id">
            {(message) => <FoundMessage message={message()} />}
          </Key>
        </ul>
      </ListFrame>
    </>
  ),
})

const FoundMessage = (props: { message: MessageRecord }) => {
  // Results can come from different rooms, so each message gets the context of its own room. The
  // fixed props follow the spread in the JSX and win over equal names in it.
  const context = computed(() => messageContext(props.message.rid))
  return (
    <Message
      {...context()}
      msg={props.message}
      groupable={false}
      templatePrefix="search-"
      customClass="search"
      context="search"
      timeAgo
    />
  )
}

const DefaultSuggestion = template('DefaultSuggestionItemTemplate', {
  view: (_, suggestion: Suggestion) => <span class="default-suggestion pn-line">{suggestion.text}</span>,
})

declare module '../platform/templates' {
  interface Templates {
    DefaultSearchResultTemplate: typeof DefaultResults
    DefaultSuggestionItemTemplate: typeof DefaultSuggestion
  }
}
