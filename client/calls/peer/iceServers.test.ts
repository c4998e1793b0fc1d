/*
 * Feeds server lists to the parser and compares the servers that remain.
 */
import { expect, test } from 'vitest'
import { parseIceServers } from './iceServers'

// In `a@b:pw@stun:c.example` two pieces precede the address instead of one, so the login is
// dropped and the address kept.
test.each([
  [undefined, []],
  [' \n', []],
  ['stun:a.example:3478, ,stun: b.example,', [{ urls: 'stun:a.example:3478' }, { urls: 'stun:b.example' }]],
  ['a%40b:p%3Aw@turn:c.example', [{ urls: 'turn:c.example', username: 'a@b', credential: 'p:w' }]],
  ['ann:100%@turn:c.example', [{ urls: 'turn:c.example', username: 'ann', credential: '100%' }]],
  ['a@b:pw@stun:c.example', [{ urls: 'stun:c.example' }]],
  ['one.example, turn:without.login, http://two.example, stun:three.example', [{ urls: 'stun:three.example' }]],
])('the server list %j', (list, servers) => expect(parseIceServers(list)).toEqual(servers))
