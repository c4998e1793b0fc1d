import { t } from '../../foundation/language/texts'
import { timeBetween } from '../../foundation/language/timeBetween'

/** An invite link as the server lists it. Zero `days` or `maxUses` stand for no limit. */
export interface Invite {
  _id: string
  createdAt: string
  expires?: string
  days: number
  maxUses: number
  uses: number
}

export const daysToExpire = ({ days, expires }: Pick<Invite, 'days' | 'expires'>) => {
  if (!(days > 0) || !expires) return t('Never')
  const end = Date.parse(expires)
  return end < Date.now() ? t('Expired') : timeBetween(Date.now(), end)
}

export const maxUsesLeft = ({ maxUses, uses }: Pick<Invite, 'maxUses' | 'uses'>) =>
  maxUses > 0 ? Math.max(0, maxUses - uses) : t('Unlimited')
