/*
 * Draws the emoji picker: a search field, a tone selector, a button for each section and the list
 * of emoji. Cells are built as HTML strings and put into the list in chunks, most of them only
 * when they come near, while one handler on the list serves all clicks. The search text, the
 * current section and the selected cell are reactive. A new search or tone redraws the cells and
 * then resets the selection, and scrolling updates the section. The focus can stay in the search
 * field while the arrow keys move the selection.
 */
import { createMemo, createSignal, createUniqueId, For, Show } from 'solid-js'
import { type EmojiPackage, emoji } from '../../foundation/chat/emoji'
import { type IconName, outsideIcon } from '../../foundation/icons'
import { t } from '../../foundation/language/texts'
import { isComposing } from '../../platform/composing'
import { escapeHTML, filledWith } from '../../platform/markup'
import { afterFlush, autorun, ReactiveVar } from '../../platform/reactivity'
import { localStore } from '../../platform/storage'
import { template, whenDrawn, within } from '../../platform/templates'
import { TextField } from '../../shell/forms/TextField'
import { Icon } from '../../shell/look/Icon'
import { admit } from '../text/gate'
import './picker.css'

/**
 * A section that is missing here gets an icon named after its key instead.
 */
const icons: Record<string, IconName> = { recent: 'clock', parlonet: 'star', people: 'emoji', flags: 'flag' }

const toneKey = 'emoji.tone'
/** Skin tone from 1 (lightest) to 5. 0 is the default yellow. */
const tone = new ReactiveVar(Number(localStore.get(toneKey)) || 0)

/**
 * The variable redraws the open picker, and the stored value is read when this module loads the
 * next time.
 */
const chooseTone = (chosen: number) => {
  tone.set(chosen)
  localStore.set(toneKey, String(chosen))
}

/** A hand in the given tone: a label that needs no translation. */
const hand = (tone: number) => (tone > 0 ? `✋${String.fromCodePoint(0x1f3fa + tone)}` : '✋')

/**
 * Depends on `emoji.changed`, so whatever draws from this list is drawn again when a package
 * changes.
 */
const packages = () => {
  emoji.changed.depend()
  return Object.values(emoji.packages)
}

/** The sections of all packages, in their requested order. */
const sections = () => {
  const list: EmojiPackage['emojiCategories'] = []
  for (const { emojiCategories, categoryIndex = list.length } of packages()) {
    // The index counts in the list built so far: [x] at index 1 turns [a, b] into [a, x, b].
    // Without an index, the default is the current length, which appends.
    list.splice(categoryIndex, 0, ...emojiCategories)
  }
  return list
}

/**
 * Gives one HTML string for each emoji. With tone 3, `wave` becomes `wave_tone3` if the package
 * lists it as toned, and other names stay plain. A name without a drawing is left out, so it
 * cannot leave an empty cell.
 */
const drawCells = (names: string[], { toneList, renderPicker }: EmojiPackage) =>
  names.flatMap((plain) => {
    const name = tone.get() > 0 && Object.hasOwn(toneList, plain) ? `${plain}_tone${tone.get()}` : plain
    const drawn = renderPicker(`:${name}:`)
    return drawn ? `<li class="emoji-picker-item" role="option" data-emoji="${escapeHTML(name)}">${drawn}</li>` : []
  })

/**
 * Several packages may add to the same section, and those that do not know the key add nothing.
 */
const drawSection = (key: string) => packages().flatMap((set) => drawCells(set.emojisByCategory[key] ?? [], set))

/** Recently used emoji also appear in a section of their own. */
const drawFound = (text: string) =>
  packages()
    .filter((set) => set !== emoji.packages.base)
    .flatMap((set) => {
      // Only the names are put in lower case here, so `text` has to arrive that way, as `words`
      // gives it.
      const names = Object.values(set.emojisByCategory).flat()
      return drawCells(
        names.filter((name) => name.toLowerCase().includes(text)),
        set,
      )
    })

/**
 * Positions can be fractions of a pixel, so they are not compared for equality.
 */
const sameColumn = (a: Element, b: Element) =>
  Math.abs(a.getBoundingClientRect().left - b.getBoundingClientRect().left) < 1

/** Which cell an arrow key leads to. */
const arrows: Record<string, (cells: HTMLElement[], at: number) => HTMLElement | undefined> = {
  // Before the first and after the last cell this is undefined, and `press` then keeps the
  // selection where it is.
  ArrowLeft: (cells, at) => cells[at - 1],
  ArrowRight: (cells, at) => cells[at + 1],
  // Takes the nearest earlier cell of the column, which also skips rows too short to reach it and
  // crosses from one section into another.
  ArrowUp: (cells, at) => cells.slice(0, at).findLast((cell) => sameColumn(cell, cells[at])),
  ArrowDown: (cells, at) => cells.slice(at + 1).find((cell) => sameColumn(cell, cells[at])),
}
/**
 * Where the text runs from right to left, the next cell is on the left.
 */
