/*
 * Starts a real server on the sample data for each test and talks to it from outside, through
 * client connections and plain HTTP requests. `visit` signs somebody in and subscribes to their
 * events, `get` fetches a path, and `restart` swaps the server for one with other options. Where
 * an effect cannot be seen from outside, a test looks into `stand.server.data`. The expected ids,
 * names and counts come from the sample, so a change there can fail tests here.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { oneTimeCode } from './core/credentials'
import { connect, password } from './plainClient'
import { type Options, startServer } from './server'

/**
 * The server that all helpers use at the moment they are called. A client connected before a
 * `restart` still belongs to the old one.
 */
let stand: Awaited<ReturnType<typeof startServer>>
/**
 * Stops the running server first, since `afterEach` will stop only the one that `stand` names by
 * then.
 */
const restart = async (options: Options) => {
  await stand.stop()
  stand = await startServer(options)
}

// A new server for each test, because many of them change rooms, messages or logins.
beforeEach(async () => {
  stand = await startServer()
})
// Returns the promise, so that the next test waits until the server has stopped.
afterEach(() => stand.stop())

/** Somebody who has signed in and listens to their own events. */
const visit = async (username: string, ...events: string[]) => {
  // The subscriptions are awaited one after another before the client is handed out, so a test can
  // cause an event straight away.
  const client = await connect(stand.url)
  // The id forms the event's name: 'userData' becomes 'id-ann/userData'.
  const { id, token } = await client.signIn(username)
  for (const event of events) await client.listen('notify-user', `${id}/${event}`)
  // `token` lets a test resume this login elsewhere or send it as a header.
  return { ...client, id, token }
}

/**
 * Redirects are not followed, so that a test can read their `location`.
 */
const get = (path: string, headers?: Record<string, string>) =>
  fetch(`http://127.0.0.1:${stand.port}${path}`, { headers, redirect: 'manual' })

