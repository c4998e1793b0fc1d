import { Show } from 'solid-js'
import { Dynamic } from 'solid-js/web'
import { template } from '../../platform/templates'
import { AdminFrame } from '../../shell/admin/AdminFrame'
import { AssetsGroupPage } from './AssetsGroupPage'
import { GroupPage, GroupPageSkeleton } from './GroupPage'
import { OAuthGroupPage } from './OAuthGroupPage'
import { hasSettingPermission, privateSettings } from './privateSettings'
import { createSettingsState, SettingsStateContext } from './settingsState'
import './settings.css'

const pageOf = (group: string) =>
  group === 'Assets' ? AssetsGroupPage : group === 'OAuth' ? OAuthGroupPage : GroupPage

/** It stays while the user goes from group to group, and so do their edits. */
const SettingsEditor = (props: { groupId: string }) => {
  const state = createSettingsState(privateSettings().collection)
  return (
    <SettingsStateContext.Provider value={state}>
      <Show when={state.group(props.groupId)?._id} keyed fallback={<GroupPageSkeleton />}>
        {(groupId) => <Dynamic component={pageOf(groupId)} groupId={groupId} />}
      </Show>
    </SettingsStateContext.Provider>
  )
}

const SettingsRoute = template('SettingsRoute', {
  view: (_, data: { group: string }) => (
    <AdminFrame allowed={hasSettingPermission()}>
      <SettingsEditor groupId={data.group} />
    </AdminFrame>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    SettingsRoute: typeof SettingsRoute
  }
}
