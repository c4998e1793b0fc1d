import { t } from '../foundation/language/texts'
import { APIClient } from '../foundation/network/rest'
import { hasAllPermission } from '../foundation/users/permissions'
import { accounts } from '../platform/accounts'
import { nonreactive } from '../platform/reactivity'
import { latest } from '../platform/requests'
import { router } from '../platform/router'
import { toast } from '../shell/overlays/toasts'
import { mayManage } from './permissions'
import { type Kind, permissionsOf } from './records'

/** Tells the user and leaves for the list. It never resolves: the screen that waits is about to go. */
const giveUp = () => {
  toast.error(t('No_integration_found'))
  router.go('admin-integrations', {}, {}, { replace: true })
  return new Promise<never>(() => {})
}

/** Reports its own failures, and then returns nothing. */
export const getIntegration = (kind: Kind, integrationId?: string) =>
  // A change of permissions must not load a form anew while it is being edited.
  nonreactive(async () => {
    if (!integrationId) return
    if (!mayManage(kind)) return giveUp()
    const createdBy = hasAllPermission(permissionsOf(kind).all) ? undefined : accounts.userId()
    try {
      const query = { integrationId, createdBy }
      return (await APIClient.v1.get('integrations.get', query)).integration
    } catch (error) {
      toast.error(t('Error'))
      console.error(error)
    }
  })

/** For `setup`: returns a loader of outgoing webhooks, which leaves the screen when it finds none. */
export const outgoingLoader = () => {
  const request = latest(getIntegration)
  return async (id?: string) => (await nonreactive(() => request.run('outgoing', id))) ?? giveUp()
}
