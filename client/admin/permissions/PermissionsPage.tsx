/*
 * Shows the grid of permissions against roles, with a search field and a tab each for plain
 * permissions and for settings. Both tabs feed one computed list, which is filtered, cut to `size`
 * and drawn as rows. Scrolling or resizing near the end raises `size`, while a new search or tab
 * sets it back to one page. All the rows come from collections in the browser, so growing the list
 * makes no request here.
 */
import { Key } from '@solid-primitives/keyed'
import { onCleanup, Show } from 'solid-js'
import { ChatPermissions, Roles } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'
import { CONSTANTS, hasPermission } from '../../foundation/users/permissions'
import { computed, ReactiveVar } from '../../platform/reactivity'
import { router } from '../../platform/router'
import { template, whenDrawn } from '../../platform/templates'
import { FilterField } from '../../shell/lists/FilterField'
import '../../shell/lists/table.css'
import { Icon } from '../../shell/look/Icon'
import { Page } from '../../shell/pages/Page'
import { Tabs } from '../../shell/widgets/Tabs'
import { noResults } from '../lists/listParts'
import { pageSize } from '../lists/listRequests'
import { PermissionRow, permissionLabel } from './PermissionRow'
import './permissions.css'

/** Those whose row shows the text that is searched for. */
const findPermissions = (tab: string, filter: string) => {
  // Permissions that stand for single settings carry this level, and all others belong to the
  // first tab. Settings without a group are left out.
  const level = CONSTANTS.SETTINGS_LEVEL
  const all =
    tab === 'settings'
      ? ChatPermissions.find({ level, group: { $exists: true } }, { sort: { group: 1, section: 1 } })
      : ChatPermissions.find({ level: { $ne: level } }, { sort: { _id: 1 } })
  const searched = filter.toLowerCase()
  // The labels are put together in the browser and aren't stored, so the text can be matched only
  // after fetching. An empty filter is contained in every text and keeps all rows.
  return all
    .fetch()
    .filter((one) => [one._id, permissionLabel(one)].some((text) => text.toLowerCase().includes(searched)))
}

/**
 * These are functions so that the rights are asked for at each use, in `tab` as well as in the
 * view.
 */
const mayEditRoles = () => hasPermission('access-permissions')
const mayEditSettings = () => hasPermission('access-setting-permissions')

/** Which role holds which permission. */
export const PermissionsPage = template('permissions', {
  setup: (_, instance) => {
    const filter = new ReactiveVar('')
    // Only what the user asked for. What is shown is `tab`, which also weighs the rights.
    const chosenTab = new ReactiveVar('permissions')
    const size = new ReactiveVar(pageSize)
    // Someone who may edit settings only gets 'settings' although 'permissions' is the initial
    // choice. Without the right to settings the result is 'permissions', whatever was chosen.
    const tab = computed(() =>
      mayEditSettings() && (chosenTab.get() === 'settings' || !mayEditRoles()) ? 'settings' : 'permissions',
    )
    const permissions = computed(() => findPermissions(tab(), filter.get()).slice(0, size.get()))

    // Looked up at each call, because the element exists only after the first drawing.
    const area = () => instance.element!.querySelector('.permission-grid__scroll')!
    const showMore = () => {
      const { clientHeight, scrollTop, scrollHeight } = area()
      // Within 100 pixels of the end counts as near: with a height of 500, a scroll position of
      // 420 and a content height of 1000, 920 reaches 900.
      const isNearEnd = clientHeight + scrollTop >= scrollHeight - 100
      // A full list may have more behind it, while a shorter one is complete. This stops `size`
      // from growing at every scroll event once all rows are shown.
      if (isNearEnd && permissions().length === size.get()) size.set(size.get() + pageSize)
    }
    // A taller area can bring the end into view without any scroll event. The observer also
    // reports once when it starts observing, which covers a first page that is too short to
    // scroll.
    const sizes = new ResizeObserver(showMore)
    whenDrawn(() => sizes.observe(area()))
    // Without this the observer would go on calling `showMore` after the page is gone.
    onCleanup(() => sizes.disconnect())

    // Makes the setter for the filter or the tab. The row count and the scroll position belong to
    // the old list, so both go back to the start with each new value.
    const restartWith = (variable: ReactiveVar<string>) => (value: string) => {
      variable.set(value)
      size.set(pageSize)
      area().scrollTo({ top: 0 })
    }

    return {
      filter: () => filter.get(),
      tab,
      permissions,
      roles: computed(() => Roles.find().fetch()),
      search: restartWith(filter),
      chooseTab: restartWith(chosenTab),
      showMore,
    }
  },
  view: (page) => (
    <Page
      title={t('Permissions')}
      actions={
        <Show when={mayEditRoles()}>
          <a class="pn-button pn-button--primary" href={router.path('admin-permissions-new')}>
            {t('New_role')}
          </a>
        </Show>
      }
    >
      <div class="permission-grid">
        <div class="permission-grid__search">
          <FilterField id="permissions-filter" autofocus value={page.filter()} onChange={page.search} />
        </div>
        <Tabs
          tabs={[
            { label: t('Permissions'), value: 'permissions', condition: mayEditRoles },
            { label: t('Settings'), value: 'settings', condition: mayEditSettings },
          ]}
          value={page.tab()}
          onChange={page.chooseTab}
        />
        <div class="permission-grid__scroll" onScroll={page.showMore}>
          <table class="pn-table" aria-label={t('Permissions')}>
            <thead>
              <tr>
                <td />
                <Key each={page.roles()} by="_id">
                  {(role) => (
                    <th scope="col" title={role().description}>
                      <a href={router.path('admin-permissions-edit', { name: role()._id })}>
                        {role()._id}
                        <Icon name="edit" />
                      </a>
                    </th>
                  )}
                </Key>
              </tr>
            </thead>
            <tbody>
              <Key
                each={page.permissions()}
                by="_id"
                fallback={
                  <tr>
                    <td colSpan={page.roles().length + 1}>
                      <p class="pn-empty">{noResults(page.filter()) ?? t('No_results_found')}</p>
                    </td>
                  </tr>
                }
              >
                {(permission) => <PermissionRow permission={permission()} roles={page.roles()} />}
              </Key>
            </tbody>
          </table>
        </div>
      </div>
    </Page>
  ),
})
