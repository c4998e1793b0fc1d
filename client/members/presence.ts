import { Users } from '../foundation/data/collections'

/** The users who are known not to be offline. Reactive, and a reader of one user is woken for that user only. */
export const onlineUsers = {
  get(userId: string) {
    const user = Users.findOne(userId, { fields: { status: 1, utcOffset: 1 } })
    return user?.status && user.status !== 'offline' ? user : undefined
  },
  /** Whether each user whose presence has loaded is online, by id. */
  known: () =>
    new Map(
      Users.find({ status: { $exists: true } }, { fields: { status: 1 } })
        .fetch()
        .map(({ _id, status }) => [_id, status !== 'offline']),
    ),
}

export const offsetText = (hours: number) => `(UTC ${hours > 0 ? '+' : ''}${hours})`
