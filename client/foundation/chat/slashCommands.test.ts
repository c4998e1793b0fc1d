/*
 * Checks how slash commands run on the client, first directly and then through the stub of the
 * server method. Commands are registered in one shared table, into which the mocked server list is
 * merged.
 */
import { expect, test, vi } from 'vitest'
import { signInAs } from '../../../testing/given'
import { accounts } from '../../platform/accounts'
import { realtime } from '../../platform/realtime'
import { APIClient } from '../network/rest'
import { slashCommands, startSlashCommands } from './slashCommands'

const message = { rid: 'general' }
/**
 * Gives the result or, if the work throws, the error's code, so one table can expect either.
 */
const error = (work: () => unknown) => {
  try {
    return work()
  } catch (thrown) {
    return (thrown as { error: string }).error
  }
}

// Returns its arguments, which shows what `run` passes on; "server" has no callback.
slashCommands.add('shrug', (...call) => call)
slashCommands.add('server')

test.each([
  ['the callback gets all', () => slashCommands.run('shrug', 'a', message, 't'), ['shrug', 'a', message, 't']],
  ['a message needs a room', () => slashCommands.run('shrug', 'a', {} as typeof message), 'invalid-command-usage'],
  ['what only the server runs does nothing here', () => slashCommands.run('server', '', message), undefined],
  ['nor does a word that every object knows', () => slashCommands.run('constructor', '', message), undefined],
])('%s', (_name, work, outcome) => {
  expect(error(work)).toEqual(outcome)
})

test('a command takes effect before the server responds, even if the server redefines it', async () => {
  vi.spyOn(APIClient.v1, 'get').mockResolvedValue({ commands: [{ command: 'me', description: 'Wave' }] })
  // Reports the login at once, so the list is loaded without a real one.
  vi.spyOn(accounts, 'onLogin').mockImplementation((listener) => {
    listener('ann')
    return () => {}
  })
  signInAs('ann')
  const callback = vi.fn()
  // Must precede the loading: the merge replaces "Old" by "Wave" but keeps the callback, which the
  // server's record lacks.
  slashCommands.add('me', callback, { description: 'Old' })
  startSlashCommands()
  await vi.waitFor(() => expect(slashCommands.commands.me.description).toBe('Wave'))
  // The stub refuses to run without a user.
  realtime.setUser('ann')
  realtime.call('slashCommand', { cmd: 'me', params: 'waves', msg: message }).catch(() => {})
  // Nothing is awaited after the call, so the callback must have run synchronously.
  expect(callback).toHaveBeenCalledWith('me', 'waves', message, undefined)
})
