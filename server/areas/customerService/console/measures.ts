/*
 * Turns livechat rooms and their messages into numbers for the dashboards. `chatsBetween` picks
 * rooms by start time, with the end excluded so that adjoining stretches share no chat, and
 * measures each room once. Small functions then pull one list of numbers out of the measured
 * chats, and others reduce such a list while skipping the missing values. The last functions shape
 * the results as clock times or as title and value pairs.
 */
import type { Server } from '../../../core/server'
import type { LivechatRoom } from '../tables'

/** What the analytics know of one chat. Times are in seconds, and missing where the chat hasn't come that far. */
const measure = ({ data }: Server, room: LivechatRoom) => {
  // Messages with a `t` are left out, so they count neither as messages nor as answers. The loop
  // below relies on the rising order of time.
  const messages = data.messages.find({ rid: room._id }, { sort: { ts: 1 } }).filter(({ t }) => !t)
  const since = (start: Date, end?: Date) => end && (end.getTime() - start.getTime()) / 1000
  const responses: number[] = []
  let asked: Date | undefined
  for (const { u, ts } of messages) {
    // The wait counts from the first of several visitor messages in a row, and one answer ends it.
    // Visitor messages at 0 and 20 seconds and agent messages at 50 and 60 give a single response
    // of 50.
    if (u._id === room.v._id) asked ??= ts
    else if (asked) {
      responses.push(since(asked, ts)!)
      asked = undefined
    }
  }
  // `reaction` runs from the start of the chat, unlike `responses`, which run from a visitor's
  // message.
  return {
    room,
    messages: messages.length,
    responses,
    reaction: since(room.ts!, messages.find(({ u }) => u._id !== room.v._id)?.ts),
    duration: since(room.ts!, room.closedAt),
  }
}

export type Chat = ReturnType<typeof measure>

/** The chats that began in a stretch of time. */
export const chatsBetween = (server: Server, start: Date, end: Date) =>
  server.data.rooms.find({ t: 'l', ts: { $gte: start, $lt: end } }).map((room) => measure(server, room as LivechatRoom))

type Numbers = (number | undefined)[]

const known = (numbers: Numbers) => numbers.filter((number) => number !== undefined)

export const sum = (numbers: Numbers) => known(numbers).reduce((total, number) => total + number, 0)
/**
 * Missing values don't count in the divisor: 10, undefined and 21 give 31 / 2, rounded to 16. The
 * `|| 1` makes an empty list 0 instead of NaN.
 */
export const average = (numbers: Numbers) => Math.round(sum(numbers) / (known(numbers).length || 1))
export const longest = (numbers: Numbers) => Math.round(Math.max(0, ...known(numbers)))
/**
 * Starting from the longest keeps an empty list at 0, where `Math.min` alone would give Infinity.
 */
export const shortest = (numbers: Numbers) => Math.round(Math.min(longest(numbers), ...known(numbers)))

export const durations = (chats: Chat[]) => chats.map(({ duration }) => duration)
export const reactions = (chats: Chat[]) => chats.map(({ reaction }) => reaction)
export const responses = (chats: Chat[]) => chats.flatMap((chat) => chat.responses)
export const firstResponses = (chats: Chat[]) => chats.map((chat) => chat.responses.at(0))
export const messageCount = (chats: Chat[]) => sum(chats.map(({ messages }) => messages))

/** Chats without a name are left out. */
export const groupChats = (chats: Chat[], nameOf: (room: LivechatRoom) => string | undefined) => {
  const names = new Set(chats.map(({ room }) => nameOf(room)).filter((name) => name !== undefined))
  // `nameOf` runs again for each group, so it must give the same name for the same room each time.
  return [...names].sort().map((name) => ({ name, chats: chats.filter(({ room }) => nameOf(room) === name) }))
}

/**
 * Hours don't wrap at 24, and fractions are cut off: 3725 seconds give 01:02:05, and 360000 give
 * 100:00:00.
 */
export const clockTime = (seconds: number) =>
  [seconds / 3600, (seconds / 60) % 60, seconds % 60].map((part) => String(Math.floor(part)).padStart(2, '0')).join(':')

export const figures = (values: Record<string, string | number>) =>
  Object.entries(values).map(([title, value]) => ({ title, value }))

export const conversationFigures = (chats: Chat[]) => ({
  Total_conversations: chats.length,
  Open_conversations: chats.filter(({ room }) => room.open).length,
  Total_messages: messageCount(chats),
})

export const productivityFigures = (chats: Chat[]) => ({
  Avg_response_time: clockTime(average(responses(chats))),
  Avg_first_response_time: clockTime(average(firstResponses(chats))),
  Avg_reaction_time: clockTime(average(reactions(chats))),
})