describe('login', () => {
  test.each([
    [{ user: { username: 'ann' }, password }, 'id-ann'],
    [{ user: { email: 'Ann@parlonet.example' }, password }, 'id-ann'],
    [{ user: { username: 'ann' }, password: { ...password, digest: 'wrong' } }, 403],
    [{ user: { username: 'nobody' }, password }, 403],
    [{ user: { username: { $ne: 'ann' } }, password }, 400],
    [{ resume: 'made up' }, 403],
    ['ann', 400],
  ])('%j gives %s', async (record, outcome) => {
    const client = await connect(stand.url)
    // Success and failure both become a plain value, so one comparison serves all rows.
    const answer = await client.call('login', record).then(
      ({ id }) => id,
      ({ error }) => error,
    )
    expect(answer).toBe(outcome)
  })

  test('asks for a code once that is switched on, and takes each backup code once', async () => {
    const ann = await visit('ann')
    const { secret } = await ann.call('2fa:enable')
    // The second step answers with the backup codes, after a code made from the secret has
    // confirmed it.
    const { codes } = await ann.call('2fa:validateTempToken', oneTimeCode(secret))

    // A second connection, as ann's first one is signed in already.
    const other = await connect(stand.url)
    await expect(other.signIn('ann')).rejects.toMatchObject({ error: 'totp-required' })
    const login = { user: { username: 'ann' }, password }
    const withCode = (code: string) => other.call('login', { totp: { login, code } })
    await expect(withCode('000')).rejects.toMatchObject({ error: 'totp-invalid' })
    await expect(withCode(oneTimeCode(secret))).resolves.toMatchObject({ id: 'id-ann' })
    // The same backup code twice: it lets ann in now and is refused on the next line, being used
    // up.
    await expect(withCode(codes[0])).resolves.toMatchObject({ id: 'id-ann' })
    await expect(withCode(codes[0])).rejects.toMatchObject({ error: 'totp-invalid' })
  })

  test('ends everywhere else on request, and with it what was listened to', async () => {
    // Two separate logins of the same person, made one after the other.
    const [here, there] = [await visit('ann'), await visit('ann', 'userData')]
    // This token outlives `removeOtherTokens`, as the login with it further down shows, while the
    // one of `there` does not.
    const { token } = await here.call('getNewToken')
    await here.call('removeOtherTokens')
    // The other connection is closed by the server and not by its own client.
    await there.waitFor(({ msg }) => msg === 'closed')
    await expect(here.call('login', { resume: there.token })).rejects.toMatchObject({ error: 403 })

    await here.call('login', { resume: token })
    // Listening must begin before the logout, for the 'nosub' below is the sign that the server
    // has ended it.
    await here.listen('notify-user', 'id-ann/userData')
    await here.call('logout')
    await here.waitFor(({ msg }) => msg === 'nosub')
    // Logging out also revokes the token, so it cannot be resumed.
    await expect(here.call('login', { resume: token })).rejects.toMatchObject({ error: 403 })
  })

  test('follows a registration, whose person then chooses a name and finds the common rooms', async () => {
    const client = await connect(stand.url)
    const form = { name: 'Zoë Zhu', email: 'zoe@parlonet.example', pass: 'secret' }
    await client.call('registerUser', form)
    // The same form again fails on the address, which is taken by now.
    await expect(client.call('registerUser', form)).rejects.toMatchObject({ reason: 'Email already exists.' })
    // Catches the mail in place of sending it. This has to be in place before the reset is
    // requested, or the text would be missed.
    const email = new Promise<string>((resolve) => {
      stand.server.mail = (_to, text) => resolve(text)
    })
    await client.call('sendForgotPasswordEmail', form.email)
    // The token is whatever follows the last slash, so the mail has to end with its link.
    const token = (await email).split('/').at(-1)
    await client.call('resetPassword', token, password)
    // A token for a new password works once.
    await expect(client.call('resetPassword', token, password)).rejects.toMatchObject({ error: 403 })

    // Made from the name and not from the address: "Zoë Zhu" loses its accent and capitals and
    // gets a dot.
    expect(await client.call('getUsernameSuggestion')).toBe('zoe.zhu')
    await expect(client.call('setUsername', 'a b')).rejects.toMatchObject({ error: 'username-invalid' })
    // 'ann' exists, and a different capital does not make the name free.
    await expect(client.call('setUsername', 'Ann')).rejects.toMatchObject({ error: 'error-field-unavailable' })
    await client.call('setUsername', 'zoe')
    // The two sample rooms marked `default`. They are joined once a username has been chosen, and
    // the comparison includes their order.
    const rooms = await client.call('rooms/get')
    expect(rooms.map(({ name }: { name: string }) => name)).toEqual(['general', 'help'])
  })
})

test('nonsense gets an answer and breaks nothing', async () => {
  const client = await connect(stand.url)
  // Broken JSON first, then valid JSON that is not an object.
  client.send('{"msg":')
  client.send('null')
  await client.waitFor(({ msg, reason }) => msg === 'error' && reason === 'Parse error')
  await expect(client.call('no/such')).rejects.toMatchObject({ error: 404 })
  await expect(client.listen('no-such', 'event')).rejects.toMatchObject({ error: 404 })
  // Nobody has signed in on this connection yet.
  await expect(client.call('permissions/get')).rejects.toMatchObject({ error: 'error-invalid-user' })
  // The same connection still works after all that, which is the point of the test.
  await expect(client.signIn('ann')).resolves.toMatchObject({ id: 'id-ann' })
})

test.each([
  ['another person’s events', 'notify-user', 'id-ann/userData'],
  ['a private group', 'room-messages', 'id-design'],
  ['a direct conversation', 'notify-room', 'id-annid-ben/typing'],
  ['the log', 'stdout', 'stdout'],
])('%s cannot be listened to', async (_what, stream, eventName) => {
  // Eve is an ordinary user and belongs neither to 'design' nor to the conversation of ann and
  // ben, whose id is their two ids joined together.
  const eve = await visit('eve')
  // Any refusal by the server will do; the rows do not say which error it is.
  await expect(eve.listen(stream, eventName)).rejects.toHaveProperty('error')
})

