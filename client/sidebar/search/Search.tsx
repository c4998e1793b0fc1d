/*
 * Draws the search field and its results as a combobox: the focus stays in the field while `place`
 * marks the current row. Each input shows matches among the user's own rooms at once, then adds
 * what the server finds. Keyboard and mouse both end in a click on the row's link, and that click
 * closes the search as it bubbles up to the list. Rows come from other templates, so `Option`
 * gives them their listbox roles afterwards.
 */
import { children, createRenderEffect, createUniqueId, For, type JSX, mergeProps, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { isComposing } from '../../platform/composing'
import { isDesktop } from '../../platform/host'
import { computed, ReactiveVar } from '../../platform/reactivity'
import { latest } from '../../platform/requests'
import { Include, template, within } from '../../platform/templates'
import { Icon } from '../../shell/look/Icon'
import { borrowFocus } from '../../shell/overlays/focus'
import { takeFocus } from '../../shell/overlays/keptKeys'
import { goOnWriting } from '../../shell/overlays/writing'
import { Loading } from '../../shell/widgets/Loading'
import { ToolButton } from '../../shell/widgets/ToolButton'
import { type Found, findOthers, findOwn, maxResults, ownRooms, parseQuery } from './findRooms'
import './search.css'
import { toolbarSearch } from './toolbarSearch'

/** Debounce for server searches, in ms. */
const pause = 500

/**
 * The hint in the placeholder is shown only in the desktop app, and names the key that fits the
 * system.
 */
const keys = !isDesktop ? '' : navigator.userAgent.includes('Mac') ? ' (⌘+K)' : ' (⌃+K)'

const Toolbar = template('toolbar', {
  setup: (_: object, instance) => {
    // The list uses this id itself and its rows add their index, as in `id-0`, which is how the
    // field points to the current option.
    const id = createUniqueId()
    const found = new ReactiveVar<Found[]>([])
    const place = new ReactiveVar(0)
    const rooms = computed(ownRooms)
    const others = latest(findOthers, pause)
    /** The server's last results. Those that still match stay until the next reply. */
    let fromServer: Found[] = []
    // Exists only while there are results. `press` makes sure of that before it moves or chooses.
    const option = () => document.getElementById(`${id}-${place.get()}`)!

    const look = async (text: string) => {
      const query = parseQuery(text)
      const own = findOwn(query, rooms())
      // Other text means other results, so the list returns to its top and marks the first row.
      document.getElementById(id)!.scrollTop = 0
      place.set(0)
      // The user's own rooms already fill the list, so the server isn't asked and a waiting search
      // is dropped.
      if (own.length === maxResults) {
        found.set(own)
        return others.drop()
      }
      // Earlier server results are matched against the new text to bridge the wait. With "xy"
      // answered by `xylophones`, typing "xyl" keeps that row. Rooms with the same type and name
      // as an own room are left out, so none is listed twice.
      found.set([
        ...own,
        ...findOwn(query, fromServer).filter((room) => !own.some(({ t, name }) => t === room.t && name === room.name)),
      ])
      try {
        fromServer = await others.run(query, own)
        // Appended, so that the row the user is about to pick doesn't move.
        found.set([...own, ...fromServer])
        // The reply may be shorter than the list before it. With the mark at 3 and three results
        // left, it would point past the last row, so it goes back to 0.
        if (place.get() >= found.get().length) place.set(0)
      } catch (error) {
        // The rows already shown stay, so a failed request still leaves the local matches to pick
        // from.
        console.error(error)
      }
    }

    const move = (by: number) => {
      // Wraps at both ends. Going up from row 0 of 5 gives (0 - 1 + 5) % 5 = 4, and adding the
      // length keeps the remainder from turning negative. An empty list would give NaN, which is
      // why `press` checks first.
      place.set((place.get() + by + found.get().length) % found.get().length)
      option().scrollIntoView({ block: 'nearest' })
    }
    // Clicking the link keeps one path for keyboard and mouse, including the closing of the
    // search.
    const choose = () => option().click()
    const commands: Record<string, () => void> = {
      ArrowDown: () => move(1),
      ArrowUp: () => move(-1),
      Enter: choose,
      Tab: choose,
    }

    borrowFocus(
      () => instance.element,
      () => {
        look('')
        takeFocus(instance.element!.querySelector('input'))
        // A room that comes late must not get the words.
        goOnWriting()
      },
    )

    return {
      id,
      found: () => found.get(),
      place: () => place.get(),
      point: within('.sidebar-item', (_, row) => place.set([...row.parentElement!.children].indexOf(row))),
      searching: others.running,
      look,

      press(event: KeyboardEvent) {
        // Escape works at any time, but the other keys need a result. Without one, Tab keeps its
        // normal effect and leaves the field.
        const command = event.key === 'Escape' ? toolbarSearch.close : found.get().length > 0 && commands[event.key]
        // Enter may be confirming text in an input method, and Shift+Tab should still move the
        // focus backwards, so neither may choose a room.
        if (!command || isComposing(event) || event.shiftKey) return
        event.preventDefault()
        // The surrounding drawer also handles Escape.
        event.stopPropagation()
        command()
      },

      // Closes the search when the focus really moves elsewhere. `relatedTarget` is null when
      // nothing else receives it, which counts as leaving as long as the page has the focus.
      leave({ relatedTarget }: FocusEvent) {
        // The focus will return if it went to another window or to a room's menu.
        const isBorrowed = !document.hasFocus() || (relatedTarget as Element | null)?.closest('.pn-popover')
        if (!isBorrowed) toolbarSearch.close()
      },
    }
  },
  // The note below the list appears only without results: a loading sign while the server is being
  // asked, and the empty message only after that.
  view: (search) => (
    <>
      <form class="toolbar-search" role="search" onSubmit={(event) => event.preventDefault()}>
        <span class="pn-input__icon">
          <Icon name="magnifier" />
        </span>
        <input
          class="pn-input__element"
          placeholder={t('Search') + keys}
          autocomplete="off"
          role="combobox"
          aria-label={t('Search')}
          aria-autocomplete="list"
          aria-expanded={search.found().length > 0}
          aria-controls={search.id}
          aria-activedescendant={`${search.id}-${search.place()}`}
          onInput={(event) => search.look(event.currentTarget.value)}
          onKeyDown={search.press}
          onClick={() => (toolbarSearch.shortcut = false)}
          onBlur={search.leave}
        />
        <ToolButton icon="cross" label={t('Close')} class="pn-tool--small" onClick={toolbarSearch.close} />
      </form>
      <div
        id={search.id}
        class="search-results-list"
        role="listbox"
        aria-label={t('Search')}
        // The field keeps the focus.
        onMouseDown={(event) => event.preventDefault()}
        onPointerMove={search.point}
        onClick={within('a', toolbarSearch.close)}
      >
        <For each={search.found()}>
          {(record, at) => (
            <Option id={`${search.id}-${at()}`} selected={at() === search.place()}>
              <Include name="toolbarSearchList" data={record} />
            </Option>
          )}
        </For>
      </div>
      <div class="search-results-note" role="status">
        <Show when={search.found().length === 0}>
          <Show when={search.searching()} fallback={<Include name="toolbarSearchListEmpty" />}>
            <Loading />
          </Show>
        </Show>
      </div>
    </>
  ),
})

/**
 * `mergeProps` adds the flag without copying the record, so its fields stay reactive.
 */
const SearchResult = template('toolbarSearchList', {
  view: (_, record: Found) => <Include name="chatRoomItem" data={mergeProps(record, { toolbar: true })} />,
})

const NoSearchResults = template('toolbarSearchListEmpty', {
  view: () => <p>{t('No_results_found')}</p>,
})

/** Turns a row into a listbox option, whichever template rendered it. */
const Option = (props: { id: string; selected: boolean; children: JSX.Element }) => {
  // Resolves the row once and remembers it. Reading `props.children` again for each use could
  // create the row anew.
  const row = children(() => props.children)
  // Runs while rendering, and again whenever the id or the selection changes.
  createRenderEffect(() => {
    // Relies on each row being a single element with a link inside.
    const item = row() as HTMLElement
    // An option may not contain a link, so the link is the option.
    const option = item.querySelector('a')!
    item.role = 'none'
    // The id follows the row's index, so the field still points to the right option after rows
    // have moved.
    option.id = props.id
    option.role = 'option'
    option.ariaSelected = String(props.selected)
  })
  return <>{row()}</>
}

declare module '../../platform/templates' {
  interface Templates {
    toolbar: typeof Toolbar
    toolbarSearchList: typeof SearchResult
    toolbarSearchListEmpty: typeof NoSearchResults
  }
}
