import { namePattern } from '../../foundation/chat/namePattern'
import { type RoomData, roomTypes } from '../../foundation/chat/roomTypes'
import { checkRoom } from '../../foundation/data/checks'
import { ChatRoom, Users } from '../../foundation/data/collections'
import { settings } from '../../foundation/settings'
import { accounts } from '../../platform/accounts'
import { escapeHTML, unescapeHTML } from '../../platform/markup'
import { onDemand } from '../../platform/onDemand'
import { realtime } from '../../platform/realtime'
import { hide, type Rendering, type Step } from './rendering'

const titleFields = { t: 1, name: 1, fname: 1, prid: 1 } as const

const link = (classes: string, data: string, value: string, label: string, title = '') =>
  `<a class="mention-link mention-link--${classes}" data-${data}="${escapeHTML(value)}"${title && ` title="${escapeHTML(title)}"`}>` +
  `${escapeHTML(label)}</a>`

/** Discussions that the user isn't in, by id, as far as the server tells of them. */
const others = new Map<string, () => RoomData | undefined>()
let lastAnswer: Promise<unknown> = Promise.resolve()
accounts.onLogout(() => {
  others.clear()
  lastAnswer = Promise.resolve()
})

/** A discussion's name is an id, which says nothing to a reader. */
const isId = (name: string) => /^[\dA-Za-z]{17}$/.test(name)

/** One after another: a text can name hundreds, and all at once they would use up what the server grants its reader. */
const askFor = (rid: string) => {
  const ask = () => {
    const answer = lastAnswer
      .then(() => (others.has(rid) ? realtime.call('getRoomById', rid) : undefined))
      .then((sent): RoomData => checkRoom(sent) ?? {})
      .catch((): RoomData => ({}))
    lastAnswer = answer
    return answer
  }
  if (!others.has(rid)) others.set(rid, onDemand<RoomData>(ask))
  return others.get(rid)!()
}

/** Links "@name" and "#room" if the server has recognised them, or if the message is still being sent. */
export const mentions = (): Step => {
  const name = namePattern()
  const useRealName = settings.get('UI_Use_Real_Name')
  const me = Users.findOne(accounts.userId() ?? '', { fields: { username: 1 } })?.username

  const userLink = ({ temp, mentions }: Rendering, username: string) => {
    if (username === 'all' || username === 'here')
      return link(`${username} mention-link--group`, 'group', username, username)
    const named = mentions?.find((mention) => mention.username === username)
    const label = temp ? username : useRealName ? named?.name : named?.username
    const classes = username === me ? 'me mention-link--user' : 'user'
    return label && link(classes, 'username', username, label, useRealName ? username : label)
  }
  const roomLink = ({ temp, channels }: Rendering, name: string) => {
    const named = channels?.find((channel) => channel.name === name)
    // The server recognises no private discussion.
    const known = named?._id ?? (isId(name) && { name, prid: { $exists: true } })
    const own = known ? ChatRoom.findOne(known, { fields: titleFields }) : undefined
    const _id = named?._id ?? own?._id
    if (!_id && !temp) return undefined
    const room = own ?? (_id && isId(name) ? askFor(_id) : undefined)
    const title = room && roomTypes.getRoomName(room.t ?? '', room)
    return link('room', 'channel', _id ?? name, `#${title ?? name}`)
  }
  const forms = [
    { mark: '@', draw: userLink },
    { mark: '#', draw: roomLink },
  ].map(({ mark, draw }) => ({ mark, draw, pattern: new RegExp(`(^|\\s|>)${mark}(${name}(?:@${name})?)`, 'gm') }))

  return (message) => {
    for (const { mark, draw, pattern } of forms) {
      if (!message.html.includes(mark)) continue
      message.html = message.html.replace(pattern, (typed, before: string, mentioned: string) => {
        const markup = draw(message, unescapeHTML(mentioned))
        return markup ? before + hide(message, markup, mark + mentioned) : typed
      })
    }
  }
}