test.each([
  ['write in a room of others', 'sendMessage', { _id: 'm', rid: 'id-design', msg: 'hi' }],
  ['write where only some may', 'sendMessage', { _id: 'm', rid: 'id-news', msg: 'hi' }],
  ['change what others have said', 'updateMessage', { _id: 'id-general-1', rid: 'id-general', msg: 'hi' }],
  ['delete what others have said', 'deleteMessage', { _id: 'id-general-1' }],
  ['set a topic by command', 'slashCommand', { cmd: 'topic', params: 'hi', msg: { _id: 'm', rid: 'id-general' } }],
  ['type in another name', 'stream-notify-room', 'id-general/typing', 'Ann Adams', true],
  [
    'signal into a call of others',
    'stream-notify-user',
    'id-ann/webrtc',
    'description',
    { from: 'id-eve', room: 'id-annid-ben' },
  ],
  [
    'ring in a conversation of others',
    'stream-notify-room-users',
    'id-general/webrtc',
    'call',
    { from: 'id-eve', room: 'id-annid-ben' },
  ],
  [
    'announce a call in another name',
    'stream-notify-room-users',
    'id-general/vylo-call-started',
    { rid: 'id-general', callId: 'c', startedBy: { _id: 'id-eve', username: 'ann', name: 'Ann Adams' } },
  ],
  [
    'go off the record in another name',
    'stream-notify-user',
    'id-ann/otr',
    'handshake',
    { userId: 'id-ben', roomId: 'id-annid-ben' },
  ],
  ['change a setting', 'saveSetting', 'Site_Name', 'Evil'],
  ['speak for the server', 'stream-notify-logged', 'Users:Deleted', { userId: 'id-ann' }],
])('nobody can just %s', async (_what, method, ...params) => {
  // Eve is a member of `general` and `news`, so the refusals there rest on her rights, on
  // authorship or on the name given, and not on her being outside the room.
  const eve = await visit('eve')
  await expect(eve.call(method, ...params)).rejects.toHaveProperty('error')
})

test('a message reaches those in its room, and counts for those whom it names', async () => {
  // Both listen to their own subscriptions, but only ann is a member of 'design'.
  const ann = await visit('ann', 'subscriptions-changed')
  const eve = await visit('eve', 'subscriptions-changed')
  const ben = await visit('ben')
  await ann.listen('room-messages', 'id-design')
  // Ann's counters in 'design' start at zero in the sample, so this one mention makes both
  // `unread` and `userMentions` 1.
  await ben.call('sendMessage', { _id: 'm1', rid: 'id-design', msg: 'Look, @ann' })

  expect(await ann.event('id-design')).toMatchObject([{ _id: 'm1', u: { username: 'ben' } }])
  expect(await ann.event('id-ann/subscriptions-changed')).toMatchObject([
    'changed',
    { rid: 'id-design', alert: true, unread: 1, userMentions: 1 },
  ])
  // A round trip to the server: an event sent to eve before this answer would have arrived ahead
  // of it. Without the call, the empty list below could merely mean that nothing had arrived yet.
  await eve.call('getUserRoles')
  expect(eve.received.filter(({ msg }) => msg === 'changed')).toEqual([])
})

