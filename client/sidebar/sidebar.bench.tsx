/*
 * Measures what the sidebar costs with many rooms, as ratios between two pieces of work instead of
 * plain times, which would depend on the machine. Each figure signs in, fills the shared store,
 * draws the real sidebar with its styles and cleans up again, since layout is part of the cost and
 * the next figure uses the same document and session.
 */
import { render } from 'solid-js/web'
import { subscriptions } from '../../testing/manyRooms'
import { figure, sideBySide } from '../../tools/figures'
import { registerRoomTypes } from '../foundation/chat/builtInRoomTypes'
import { ChatSubscription } from '../foundation/data/collections'
import { accounts } from '../platform/accounts'
import { flush, session } from '../platform/reactivity'
import { Include } from '../platform/templates'
import drawer from '../shell/drawer/drawer.css?inline'
import look from '../shell/look/look.css?inline'
import './Sidebar'
import sidebar from './sidebar.css?inline'

/** Draws what has changed, and lays it out. */
const show = () => {
  // First the list is measured, then its rows are drawn.
  flush()
  flush()
  return document.body.offsetHeight
}

/**
 * Returns the function that removes the sidebar again, so `draw()()` is one full cycle of drawing
 * and removal. The count of list items guards against measuring an empty list.
 */
const draw = () => {
  const place = document.body.appendChild(document.createElement('div'))
  place.id = 'parlonet'
  place.style.cssText = 'position: fixed; inset: 0'
  const dispose = render(() => <Include name="sideNav" />, place)
  show()
  if (place.querySelectorAll('li').length < 20) throw new Error('The rooms are missing')
  return () => {
    dispose()
    place.remove()
    flush()
  }
}

/** The store holds one account's rooms at a time, so each case is measured against the same baseline. */
const text = JSON.stringify(subscriptions)
const cost = (work: () => void) => sideBySide(work, () => JSON.parse(text))

/**
 * The login is stored before the accounts start, so that they can find it. Logout and removal of
 * the styles happen even if the measurement throws.
 */
const signedIn = async (measure: () => number) => {
  const style = document.createElement('style')
  style.textContent = look + drawer + sidebar
  document.head.append(style)
  localStorage.setItem('pn-login', JSON.stringify({ userId: 'ann', token: 'token' }))
  accounts.start()
  registerRoomTypes()
  try {
    return measure()
  } finally {
    await accounts.logout()
    style.remove()
  }
}

const costOfDrawing = (count: number) => {
  ChatSubscription.replaceAll(subscriptions.slice(0, count))
  return cost(() => draw()())
}

figure('the sidebar drawn with 10,000 rooms, to one with 100', 2, () =>
  signedIn(() => {
    const ratios = [1, 2, 3].map(() => costOfDrawing(10_000) / costOfDrawing(100))
    // Takes the median of three, so a single outlier has no effect: 1.8, 1.2 and 1.5 give 1.5.
    return ratios.sort((a, b) => a - b)[1]
  }),
)

figure('100 changes to one of 10,000 rooms, each drawn, to drawing the sidebar', 1.5, () =>
  signedIn(() => {
    const drawing = costOfDrawing(10_000)
    const remove = draw()
    const change = () => {
      ChatSubscription.update('subscription0', { $inc: { unread: 1 } })
      show()
    }
    // The first change is made outside the measurement, to prove that an update reaches the page
    // at all.
    change()
    if (document.querySelector('.badge')?.textContent !== '2') throw new Error('The change does not show')
    const changing = cost(change)
    remove()
    return (100 * changing) / drawing
  }),
)

figure('a switch of the organisation with 10,000 rooms, to drawing the sidebar', 1, () =>
  signedIn(() => {
    ChatSubscription.replaceAll(
      subscriptions.map((room, index) => ({ ...room, cvpAllowedOrganizations: [{ id: index % 2 }] })),
    )
    let id = 0
    session.set('vylo.currentOrganization', { id })
    const drawing = cost(() => draw()())
    const remove = draw()
    const switching = cost(() => {
      // Flips between 0 and 1, so each run selects a different half of the rooms that depend on an
      // organisation.
      id = 1 - id
      session.set('vylo.currentOrganization', { id })
      show()
    })
    remove()
    // The session value would otherwise go on filtering the rooms of whatever is measured next.
    session.delete('vylo.currentOrganization')
    return switching / drawing
  }),
)
