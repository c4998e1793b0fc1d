/*
 * Finds "spotify:…" links in a message's text, outside code, and appends an entry with a web
 * address for each. `outsideCode` lets other code change the same stretches of text.
 */
import type { MessageRecord, UrlEntry } from '../../foundation/data/records'

export const musicService = {
  home: 'https://www.spotify.com',
  host: 'open.spotify.com',
  embed: 'https://embed.spotify.com/',
}

/**
 * The capturing group makes `split` keep the code itself: even indexes hold text, odd ones code.
 */
const code = /(```[\s\S]*?```|`[^`]+`)/
const uri = /(?:^|\s)(spotify:[^:\s]+:[^:\s]+(?::[^:\s]+(?::\S+)?)?)(?:\s|$)/g

export const outsideCode = (text: string, change: (stretch: string) => string) =>
  text
    .split(code)
    .map((stretch, index) => (index % 2 === 0 ? change(stretch) : stretch))
    .join('')

const entryFor = (source: string): UrlEntry => {
  // "spotify:user:b:playlist:c:d" gives the path "user/b/playlist/c:d".
  const [, ...parts] = source.split(':')
  // The fourth part may hold colons itself.
  const path = [...parts.slice(0, 3), parts.slice(3).join(':')].filter(Boolean).join('/')
  return { url: `https://${musicService.host}/${path}`, source }
}

/** Adds an entry to `urls` for each "spotify:track:…" in the text. */
export const withMusicLinks = <M extends Pick<MessageRecord, 'msg' | 'urls'>>(message: M): M => {
  const stretches = message.msg.split(code).filter((_, index) => index % 2 === 0)
  const found = stretches.flatMap((stretch) => Array.from(stretch.matchAll(uri), ([, source]) => entryFor(source)))
  // Without a link the same message object comes back.
  return found.length > 0 ? { ...message, urls: [...(message.urls ?? []), ...found] } : message
}
