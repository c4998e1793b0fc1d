/*
 * Implements a poll that lives in a chat message. The slash command opens a dialog, submitting it
 * posts a message and records the poll under that message's id, and a later vote finds the poll by
 * the same id, changes it and rebuilds the message's blocks. The votes themselves are kept in
 * memory in `polls`; the message holds only their rendering. Clicks in the dialog and in the
 * message both arrive through `interact`, with a room's id as container in the first case and a
 * message's in the second.
 */
import type { Interaction, View } from '../../../client/apps/blocks/model'
import { UIKitIncomingInteractionType, UIKitInteractionType } from '../../../client/apps/protocol'
import type { AppSetting } from '../../../client/apps/records'
import { getI18nKeyForApp } from '../../../client/apps/textKeys'
import { type Draft, postMessage, requireWritableRoom } from '../../chat/messages'
import { perServer } from '../../core/area'
import { check } from '../../core/check'
import type { HttpRequest } from '../../core/request'
import type { Server } from '../../core/server'
import { lunchIcon, lunchId, type Poll, pollBlocks, pollView } from './lunchBlocks'
import { officeBundle, type Package } from './packages'

const { ERRORS, MODAL_OPEN, MODAL_UPDATE, MODAL_CLOSE } = UIKitInteractionType

/** By message id. */
const polls = perServer(() => new Map<string, Poll>())

export const postPoll = (server: Server, message: Omit<Draft, 'msg'>, fields: Omit<Poll, 'votes'>) => {
  const poll = { ...fields, votes: new Map() }
  // The message is posted first because its id is the key; `act` later changes this same poll
  // object.
  polls(server).set(postMessage(server, { ...message, msg: poll.question, blocks: pollBlocks(poll) })._id, poll)
}

const submit = (server: Server, request: HttpRequest, { id, state = {} }: View): Interaction => {
  // State is nested by block id and action id, which `pollView` makes equal, hence the name twice.
  // A missing answer gives an empty string.
  const text = (name: string) => String(state[name]?.[name] ?? '').trim()
  // One place per line: `Noodle bar`, `Pizzeria` and a last field with `Market hall`, a blank line
  // and `Park` give five lines, of which `filter(Boolean)` below keeps four.
  const lines = Object.keys(state).flatMap((name) => (name.startsWith('choice-') ? text(name).split('\n') : []))
  // Only the first two places are required; added ones may be left empty.
  const missing = ['question', 'choice-1', 'choice-2'].filter((name) => !text(name))
  if (missing.length > 0) {
    return {
      type: ERRORS,
      viewId: id,
      errors: Object.fromEntries(missing.map((name) => [name, 'Please fill this in'])),
    }
  }
  const poll = {
    question: text('question'),
    choices: lines.filter(Boolean),
    day: text('day'),
    meetingPoint: text('point'),
    diets: text('diets').split(','),
  }
  // The dialog's id is the room's, and the room is checked for writing before anything is posted.
  postPoll(server, { rid: requireWritableRoom(request, id)._id, u: request.requireUser() }, poll)
  return { type: MODAL_CLOSE, viewId: id }
}

const act = (server: Server, request: HttpRequest, value: string): Interaction | undefined => {
  const { actionId, container } = request.body
  check(container, 'object')
  check(container.id, 'string')
  // Answered before the lookups, as the dialog belongs to no message. The button carries the new
  // count, so `3` gives three places; beyond 10 it stays at 10.
  if (actionId === 'add') return { type: MODAL_UPDATE, view: pollView(container.id, Math.min(Number(value), 10)) }

  const message = server.data.messages.findOne(container.id)
  const poll = polls(server).get(container.id)
  if (!message || !poll) return undefined
  // Membership is checked before any vote or closing takes effect.
  const username = request.requireMember(message.rid).u.username!
  if (actionId === 'new') return { type: MODAL_OPEN, view: pollView(message.rid) }
  // A vote replaces the voter's earlier one, as the map has one entry per username. On a closed
  // poll, voting and withdrawing change nothing.
  if (actionId === 'menu') poll.closed = !poll.closed
  else if (actionId === 'vote' && !poll.closed) poll.votes.set(username, value)
  else if (actionId === 'withdraw' && !poll.closed) poll.votes.delete(username)
  // Without this the message would go on showing the old votes.
  server.data.messages.update(message._id, { $set: { blocks: pollBlocks(poll) } })
}

/**
 * The id doubles as the label's text key; `more` comes last and can override the rest.
 */
const setting = (id: string, type: string, packageValue: unknown, more?: Partial<AppSetting>): AppSetting => ({
  id,
  type,
  packageValue,
  i18nLabel: id,
  ...more,
})

/** The sample app. It uses every block and element; its settings and its endpoint are only there to be shown. */
export const lunch: Package = {
  info: {
    id: lunchId,
    name: 'Lunch Poll',
    version: '1.4.0',
    author: { name: 'Canteen Labs', homepage: 'https://canteen.example', support: 'help@canteen.example' },
    summary: 'Settles where the team eats',
    description: 'Type /lunch in a room, name a few places, and let everybody vote.',
    iconFileContent: lunchIcon,
    categories: ['Teams', 'Fun'],
    bundledIn: [officeBundle],
  },
  settings: [
    setting('Office', 'string', 'Harbour Street 5', { i18nDescription: 'Office_hint' }),
    setting('Minutes', 'int', 30),
    setting('Anonymous', 'boolean', false),
    setting('Reminder', 'select', 'never', { values: ['never', 'daily'].map((key) => ({ key, i18nLabel: key })) }),
    setting('Language', 'language', ''),
    setting('Colour', 'color', '#d9730d'),
    setting('MapKey', 'password', '', { i18nAlert: 'MapKey_alert' }),
    setting('Favourites', 'code', '["Noodle bar", "Pizzeria"]'),
  ],
  languages: {
    en: {
      Command: 'Asks the room where to have lunch',
      Office: 'Address of the office',
      Office_hint: 'Walking times are measured *from here*.',
      Minutes: 'Minutes until a poll closes',
      Anonymous: 'Hide who voted',
      never: 'Never',
      daily: 'Every day at eleven',
      MapKey: 'Key of the map service',
      MapKey_alert: 'The service charges for each request.',
    },
    de: { Command: 'Fragt den Raum, wo es Mittagessen gibt' },
  },
  apis: [
    {
      methods: ['get', 'post'],
      path: 'places/:city',
      computedPath: `/api/apps/public/${lunchId}/places/:city`,
      examples: {
        get: { params: { city: 'lisbon' }, query: { open: true, limit: 5 } },
        post: { params: { city: 'lisbon' }, content: { name: "Rosa's kitchen" } },
      },
    },
  ],
  commands: (server) => ({
    lunch: {
      description: getI18nKeyForApp('Command', lunchId),
      run(caller, _params, { rid }, { triggerId }) {
        const answer = { type: MODAL_OPEN, triggerId: String(triggerId), view: pollView(String(rid)) }
        // The dialog is pushed to the user with the command's `triggerId`; one opened by `act`
        // returns as the reply to its request instead.
        server.notifyUser(caller.requireUser()._id, 'uiInteraction', answer)
      },
    },
  }),
  interact(server, request) {
    const { type, payload } = request.body
    check(payload, 'object')
    if (type === UIKitIncomingInteractionType.BLOCK) return act(server, request, String(payload.value))
    if (type === UIKitIncomingInteractionType.VIEW_SUBMIT) return submit(server, request, payload.view as View)
  },
}
