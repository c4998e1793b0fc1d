import { For } from 'solid-js'
import { computed, ReactiveVar } from '../../platform/reactivity'
import { Checkbox } from '../../shell/forms/Checkbox'

/** All is ticked at first. */
export const createTicks = () => {
  const unticked = new ReactiveVar(new Set<object>())
  return {
    has: (entry: object) => !unticked.get().has(entry),
    set(entries: object[], ticked: boolean) {
      const changed = unticked.get()
      for (const entry of entries) changed[ticked ? 'delete' : 'add'](entry)
      unticked.set(changed)
    },
  }
}

interface Props<Entry> {
  title: string
  entries: Entry[]
  ticks: ReturnType<typeof createTicks>
  label: (entry: Entry) => string
  notes: (entry: Entry) => (string | false | undefined)[]
}

/** In pixels: a line for the label and one for its notes. */
const rowHeight = 48
const rowsInView = 10
/** Drawn beyond each edge, so that Tab finds the next box. */
const spareRows = 6

/** Entries with a tick box each. It draws only those in view: an export may hold tens of thousands. */
export const TickList = <Entry extends object>(props: Props<Entry>) => {
  const scrolled = new ReactiveVar(0)
  const entries = computed(() => props.entries)
  const first = computed(() => Math.max(0, Math.floor(scrolled.get() / rowHeight) - spareRows))
  return (
    <section class="tick-list" aria-label={props.title}>
      <h2>{props.title}</h2>
      <div
        class="tick-list__scroll"
        style={{ 'max-height': `${rowsInView * rowHeight}px`, '--row-height': `${rowHeight}px` }}
        onScroll={(event) => scrolled.set(event.currentTarget.scrollTop)}
      >
        <ul style={{ height: `${entries().length * rowHeight}px`, 'padding-top': `${first() * rowHeight}px` }}>
          <For each={entries().slice(first(), first() + rowsInView + 2 * spareRows)}>
            {(entry) => (
              <li title={props.label(entry)}>
                <Checkbox
                  label={props.label(entry)}
                  description={props
                    .notes(entry)
                    .flatMap((note) => (note ? `(${note})` : []))
                    .join(' ')}
                  value={props.ticks.has(entry)}
                  onChange={(ticked) => props.ticks.set([entry], ticked)}
                />
              </li>
            )}
          </For>
        </ul>
      </div>
    </section>
  )
}