test('a browser that was away catches up with what changed and what went', async () => {
  const ann = await visit('ann')
  // Stands for the moment at which the browser was last up to date.
  const since = new Date()
  // Times count whole milliseconds, so the pause makes sure that the changes below are later than
  // `since`.
  await new Promise((resolve) => setTimeout(resolve, 2))
  await ann.call('toggleFavorite', 'id-help', true)
  await ann.call('leaveRoom', 'id-lunch')
  await ann.call('eraseRoom', 'id-annid-ben')
  // Three changes, three entries: the favourite is an update, while the room left and the room
  // erased each remove a subscription.
  expect(await ann.call('subscriptions/get', since)).toEqual({
    update: [expect.objectContaining({ rid: 'id-help', f: true })],
    remove: [1, 2].map(() => ({ _id: expect.any(String), _deletedAt: expect.any(Date) })),
  })
  // The erased conversation is the single entry here. The lunch room was only left and still
  // exists, so it is not reported as removed.
  expect(await ann.call('rooms/get', since)).toMatchObject({ remove: [{ _id: 'id-annid-ben' }] })
})

test('a status shows to others until the last browser has gone', async () => {
  const ben = await visit('ben')
  await ben.listen('notify-logged', 'user-status')
  // Two connections of one person, so that closing the first leaves her present.
  const [phone, desk] = [await visit('ann'), await visit('ann')]
  await phone.call('setUserStatus', 'busy', 'drawing')
  // The event carries id, username, a number for the status and its text. Here 3 arrives for
  // 'busy', and 0 once nobody is connected. Messages without `fields` are passed over.
  const told = (status: number) =>
    ben.waitFor(({ fields }) => fields?.args[0][1] === 'ann' && fields.args[0][2] === status)
  expect((await told(3)).fields.args).toEqual([['id-ann', 'ann', 3, 'drawing']])
  phone.close()
  // Waits for the close before looking, or the status could be read too early.
  await phone.waitFor(({ msg }) => msg === 'closed')
  // Looks into the data, because no event is expected while the desk is still connected.
  expect(stand.server.data.users.findOne('id-ann')!.status).toBe('busy')
  desk.close()
  await told(0)
})

test.each([
  ['ann', 'BR', [], { users: true }, ['ben'], []],
  ['ann', 'n', ['ben', 'ann'], { users: true, rooms: true }, ['admin', 'eve'], ['general', 'lunch', 'news', 'random']],
  ['ann', '.', [], { users: true, rooms: true }, [], []],
  [undefined, 'n', [], { users: true, rooms: true }, [], []],
])('%s looks for "%s" and finds people and rooms that they may see', async (who, text, but, wanted, users, rooms) => {
  // 'BR' finds ben by his name, Ben Brook, whatever the case. For 'n' the excluded names ben and
  // ann are missing, and so are the private rooms 'design' and 'phone-font', while the open room
  // 'random' is found although ann is not in it. The '.' matches nothing, so it is not read as a
  // pattern. Without a login nothing is found.
  const client = who ? await visit(who) : await connect(stand.url)
  const found = await client.call('spotlight', text, but, wanted)
  // The order is compared too.
  expect(found.users.map(({ username }: { username: string }) => username)).toEqual(users)
  expect(found.rooms.map(({ name }: { name: string }) => name)).toEqual(rooms)
})

