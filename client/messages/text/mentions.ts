import { namePattern } from '../../foundation/chat/namePattern'
import { Users } from '../../foundation/data/collections'
import { settings } from '../../foundation/settings'
import { accounts } from '../../platform/accounts'
import { escapeHTML, unescapeHTML } from '../../platform/markup'
import { hide, type Rendering, type Step } from './rendering'

const link = (classes: string, data: string, value: string, label: string, title = '') =>
  `<a class="mention-link mention-link--${classes}" data-${data}="${escapeHTML(value)}"${title && ` title="${escapeHTML(title)}"`}>` +
  `${escapeHTML(label)}</a>`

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
  const roomLink = ({ temp, channels }: Rendering, room: string) => {
    const named = channels?.find((channel) => channel.name === room)
    return (named || temp) && link('room', 'channel', named?._id ?? room, `#${room}`)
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
