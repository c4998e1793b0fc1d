import { Users } from '../foundation/data/collections'

const present = { status: { $in: ['online', 'away', 'busy'] } }

/** The users who are known not to be offline. Reactive, and a reader of one user is woken for that user only. */
export const onlineUsers = {
  get(userId: string) {
    const user = Users.findOne(userId, { fields: { status: 1, utcOffset: 1 } })
    return user?.status && user.status !== 'offline' ? user : undefined
  },
  ids: () =>
    new Set(
      Users.find(present, { fields: { _id: 1 } })
        .fetch()
        .map(({ _id }) => _id),
    ),
}

export const offsetText = (hours: number) => `(UTC ${hours > 0 ? '+' : ''}${hours})`
