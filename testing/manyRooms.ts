import type { SubscriptionRecord } from '../client/foundation/data/records'

/** Every third one is a direct conversation, and they start out unsorted. */
export const subscriptions = Array.from(
  { length: 10_000 },
  (_, index): SubscriptionRecord => ({
    _id: `subscription${index}`,
    rid: `room${index}`,
    t: index % 3 === 0 ? 'd' : 'c',
    name: `name-${index}`,
    fname: `Room ${(index * 7919) % 10_007}`,
    u: { _id: 'ann', username: 'ann' },
    open: true,
    alert: index % 50 === 0,
    unread: index % 50 === 0 ? 1 : 0,
    f: index % 100 === 1,
  }),
)
