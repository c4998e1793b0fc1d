import dayjs from 'dayjs'
import relativeTime from 'dayjs/plugin/relativeTime'
import { t } from '../../foundation/language/texts'

dayjs.extend(relativeTime)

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
  return dayjs().isAfter(expires) ? t('Expired') : dayjs(expires).fromNow(true)
}

export const maxUsesLeft = ({ maxUses, uses }: Pick<Invite, 'maxUses' | 'uses'>) =>
  maxUses > 0 ? Math.max(0, maxUses - uses) : t('Unlimited')
