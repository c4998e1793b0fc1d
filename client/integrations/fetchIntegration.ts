import { t } from '../foundation/language/texts'
import { APIClient, type RequestError } from '../foundation/network/rest'
import { hasAllPermission } from '../foundation/users/permissions'
import { accounts } from '../platform/accounts'
import { autorun, nonreactive } from '../platform/reactivity'
import { router } from '../platform/router'
import { toast } from '../shell/overlays/toasts'
import { mayManage } from './permissions'
import { type Kind, permissionsOf } from './records'

const missing = 'No_integration_found'

const request = async (integrationId: string, createdBy?: string | null) => {
  try {
    return (await APIClient.v1.get('integrations.get', { integrationId, createdBy })).integration
  } catch (error) {
    if ([400, 404].includes((error as RequestError).xhr?.status)) return undefined
    throw error
  }
}

export const fetchIntegration = (kind: Kind, integrationId: string) =>
  // A change of permissions must not load a form anew while it is being edited.
  nonreactive(async () => {
    const createdBy = hasAllPermission(permissionsOf(kind).all) ? undefined : accounts.userId()
    const integration = integrationId && mayManage(kind) && (await request(integrationId, createdBy))
    if (!integration) throw new Error(missing)
    return integration
  })

/** For `setup`: leads to the list once the `error` tells that there is no such webhook for the user. */
export const leaveIfMissing = (error: () => unknown) =>
  autorun(() => {
    if ((error() as Error | undefined)?.message !== missing) return
    toast.error(t(missing))
    router.go('admin-integrations', {}, {}, { replace: true })
  })