const turned: Record<string, string> = { ArrowLeft: 'ArrowRight', ArrowRight: 'ArrowLeft' }

const Picker = template('emojiPicker', {
  setup: (data: { pick: (name: string) => void }, instance) => {
    const id = createUniqueId()
    const text = new ReactiveVar('')
    const section = new ReactiveVar('')
    // Holds the element itself, so it is outdated once the cells are drawn anew and has to be set
    // again then.
    const active = new ReactiveVar<HTMLElement | undefined>(undefined)
    const list = () => document.getElementById(id)
    // The picture of a custom emoji, inside its cell, has a `data-emoji` too.
    const cells = () => [...list()!.querySelectorAll<HTMLElement>('.emoji-picker-item')]
    const parts = () => [...list()!.querySelectorAll<HTMLElement>('[data-section]')]

    // Moves the selection and clears the old mark first, so that at most one cell is marked.
    // Without a cell it only clears.
    const activate = (cell: HTMLElement | undefined) => {
      active.get()?.removeAttribute('aria-selected')
      active.set(cell)
      if (!cell) return
      // The search field refers to the selected cell by its id, so a cell gets one when it is
      // first selected and keeps it.
      cell.id ||= createUniqueId()
      cell.ariaSelected = 'true'
      cell.scrollIntoView({ block: 'nearest' })
    }

    const follow = () => {
      // A last scroll event may come after the picker has closed.
      if (!list()) return
      const edge = list()!.getBoundingClientRect().top + 8
      // The last section that begins at or above the edge. With the list at 100 the edge is 108,
      // so of sections at -200, 104 and 400 the second is current. During a search there are no
      // sections, and no button is pressed.
      const part = parts().findLast((part) => part.getBoundingClientRect().top <= edge)
      section.set(part?.dataset.section ?? '')
    }

    const partOf = (key: string) => parts().find((part) => part.dataset.section === key)

    // Colons are dropped, so that a name typed as `:wave:` is found too. An empty result means
    // that nobody is searching.
    const words = () => text.get().replaceAll(':', '').trim().toLowerCase()
    // A new search or tone draws the cells anew, and the place in the list is theirs.
    autorun(() => {
      // Text and tone have to be read here, while the function runs, to be tracked. The callback
      // below runs later.
      const isSearch = words() !== ''
      tone.get()
      whenDrawn(() => {
        // A search selects its first result, so that Enter picks it at once. Otherwise nothing is
        // selected, and Enter does nothing.
        activate(isSearch ? cells()[0] : undefined)
        follow()
      })
    })

    whenDrawn(() => {
      // With no recent emoji, start at the first non-empty section.
      cells()[0].closest('[data-section]')!.scrollIntoView({ block: 'start' })
      follow()
    })

    return {
      id,
      text: () => text.get(),
      words,
      section: () => section.get(),
      active: () => active.get()?.id,
      look: (written: string) => text.set(written),
      follow,

      show(key: string) {
        // A search has replaced the sections, so the text must be empty before there is one to
        // scroll to.
        text.set('')
        // Whoever types now looks for an emoji, and the arrow keys begin in this section. On a touch screen, the keyboard
        // would cover it.
        if (matchMedia('(hover: hover)').matches) instance.element!.querySelector('input')!.focus()
        // The section may only exist once the change of the text has been drawn.
        afterFlush(() => {
          // With nothing selected, the next arrow key starts from the section that `follow` finds.
          activate(undefined)
          partOf(key)!.scrollIntoView({ block: 'start' })
          follow()
        })
      },

      pick: within('[data-emoji]', (_, cell) => data.pick(cell.dataset.emoji!)),

      // Handles Enter and the arrow keys. Other keys, and Enter without a selection, return before
      // `preventDefault` and keep their usual effect in the search field.
      press(event: KeyboardEvent) {
        if (isComposing(event)) return
        const cell = active.get()
        if (event.key === 'Enter' && cell) data.pick(cell.dataset.emoji!)
        else if (event.key in arrows) {
          const all = cells()
          const key = getComputedStyle(list()!).direction === 'rtl' ? (turned[event.key] ?? event.key) : event.key
          // Falls back to the very first cell during a search, when there is no current section,
          // and when the section is empty.
          const first = partOf(section.get())?.querySelector<HTMLElement>('.emoji-picker-item') ?? all[0]
          // The first arrow key selects a starting cell, whatever its direction. Later ones move
          // from there and stay put at an end.
          activate(cell ? (arrows[key](all, all.indexOf(cell)) ?? cell) : first)
        } else return
        // Keeps the arrow keys from also moving the cursor in the search text.
        event.preventDefault()
      },
    }
  },
  view: (picker) => (
    <div class="emoji-picker">
      <div class="emoji-top">
        <TextField
          small
          icon="magnifier"
          class="js-emojipicker-search"
          value={picker.text()}
          placeholder={t('Search')}
          autocomplete="off"
          role="combobox"
          aria-label={t('Search')}
          aria-expanded="true"
          aria-controls={picker.id}
          aria-activedescendant={picker.active()}
          onChange={picker.look}
          onKeyDown={picker.press}
        />
        <Tones />
      </div>
      <div class="filter-list">
        <For each={sections()}>
          {({ key, i18n }) => (
            <button
              type="button"
              class="pn-tool filter-item"
              title={t(i18n)}
              aria-label={t(i18n)}
              aria-pressed={picker.section() === key}
              onClick={() => picker.show(key)}
            >
              <Icon name={icons[key] ?? outsideIcon(`emoji-${key}`)} />
            </button>
          )}
        </For>
      </div>
      <div
        id={picker.id}
        class="emojis"
        role="listbox"
        tabIndex={-1}
        aria-label={t('Emoji')}
        onScroll={picker.follow}
        onClick={picker.pick}
      >
        <Show when={!picker.words()} fallback={<Cells cells={drawFound(picker.words())} />}>
          <For each={sections()}>
            {({ key, i18n }) => (
              <div data-section={key} role="group" aria-label={t(i18n)}>
                <div class="emoji-list-category" aria-hidden="true">
                  {t(i18n)}
                </div>
                <Cells cells={drawSection(key)} />
              </div>
            )}
          </For>
        </Show>
      </div>
    </div>
  ),
})

