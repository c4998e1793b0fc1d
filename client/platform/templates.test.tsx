/*
 * Draws small templates into the real document and checks what the page shows as data,
 * registrations and extensions change. `drawAtEnd` returns the function that takes the template
 * out again, which the tests call so that their selectors don't find leftovers. After a
 * `ReactiveVar` is set or a template registered late, `flush` applies the update before the page
 * is read. Registrations outlast a test and a name can be taken only once, so each test uses names
 * of its own.
 */
import { expect, test, vi } from 'vitest'
import { catchReportedErrors } from '../../testing/reportedErrors'
import { flush, ReactiveVar } from './reactivity'
import {
  drawAtEnd,
  extend,
  Include,
  type Instance,
  instanceOf,
  type TemplateName,
  template,
  templatesFrom,
  within,
} from './templates'

/** These tests' templates are not among the declared ones. */
const named = (name: string) => name as TemplateName

test('new data reaches a drawn template without building it anew', () => {
  // `shout` reads `data.title` when it is called, not during setup. That is how the new title gets
  // through although setup runs only once.
  const setup = vi.fn((data: { title: string }) => ({ shout: () => data.title.toUpperCase() }))
  template('card', { setup, view: (card) => <p class="card">{card.shout()}</p> })
  const title = new ReactiveVar('one')
  template('frame', { view: () => <Include name={named('card')} data={{ title: title.get() }} /> })
  const remove = drawAtEnd(named('frame'))
  const element = document.querySelector('.card')!
  expect(element.textContent).toBe('ONE')
  title.set('two')
  flush()
  expect(element.textContent).toBe('TWO')
  // The element was looked up before the change. Had the card been built anew, this one would no
  // longer be in the page.
  expect(element.isConnected).toBe(true)
  expect(setup).toHaveBeenCalledOnce()
  remove()
  expect(document.querySelector('.card')).toBeNull()
})

test('a template can come with a module that is fetched when it is first drawn', async () => {
  // The module's only effect is that it registers `rare`, which is what the waiting place needs.
  const load = vi.fn(async () => template('rare', { view: () => <p class="rare" /> }))
  templatesFrom(load, [named('rare')])
  expect(load).not.toHaveBeenCalled()
  template('place', { view: () => <Include name={named('rare')} otherwise={<p class="unknown" />} /> })
  const remove = drawAtEnd(named('place'))
  // The name is already announced by `templatesFrom`, so the fallback for unknown names must not
  // show while the module loads.
  expect(document.querySelector('.unknown')).toBeNull()
  await vi.waitFor(() => expect(document.querySelector('.rare')).not.toBeNull())
  remove()
})

/**
 * Merges `greeting` into the declared templates, so that its name, data and members are
 * type-checked and it needs no `named`.
 */
declare module './templates' {
  interface Templates {
    greeting: Template<{ formal?: boolean }, { word: () => string; name: () => string }>
  }
}

/** Never called: the compiler is what must refuse each line. */
const _mistakes = () => [
  // @ts-expect-error: no such template
  <Include name="greting" />,
  // @ts-expect-error: no such data
  <Include name="greeting" data={{ formel: true }} />,
  // @ts-expect-error: its data are missing
  <Include name="room" />,
  // @ts-expect-error: no such member
  extend('greeting', { members: () => ({ word: () => 'Hi', nmae: () => 'Ben' }) }),
  // @ts-expect-error: the member returns a text
  extend('greeting', { members: () => ({ word: () => 1 }) }),
]
void _mistakes

test('a name is registered once', () => {
  template('only', { view: () => 'first' })
  expect(() => template('only', { view: () => 'second' })).toThrow('registered twice')
})

