/*
 * Attaches link previews to messages from a small table of known addresses, and serves the picture
 * that one of them shows. `urlsIn` builds the entries for new drafts, edited messages and sample
 * messages alike.
 */
import type { UrlEntry } from '../../client/foundation/data/records'
import { withMusicLinks } from '../../client/messages/previews/musicLinks'
import { content, inlined } from '../core/replies'
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'
import picture from '../sample/room-list.png?inline'

export const settings = [
  publicSettings('Message > Previews', {
    MapView_Enabled: false,
    MapView_GMapsAPIKey: { value: '', enabledBy: 'MapView_Enabled' },
    API_Embed: true,
    API_EmbedDisabledFor: { value: '', enabledBy: 'API_Embed' },
  }),
]

const picturePath = '/stand-in/room-list.png'
const page = (meta: UrlEntry['meta']) => ({ headers: { contentType: 'text/html; charset=utf-8' }, meta })

/** A real server fetches each address. The stand-in never leaves the machine, and knows just these. */
const knownAddresses = ({ url }: Server): Record<string, Partial<UrlEntry>> => ({
  'https://parlonet.example/notes/room-list': page({
    ogTitle: 'Ten thousand rows on an old phone',
    ogDescription: 'What we measured, what we threw away, and why the list draws only what is in sight.',
    ogImage: url + picturePath,
  }),
  'https://quotes.example/simplicity': page({
    oembedProviderName: 'Quotes',
    oembedProviderUrl: 'https://quotes.example/',
    oembedTitle: 'On simplicity',
    oembedUrl: 'https://quotes.example/simplicity',
    oembedHtml: '<blockquote><p>The quickest code is the code that <em>never runs</em>.</p></blockquote>',
  }),
  [url + picturePath]: { headers: { contentType: 'image/png' } },
  [`${url}/sounds/seasons.mp3`]: { headers: { contentType: 'audio/mpeg' } },
})

const urlsIn = (server: Server, msg: string) => {
  // The last character may not be a punctuation mark such as a full stop or comma, so a link that
  // ends a sentence is found without it. The set drops repeats, and also accepts the null that
  // `match` gives when there is no link.
  const addresses = new Set(msg.match(/https?:\/\/[^\s<>)]*[^\s<>).,!?]/g))
  const urls = [...addresses].map((url): UrlEntry => {
    const known = knownAddresses(server)[url]
    // An unknown address is kept as a bare entry without a preview.
    if (!known) return { url }
    const { host, protocol } = new URL(url)
    return { url, parsedUrl: { host, protocol }, ...known }
  })
  return withMusicLinks({ msg, urls }).urls
}

export const register = (server: Server) => {
  const { messages } = server.data

  server.route('GET', picturePath, () => content('png', inlined(picture)))

  server.hooks.on('beforeMessagePosted', (draft) => {
    // A draft with a type, such as an encrypted one, is not searched for links. The draft is
    // changed in place, before it is stored.
    const urls = draft.t ? [] : urlsIn(server, draft.msg)
    if (urls.length > 0) draft.urls = urls
  })

  messages.onChange((action, { _id, msg, urls: old = [] }, before) => {
    // The update below triggers this listener again, but with the same `msg`, so it stops here and
    // does not loop.
    if (action !== 'updated' || msg === before?.msg) return
    // Old entries count as well: when an edit takes out the last link, the empty list must still
    // be written to clear them.
    const urls = urlsIn(server, msg)
    // Later, so that the edit itself reaches the clients first.
    if (urls.length + old.length > 0) queueMicrotask(() => messages.update(_id, { $set: { urls } }))
  })
}

/**
 * Works on the messages already in the table, so it must run after they have been put there.
 */
export const sample = (server: Server) => {
  const { messages } = server.data
  messages.fill(
    messages.find().map((one) => (one.msg.includes('https://') ? { ...one, urls: urlsIn(server, one.msg) } : one)),
  )
}

/**
 * The 19 spaces set each "or" under "send".
 */
export const hints = (server: Server) => [
  `Link previews      send ${Object.keys(knownAddresses(server)).join(`\n${' '.repeat(19)}or `)}`,
]
