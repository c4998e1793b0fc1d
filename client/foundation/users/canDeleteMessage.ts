/*
 * Decides from permissions, settings and the message's age whether it may be deleted.
 */
import { accounts } from '../../platform/accounts'
import { realtime } from '../../platform/realtime'
import { settings } from '../settings'
import { hasPermission } from './permissions'

/** Whether the user may delete a message or its attached file. */
export const canDeleteMessage = ({ rid, ts, uid }: { rid: string; ts?: Date; uid?: string }) => {
  if (hasPermission('force-delete-message', rid)) return true
  const mayDeleteOwn = () => uid === accounts.userId() && hasPermission('delete-own-message')
  if (!settings.get('Message_AllowDeleting') || !(hasPermission('delete-message', rid) || mayDeleteOwn())) return false
  const minutes = settings.get('Message_AllowDeleting_BlockDeleteInMinutes')
  // With a limit of 10, a message must be less than 600,000 ms old by the server's clock, and one
  // without `ts` is refused. Zero or no limit allows any age.
  return !minutes || (ts !== undefined && realtime.serverTime() - ts.getTime() < minutes * 60_000)
}