test('another feature replaces the view, adds members and hooks into the lifecycle of a template that loads later', () => {
  const life: string[] = []
  extend('greeting', {
    view: (it) => (
      <i class="greeting">
        {it.word()} {it.name()}
        {it.mark}
      </i>
    ),
    // `earlier` holds the members from `setup`, so `Hello` becomes `Hello,` here. The replaced
    // view then adds the name and the mark, which gives `Hello, Ann!`.
    members: (earlier) => ({ word: () => `${earlier.word()},` }),
    addedMembers: () => ({ mark: '!' }),
    created: () => life.push('created'),
    drawn: (instance: Instance) => life.push(`drawn ${instance.element?.isConnected}`),
    removed: () => life.push('removed'),
  })
  // Registered only after `extend`, so the extension has to wait for its template. The `<b>` view
  // must not appear.
  template('greeting', { setup: () => ({ word: () => 'Hello', name: () => 'Ann' }), view: (it) => <b>{it.word()}</b> })
  const remove = drawAtEnd('greeting')
  flush()
  expect(document.querySelector('.greeting')?.textContent).toBe('Hello, Ann!')
  remove()
  expect(life).toEqual(['created', 'drawn true', 'removed'])
})

test('a clicked element leads to its data and to the templates around it', () => {
  // While this is false a row draws only its span. Turning it on puts a new element in front,
  // which must lead to its row just like those from the first drawing.
  const open = new ReactiveVar(false)
  template('row', {
    view: (_, data: { id: string }) => (
      <>
        {open.get() && <em>more</em>}
        <span class="js-open">{data.id}</span>
      </>
    ),
  })
  const clicked: string[] = []
  template('list', {
    view: (_, data: { title: string }) => (
      <ul
        onClick={within('.js-open', (_event, element) => {
          // The row comes from the clicked element, while `data` belongs to the list around it.
          // Both `row.parent` and the closure must therefore give the title `rooms`.
          const row = instanceOf(element)
          clicked.push(`${row?.data.id} in ${row?.parent?.data.title} of ${data.title}`)
        })}
      >
        <Include name={named('row')} data={{ id: 'a' }} />
        <Include name={named('row')} data={{ id: 'b' }} />
      </ul>
    ),
  })
  const remove = drawAtEnd(named('list'), { title: 'rooms' })
  document.querySelectorAll<HTMLElement>('.js-open')[1]!.click()
  expect(clicked).toEqual(['b in rooms of rooms'])
  open.set(true)
  flush()
  expect(instanceOf(document.querySelector('em'))?.data.id).toBe('a')
  remove()
})

test('an unknown name draws what the includer gives for it, until the template arrives', () => {
  template('page', {
    view: () => (
      <main>
        <Include name={named('late')} otherwise="not found" />
      </main>
    ),
  })
  const remove = drawAtEnd(named('page'))
  expect(document.querySelector('main')?.textContent).toBe('not found')
  // No data change here: the registration alone must make the waiting `Include` draw again.
  template('late', { view: () => 'here' })
  flush()
  expect(document.querySelector('main')?.textContent).toBe('here')
  remove()
})

test('a template that breaks when the data change keeps what it showed, and does not affect the others', () => {
  const reported = catchReportedErrors()
  const user = new ReactiveVar<{ name?: string }>({ name: 'Ann' })
  // Throws when the name is undefined, which is the failure that this test needs.
  template('fragile', { view: () => <p class="fragile">{user.get().name!.toUpperCase()}</p> })
  template('sound', { view: () => <p class="sound">{user.get().name ?? 'nobody'}</p> })
  const remove = [drawAtEnd(named('fragile')), drawAtEnd(named('sound'))]
  const shown = (name?: string) => {
    user.set({ name })
    flush()
    return ['.fragile', '.sound'].map((place) => document.querySelector(place)?.textContent)
  }
  // The fragile template fails on the missing name and keeps `ANN`, while the sound one moves on
  // to `nobody`.
  expect(shown()).toEqual(['ANN', 'nobody'])
  expect(reported).toHaveBeenCalledOnce()
  // The failed run must not end the template's link to `user`, or it would still show `ANN` here.
  expect(shown('Ben')).toEqual(['BEN', 'Ben'])
  for (const end of remove) end()
})
