/*
 * Draws the sidebar header in a browser and checks which buttons it offers as registrations,
 * permissions and the login change. The buttons are registered once for the whole module, while
 * users, roles and grants are reset before each test. Assertions go by accessible names, so they
 * cover the labels as well as the visibility.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { draw } from '../../testing/draw'
import { grant, setSettings, signInAs } from '../../testing/given'
import { AuthzCachedCollection, Roles, Users } from '../foundation/data/collections'
import { hasPermission } from '../foundation/users/permissions'
import { flush, ReactiveVar } from '../platform/reactivity'
import { Include } from '../platform/templates'
import '../shell/look/look.css'
import { sidebarMenus } from '../shell/drawer/sidebarMenus'
import '../shell/overlays/PopoverMenu'
import { popover } from '../shell/overlays/popover'
import { registerHeaderButtons } from './SidebarHeader'

registerHeaderButtons()
/**
 * The name doubles as the id, and the mocked action lets a test count how often the entry was
 * chosen.
 */
const entry = (name: string) => ({ id: name, name, icon: 'plus' as const, action: vi.fn() })
const forum = entry('Forum')

const userId = signInAs('ann')

// Each test starts with loaded data and no permissions. A later `grant` replaces what was granted
// before, which the first test relies on.
beforeEach(() => {
  Users.replaceAll([{ _id: 'ann', username: 'ann', name: 'Ann Adams', status: 'busy', roles: ['user'] }])
  Roles.replaceAll([{ _id: 'user', name: 'user', scope: 'Users' }])
  AuthzCachedCollection.ready.set(true)
  grant()
})

const drawHeader = () => {
  draw(() => (
    <nav class="sidebar">
      <Include name="sidebarHeader" />
    </nav>
  ))
}
/**
 * Labels in document order. A role query leaves out elements with `visibility: hidden`, so a
 * Create button that is still waiting doesn't appear here.
 */
const names = () =>
  page
    .getByRole('button')
    .elements()
    .map((button) => button.ariaLabel)

test('a button shows once its feature is registered, if the user may use it, and moves no other', () => {
  // `create-p` allows the Create button, but it has no entry yet, so it only takes up its place
  // unseen.
  grant('create-p', 'view-logs')
  drawHeader()
  const always = ['Ann Adams, Busy', 'Search', 'View Mode', 'Sort']
  expect(names()).toEqual(always)
  const search = page.getByRole('button', { name: 'Search' }).element()
  const place = search.getBoundingClientRect().x
  sidebarMenus.create.add(forum)
  sidebarMenus.options.add({ ...entry('Administration'), condition: () => hasPermission('view-logs') })
  flush()
  expect(names()).toEqual([...always, 'Create new', 'Options'])
  expect(search.getBoundingClientRect().x).toBe(place)
  grant()
  sidebarMenus.buttons.add({ ...entry('Directory'), order: 20 })
  flush()
  // Order 20 falls between Search (10) and View Mode (30). That is index 2, because the avatar
  // comes first. Without grants, Create and Options are gone again.
  expect(names()).toEqual(always.toSpliced(2, 0, 'Directory'))
})

test('where there are no discussions, the one thing to create needs no menu', async () => {
  const discussions = new ReactiveVar(true)
  sidebarMenus.create.add(forum)
  // The condition reads a reactive variable, so setting it to false later withdraws the entry
  // while the header stays drawn.
  sidebarMenus.create.add({ ...entry('Discussion'), condition: () => discussions.get() })
  grant('create-c')
  drawHeader()
  const create = page.getByRole('button', { name: 'Create new' })
  await create.click()
  await expect
    .poll(() =>
      page
        .getByRole('menuitem')
        .elements()
        .map(({ textContent }) => textContent),
    )
    .toEqual(['Forum', 'Discussion'])
  popover.close()
  discussions.set(false)
  await create.click()
  // Only Forum is left, so the click runs its action at once and no menu opens.
  expect(forum.action).toHaveBeenCalledOnce()
  expect(page.getByRole('menuitem').elements()).toEqual([])
})

test('an anonymous reader has an avatar but no user menu', async () => {
  userId.mockReturnValue(null)
  setSettings({ Accounts_AllowAnonymousRead: true })
  drawHeader()
  await expect.element(page.getByRole('button', { name: 'anonymous, online' })).toBeDisabled()
  expect(page.getByRole('button', { name: /View Mode|Sort/ }).elements()).toEqual([])
})
