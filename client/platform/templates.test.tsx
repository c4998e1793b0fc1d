import { expect, test, vi } from 'vitest'
import { flush, ReactiveVar } from './reactivity'
import { drawAtEnd, extend, Include, type Instance, instanceOf, template, templatesFrom, within } from './templates'

test('new data reaches a drawn template without building it anew', () => {
  const setup = vi.fn((data: { title: string }) => ({ shout: () => data.title.toUpperCase() }))
  template('card', { setup, view: (card) => <p class="card">{card.shout()}</p> })
  const title = new ReactiveVar('one')
  template('frame', { view: () => <Include name="card" data={{ title: title.get() }} /> })
  const remove = drawAtEnd('frame')
  const element = document.querySelector('.card')!
  expect(element.textContent).toBe('ONE')
  title.set('two')
  flush()
  expect(element.textContent).toBe('TWO')
  expect(element.isConnected).toBe(true)
  expect(setup).toHaveBeenCalledOnce()
  remove()
  expect(document.querySelector('.card')).toBeNull()
})

test('a template can come with a module that is fetched when somebody wants to see it', async () => {
  const load = vi.fn(async () => template('rare', { view: () => <p class="rare" /> }))
  templatesFrom(load, ['rare'])
  expect(load).not.toHaveBeenCalled()
  template('place', { view: () => <Include name="rare" otherwise={<p class="unknown" />} /> })
  const remove = drawAtEnd('place')
  expect(document.querySelector('.unknown')).toBeNull()
  await vi.waitFor(() => expect(document.querySelector('.rare')).not.toBeNull())
  remove()
})

test('another feature replaces the view, adds members and hears of the life of a template', () => {
  template('greeting', { setup: () => ({ word: () => 'Hello', name: () => 'Ann' }), view: (it) => <b>{it.word()}</b> })
  const life: string[] = []
  extend('greeting', {
    view: (it) => (
      <i class="greeting">
        {it.word()} {it.name()}
      </i>
    ),
    members: (earlier) => ({ word: () => `${earlier.word()},` }),
    created: () => life.push('created'),
    drawn: (instance: Instance) => life.push(`drawn ${instance.element?.isConnected}`),
    removed: () => life.push('removed'),
  })
  const remove = drawAtEnd('greeting')
  flush()
  expect(document.querySelector('.greeting')?.textContent).toBe('Hello, Ann')
  remove()
  expect(life).toEqual(['created', 'drawn true', 'removed'])
})

test('a clicked element leads to its data and to the templates around it', () => {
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
          const row = instanceOf(element)
          clicked.push(`${row?.data.id} in ${row?.parent?.data.title} of ${data.title}`)
        })}
      >
        <Include name="row" data={{ id: 'a' }} />
        <Include name="row" data={{ id: 'b' }} />
      </ul>
    ),
  })
  const remove = drawAtEnd('list', { title: 'rooms' })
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
        <Include name="late" otherwise="not found" />
      </main>
    ),
  })
  const remove = drawAtEnd('page')
  expect(document.querySelector('main')?.textContent).toBe('not found')
  template('late', { view: () => 'here' })
  flush()
  expect(document.querySelector('main')?.textContent).toBe('here')
  remove()
})

test('a template that breaks when the data change keeps what it showed, and keeps nothing from the others', () => {
  const reported = vi.spyOn(window, 'reportError').mockImplementation(() => {})
  const user = new ReactiveVar<{ name?: string }>({ name: 'Ann' })
  template('fragile', { view: () => <p class="fragile">{user.get().name!.toUpperCase()}</p> })
  template('sound', { view: () => <p class="sound">{user.get().name ?? 'nobody'}</p> })
  const remove = [drawAtEnd('fragile'), drawAtEnd('sound')]
  const shown = (name?: string) => {
    user.set({ name })
    flush()
    return ['.fragile', '.sound'].map((place) => document.querySelector(place)?.textContent)
  }
  expect(shown()).toEqual(['ANN', 'nobody'])
  expect(reported).toHaveBeenCalledOnce()
  expect(shown('Ben')).toEqual(['BEN', 'Ben'])
  for (const end of remove) end()
})
