import { Users } from '../foundation/data/collections'

/** Whether each user whose presence has loaded is online, by id. Reactive. */
export const knownPresence = () =>
  new Map(
    Users.find({ status: { $exists: true } }, { fields: { status: 1 } })
      .fetch()
      .map(({ _id, status }) => [_id, status !== 'offline']),
  )

export const offsetText = (hours: number) => `(UTC ${hours > 0 ? '+' : ''}${hours})`