/** In chunks of five rows. */
const Cells = (props: { cells: string[] }) => {
  const parts = createMemo(() => {
    const { cells } = props
    // A hundred cells make chunks of 45, 45 and 10. No cells make no chunk, and the message about
    // an empty result appears instead.
    return Array.from({ length: Math.ceil(cells.length / 45) }, (_, part) => cells.slice(part * 45, (part + 1) * 45))
  })
  return (
    <For each={parts()} fallback={<p class="emoji-list-empty">{t('No_emojis_found')}</p>}>
      {(cells, at) => <Rows cells={cells} atOnce={at() === 0} />}
    </For>
  )
}

/** Empty until it comes near: with thousands of custom emoji, the picker would open late. */
const Rows = (props: { cells: string[]; atOnce: boolean }) => {
  let list!: HTMLUListElement
  const [isNear, setNear] = createSignal(props.atOnce)
  // The first chunk of each list is filled straight away, so that every section has something to
  // show and to select.
  if (!props.atOnce) {
    whenDrawn(() => {
      // Looked up only after drawing, because the element has no scrolling ancestor before it is
      // in the page.
      const root = list.closest('.emojis')
      const view = new IntersectionObserver(
        ([{ isIntersecting }]) => {
          // An observer also reports once when it starts, even if the element is far away.
          if (!isIntersecting) return
          // A chunk is filled once and stays filled, so there is nothing left to watch.
          view.disconnect()
          setNear(true)
        },
        { root, rootMargin: '600px' },
      )
      view.observe(list)
    })
  }
  return (
    <ul
      ref={(element) => {
        list = element
        // Filled again when the cells or `isNear` change. `--count` gives the stylesheet the
        // number of cells even while there are none inside.
        filledWith(() => (isNear() ? admit(props.cells.join('')) : ''))(element)
      }}
      class="emoji-list"
      style={{ '--count': props.cells.length }}
      role="presentation"
    />
  )
}

/** The skin tone selector. */
const Tones = () => {
  let swatch!: HTMLButtonElement
  const [open, setOpen] = createSignal(false)
  const choose = (chosen: number) => {
    chooseTone(chosen)
    // Comes before closing, which removes the clicked button and would take the focus with it.
    swatch.focus()
    setOpen(false)
  }
  return (
    <div class="change-tone">
      <button
        ref={swatch}
        type="button"
        class="pn-tool"
        aria-label={hand(tone.get())}
        aria-expanded={open()}
        onClick={() => setOpen(!open())}
      >
        <span class={`tone-${tone.get()}`} />
      </button>
      <Show when={open()}>
        <div class="tone-selector">
          <For each={[0, 1, 2, 3, 4, 5]}>
            {(value) => (
              <button type="button" class="pn-tool" aria-label={hand(value)} onClick={() => choose(value)}>
                <span class={`tone-${value}`} />
              </button>
            )}
          </For>
        </div>
      </Show>
    </div>
  )
}

declare module '../../platform/templates' {
  interface Templates {
    emojiPicker: typeof Picker
  }
}