describe('faults', () => {
  // Sends one fault to the server and gives back the HTTP status of the answer.
  const order = (fault: object) =>
    fetch(`${stand.url}/stand-in/faults`, { method: 'POST', body: JSON.stringify(fault) }).then(({ status }) => status)

  test('exist only on request', async () => {
    // The server from `beforeEach` runs without `faults`, so the address does not exist there.
    expect(await order({})).toBe(404)
  })

  test('delay, refuse and drop answers, and cut connections', async () => {
    await restart({ faults: true })
    const ann = await visit('ann')
    // Faults for different methods hold side by side.
    await order({ method: 'getUserRoles', delay: 100 })
    await order({ method: 'rooms/get', error: 'broken' })
    await order({ method: 'toggleFavorite', drop: true })

    // Collects the order in which answers arrive.
    const answers: string[] = []
    // Not awaited, since its answer never comes; if it did, 'dropped' would show up in the list
    // below.
    ann.call('toggleFavorite', 'id-help', true).finally(() => answers.push('dropped'))
    // Sent before 'permissions/get' but answered after it, so the delay does not hold up other
    // calls.
    const late = ann.call('getUserRoles').then(() => answers.push('late'))
    await ann.call('permissions/get').then(() => answers.push('prompt'))
    await late
    expect(answers).toEqual(['prompt', 'late'])
    // Only the answer was dropped: the change itself has been made. A subscription's id joins the
    // room's id and the username.
    expect(stand.server.data.subscriptions.findOne('id-help-ann')!.f).toBe(true)
    await expect(ann.call('rooms/get')).rejects.toMatchObject({ error: 'broken' })

    // Three calls at once against a limit of two, so at least one is refused. `allSettled` keeps
    // that refusal from ending the test.
    await order({ limit: 2 })
    const outcomes = await Promise.allSettled([1, 2, 3].map(() => ann.call('getUserRoles')))
    expect(outcomes.map(({ status }) => status)).toContain('rejected')
    // An empty order lifts the faults set so far, which is why 'rooms/get' works again at the end.
    await order({})

    // Cuts the present connections and turns new ones away until the next order lifts it.
    await order({ disconnect: 60_000 })
    await ann.waitFor(({ msg }) => msg === 'closed')
    await expect(connect(stand.url)).rejects.toThrow()
    await order({})
    // Seven is the number of sample rooms that have ann as a member.
    await expect(visit('ann').then((again) => again.call('rooms/get'))).resolves.toHaveLength(7)
  })
})

test('pages, files and endpoints stand under a prefix, and nothing else does', async () => {
  // The prefix is an option of the server, so this test needs one of its own.
  await restart({ prefix: '/chat' })
  const { token } = await visit('ann')
  // Both headers have to belong together: ann's token with ben's id gives 401 below.
  const login = { 'x-user-id': 'id-ann', 'x-auth-token': token }
  expect((await get('/')).headers.get('location')).toBe('/chat/')
  // A path inside the app gives the page even when it has a dot in it like a file name. The `base`
  // makes relative addresses start at the prefix.
  expect(await (await get('/chat/channel/release-2.4')).text()).toContain('<base href="/chat/"')
  // A missing asset is reported as missing and not answered with the page.
  expect((await get('/chat/assets/gone.js')).status).toBe(404)
  // The slash is encoded because `fetch` would resolve a plain '../' before sending, and the
  // server would never see it.
  expect((await get('/chat/..%2fpackage.json')).status).toBe(404)
  expect(await (await get('/chat/api/v1/me', login)).json()).toMatchObject({ username: 'ann' })
  expect((await get('/chat/api/v1/me', { ...login, 'x-user-id': 'id-ben' })).status).toBe(401)
})

test('general holds 130 messages of several days, whose threads know their replies', () => {
  // Sorted by time, which the check of the last reply below relies on.
  const messages = stand.server.data.messages.find({ rid: 'id-general' }, { sort: { ts: 1 } })
  expect(messages).toHaveLength(130)
  // Its 88 hours touch four or five dates, depending on the time of day.
  expect(new Set(messages.map(({ ts }) => ts.toDateString())).size).toBeGreaterThanOrEqual(4)
  // The first message that has replies; both its count and the time of its last reply must agree
  // with the messages that point to it.
  const thread = messages.find(({ tcount }) => tcount)!
  const replies = messages.filter(({ tmid }) => tmid === thread._id)
  expect(thread).toMatchObject({ tcount: replies.length, tlm: replies.at(-1)!.ts })
})

test('a large account is there at once', async () => {
  // Beside ann's seven rooms this makes 9,993 more. The 20,000 messages are 153 full rounds of the
  // 130 in `general` and 110 of another.
  await restart({ subscriptions: 10_000, messages: 20_000 })
  // No time is measured here; slowness would show in the test running into its time limit.
  const ann = await visit('ann')
  expect(await ann.call('subscriptions/get')).toHaveLength(10_000)
  expect(stand.server.data.messages.find({ rid: 'id-general' })).toHaveLength(20_000)
})
