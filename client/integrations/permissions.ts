/*
 * Tells whether the user may manage webhooks of one kind, or of either.
 */
import { hasAtLeastOnePermission } from '../foundation/users/permissions'
import { type Kind, permissionsOf } from './records'

/**
 * One of the kind's two permissions is enough.
 */
export const mayManage = (kind: Kind) => hasAtLeastOnePermission(Object.values(permissionsOf(kind)))

export const mayManageAny = () => mayManage('incoming') || mayManage('outgoing')
