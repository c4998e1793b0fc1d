/*
 * Asks the server which search provider is active, then builds the search panel around it. Once
 * the provider is known, one scope is created for the room and handed both to the search box and
 * to the provider's result view, so the two work on shared state. The box supplies the typed text,
 * the suggestions and the key handlers, while the field and the popup display them and pass events
 * back.
 */
import { createUniqueId, Match, Show, Switch } from 'solid-js'
import { outsideIcon } from '../foundation/icons'
import { t } from '../foundation/language/texts'
import { Markup } from '../platform/markup'
import { ReactiveVar } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { Include, template } from '../platform/templates'
import type { RoomPanelData } from '../rooms/roomPanel'
import { TextField } from '../shell/forms/TextField'
import { Loading } from '../shell/widgets/Loading'
import { Panel } from '../shell/widgets/Panel'
import { PopupList } from '../shell/widgets/PopupList'
import type { Provider } from './names'
import { createScope } from './scope'
import './search.css'
import { createSearchBox } from './searchBox'

/** Hosts the server's search provider, which names the views for its results and suggestions. */
const SearchPanel = template('ParlonetSearch', {
  setup: (_: RoomPanelData) => {
    /** Null once the server has answered that none is active. */
    const provider = new ReactiveVar<Provider | null | undefined>(undefined)
    // A failed call ends like an answer without a provider: `null`, which replaces the loading
    // sign with the error text. While the value is `undefined`, neither Match applies and the
    // fallback stays.
    realtime.call('parlonetSearch.getProvider').then(
      (active) => provider.set(active || null),
      () => provider.set(null),
    )
    return { provider: () => provider.get() }
  },
  // `keyed` hands the provider itself to the child, and builds `Search` anew if another provider
  // object is set.
  view: (panel, data) => (
    <Switch fallback={<Loading />}>
      <Match when={panel.provider()} keyed>
        {(provider) => <Search rid={data.rid} provider={provider} />}
      </Match>
      <Match when={panel.provider() === null}>
        <p class="pn-empty parlonet-search-error" role="alert">
          {t('Search_current_provider_not_active')}
        </p>
      </Match>
    </Switch>
  ),
})

/**
 * The body runs once, so the scope and the box keep the room and the provider they were created
 * with.
 */
const Search = (props: { rid: string; provider: Provider }) => {
  const scope = createScope(props.rid, props.provider)
  const box = createSearchBox(scope, props.provider)
  // Unique per panel, as the field refers to the popup and its items by id.
  const list = createUniqueId()
  // Without suggestions the popup is not in the page, so `aria-controls` is dropped as well. The
  // active index may be 0, hence the comparison with `undefined` in the view: index 0 gives the
  // list's id followed by `-0`.
  const isOpen = () => box.suggestions().length > 0
  return (
    <Panel class="parlonet-search-tab">
      <search class="search-form" data-provider={props.provider.key}>
        <Show when={props.provider.description}>
          {(description) => <Markup class="search-form__title" html={t(description())} />}
        </Show>
        <TextField
          id="message-search"
          name="message-search"
          role="combobox"
          icon={outsideIcon(props.provider.icon)}
          placeholder={t('Search_Messages')}
          aria-label={t('Search_Messages')}
          aria-expanded={isOpen()}
          aria-controls={isOpen() ? list : undefined}
          aria-activedescendant={box.active() === undefined ? undefined : `${list}-${box.active()}`}
          autocomplete="off"
          enterkeyhint="search"
          autofocus
          verbatim
          value={box.typed()}
          onChange={box.type}
          onKeyDown={box.onKeyDown}
          onKeyUp={box.onKeyUp}
        />
        <Show when={isOpen()}>
          <PopupList
            id={list}
            label={t('Search_Messages')}
            items={box.suggestions()}
            selected={box.active()}
            onPoint={box.highlight}
            onClick={box.choose}
          >
            {(suggestion) => <Include name={props.provider.suggestionItemTemplate} data={suggestion} />}
          </PopupList>
        </Show>
      </search>
      <Include name={props.provider.resultTemplate} data={scope} />
    </Panel>
  )
}

declare module '../platform/templates' {
  interface Templates {
    ParlonetSearch: typeof SearchPanel
  }
}
