import type { Reaction } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'

const maxNames = 15

/** "You and @ben reacted with :smile:". The user is found by username: display names need not be unique. */
export const whoReacted = (code: string, { usernames, names }: Reaction, ownUsername: string | undefined) => {
  const shown = usernames
    .slice(0, maxNames)
    .flatMap((username, at) => (username === ownUsername ? [] : (names?.[at] ?? `@${username}`)))
  if (usernames.includes(ownUsername ?? '')) shown.unshift(t('You'))

  const length = usernames.length - maxNames
  const last = length > 0 ? t('And_more', { length }).toLowerCase() : shown.length > 1 && `${t('and')} ${shown.pop()}`
  return [shown.join(', '), last, t('Reacted_with').toLowerCase(), code].filter(Boolean).join(' ')
}
