/*
 * Drives `mirror` with loads that the tests answer by hand, so that responses can arrive late, out
 * of order or in an unusable form. What reaches `taken` shows which answers were accepted.
 */
import { expect, test, vi } from 'vitest'
import { accounts } from '../../platform/accounts'
import { CachedCollectionManager } from './cachedCollections'
import { mirror } from './mirror'

test('mirrored data loads at each login and reconnection, and a stale response is ignored', async () => {
  let reconnect = () => {}
  vi.spyOn(CachedCollectionManager, 'onReconnect').mockImplementation((work) => {
    reconnect = work
    return () => {}
  })
  const answers: ((answer: string) => void)[] = []
  const taken: string[] = []
  mirror(
    () => new Promise<string>((answer) => answers.push(answer)),
    (answer) => taken.push(answer),
  )
  const login = (userId: string) => {
    localStorage.setItem('pn-login', JSON.stringify({ userId, token: userId }))
    accounts.start()
  }
  // Without a user, a reconnection must not load anything.
  reconnect()
  expect(answers).toHaveLength(0)
  login('ann')
  reconnect()
  answers[1]('newer')
  // The login began turn 1 and the reconnection turn 2. The answer to turn 1 comes last and is
  // dropped, because its number is no longer the current one.
  answers[0]('older')
  await vi.waitFor(() => expect(taken).toEqual(['newer']))
  reconnect()
  accounts.logout()
  login('ben')
  // Requested for ann before the logout. Ben's login has begun a later turn, so her data can't end
  // up in his session.
  answers[2]('of ann')
  answers[3]('of ben')
  await vi.waitFor(() => expect(taken).toEqual(['newer', 'of ben']))
})

test('an unusable answer, as a proxy may give, is asked for again', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const load = vi.fn(async () => ({ roles: ['owner'] }))
  // A string is truthy and so gets as far as `take`, where `roles` is undefined and `map` throws.
  // That error is what makes `retry` load again.
  load.mockResolvedValueOnce('<html>' as never)
  const taken: string[] = []
  mirror(load, ({ roles }) => taken.push(...roles.map((role) => role.toUpperCase())))
  await vi.waitFor(() => expect(taken).toEqual(['OWNER']), 3000)
})
