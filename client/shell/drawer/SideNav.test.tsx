import { render } from 'solid-js/web'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { roomTypes } from '../../foundation/chat/roomTypes'
import { ChatSubscription } from '../../foundation/data/collections'
import type { SubscriptionRecord } from '../../foundation/data/records'
import { flush, ReactiveVar, session } from '../../platform/reactivity'
import { router } from '../../platform/router'
import { template } from '../../platform/templates'
import { AccountBox } from './accountBox'
import { AdminBox } from './adminBox'
import { SideNav, SidePanel } from './SideNav'

const { templateName: accountMenu } = template('accountMenu', {
  view: (_, data: { title?: string }) => <input aria-label={data.title ?? 'Menu'} />,
})

const go = vi.spyOn(router, 'go').mockImplementation(() => {})
const panel = () => document.querySelector('.flex-nav')!
const isShown = () => getComputedStyle(panel()).visibility === 'visible'
let leave = () => {}

beforeEach(() => {
  leave = render(SidePanel, document.body)
})
afterEach(() => {
  leave()
  go.mockClear()
})

test('the panel takes the focus and gives it back', async () => {
  const opener = document.body.appendChild(document.createElement('button'))
  opener.focus()
  SideNav.setFlex(accountMenu, { title: 'Mine' })
  SideNav.openFlex()
  await vi.waitFor(() => expect(document.activeElement?.getAttribute('aria-label')).toBe('Mine'))
  SideNav.closeFlex()
  await vi.waitFor(() => expect(isShown()).toBe(false))
  expect(document.activeElement).toBe(opener)
  opener.remove()
})

test('a page that opens its menu before the sidebar is there finds it open, however quickly others were closed', () => {
  leave()
  SideNav.setFlex(accountMenu)
  SideNav.openFlex()
  leave = render(SidePanel, document.body)
  expect([isShown(), panel().children.length]).toEqual([true, 1])
  SideNav.closeFlex()
  SideNav.openFlex()
  flush()
  expect(isShown()).toBe(true)
})

test('closing leads back to the room that is open, and home without one', () => {
  roomTypes.add({
    identifier: 'c',
    order: 1,
    route: { name: 'channel', path: '/channel/:name' },
    condition: () => false,
  })
  SideNav.closeFlex()
  expect(go.mock.lastCall?.[0]).toBe('home')
  ChatSubscription.replaceAll([{ _id: 's', rid: 'r', t: 'c', name: 'general' } as SubscriptionRecord])
  session.set('openedRoom', 'r')
  vi.spyOn(router, 'queryParams').mockReturnValue({ layout: 'embedded' })
  SideNav.closeFlex()
  expect(go.mock.lastCall).toEqual(['channel', { name: 'general' }, { layout: 'embedded' }])
  go.mockClear()
  vi.spyOn(router, 'name').mockReturnValue('channel')
  SideNav.closeFlex()
  expect(go).not.toHaveBeenCalled()
})

test('menus list what features add while its condition holds', () => {
  const allowed = new ReactiveVar(false)
  AccountBox.addItem({ name: 'Console', icon: 'livechat', condition: () => allowed.get() })
  AccountBox.addItem({ name: 'Help', icon: 'book' })
  AdminBox.addOption({ href: 'admin', i18nLabel: 'Mailer', icon: 'mail', permissionGranted: () => allowed.get() })
  AdminBox.addOption({ href: 'apps', i18nLabel: 'Apps', icon: 'cube' })
  const names = () => [
    ...AccountBox.getItems().map(({ name }) => name),
    ...AdminBox.getOptions().map(({ href }) => href),
  ]
  expect(names()).toEqual(['Help', 'apps'])
  allowed.set(true)
  expect(names()).toEqual(['Console', 'Help', 'admin', 'apps'])
})
