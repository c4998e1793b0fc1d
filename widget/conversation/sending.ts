import { createSignal } from 'solid-js'
import { holdReload } from '../../client/platform/upgrades'
import { hostCallback } from '../host/bridge'
import { hostEvents } from '../host/protocol'
import { t } from '../languages/translate'
import { api, failureText, refusalOf } from '../server/api'
import { grantVisitor, loadConfig } from '../server/config'
import { liveSocket } from '../server/connection'
import { showError, showFailure } from '../state/alerts'
import { onChange, setState, state, whileLoading } from '../state/store'
import { whenListening } from './conversation'
import { loadRoomMessages } from './history'
import { countedMessages, isOwn } from './messages'
import { stopTyping } from './typing'

/** What stands in the composer. It outlives a visit to another screen. */
export const [draft, setDraft] = createSignal(state.unsent?.token === state.token ? state.unsent.text : '')
if (state.unsent) setState({ unsent: undefined })

// A page that reloads would lose it.
holdReload(draft)

interface Sent {
  text: string
  /** What is "back" in the draft may have arrived all the same, even if the answer was an error. */
  status: 'waiting' | 'out' | 'back'
  /** The id of the newest message when it was sent, as far as this page knows. */
  after?: string
}

/** What this visitor has sent off, until it is answered or seen. The next visitor gets another set. */
let underWay = new Set<Sent>()

const linesOf = (status: Sent['status']) =>
  [...underWay].map((sent) => (sent.status === status ? `${sent.text}\n` : '')).join('')

const arrivalOf = ({ text, status, after }: Sent) => {
  if (status === 'waiting') return
  const messages = countedMessages()
  const start = messages.findIndex(({ _id }) => _id === after) + 1
  return messages.slice(start).find((message) => message.msg === text && isOwn(message))
}

let opening: Promise<string | undefined> | undefined
/** Until the server's answer nothing can be sent, even if the room is already known from elsewhere. */
let isAskingForRoom = false

onChange(({ user, token }) => {
  for (const sent of underWay) {
    const arrived = arrivalOf(sent)
    if (!arrived) continue
    underWay.delete(sent)
    // It is the arrival of one message, and the same text may be under way twice.
    for (const other of underWay) if (other.text === sent.text) other.after = arrived._id
    if (sent.status === 'back') setDraft(`\n${draft()}\n`.replace(`\n${sent.text}\n`, '\n').slice(1, -1))
  }

  // Until the next visitor's record comes, the last one's stays beside the new token.
  if (!user || (token === state.token && (state.user || user.token !== token))) return
  // The next visitor does not get to read what the last one has written, or has had removed.
  setDraft('')
  underWay = new Set()
  opening = undefined
})

/** Waits a moment at most, and not at all once the page goes. */
const briefly = (work: Promise<unknown>) =>
  new Promise((resolve) => {
    work.then(resolve)
    setTimeout(resolve, 2000)
    for (const event of ['beforeunload', 'pagehide']) addEventListener(event, resolve, { once: true })
  })

const openRoom = async () => {
  const own = underWay
  try {
    if (!state.user) await grantVisitor(state.iframe.guest).then(loadConfig)
    if (state.room) return state.room._id
    isAskingForRoom = true
    const room = await whileLoading(() => api.room(state.triggerAgent?.agent?._id)).finally(
      () => (isAskingForRoom = false),
    )
    if (own !== underWay) return
    setState({ room })
    hostCallback('chat-started')
    // The server answers the first message with the place in the queue.
    await briefly(whenListening())
    return room._id
  } catch (failure) {
    const reason = failureText(failure)
    showError(() => t('Error starting a new conversation: %{reason}', { reason: reason() }), 10_000)
    const event = Object.values(hostEvents).find((name) => name === refusalOf(failure).error)
    if (event) hostCallback(event)
  }
}

/** The id of the visitor's room, which the first message or file opens. Nothing if that failed; the visitor was told. */
const getRoom = () => opening ?? state.room?._id ?? (opening = openRoom().finally(() => (opening = undefined)))

// The next page gives back what can't be sent yet.
addEventListener('pagehide', () => {
  const text = linesOf('waiting').slice(0, -1)
  if (text && (isAskingForRoom || !state.room)) setState({ unsent: { token: state.token, text } })
})

/** Puts unsent texts back in the order of their writing, before whatever the visitor has typed since. */
const giveBack = (sent: Sent) => {
  const earlier = linesOf('back')
  sent.status = 'back'
  const lines = draft() && `${draft()}\n`
  const isKept = lines.startsWith(earlier)
  setDraft((isKept ? linesOf('back') + lines.slice(earlier.length) : `${sent.text}\n${lines}`).slice(0, -1))
}

const deliver = async (text: string, previous: Promise<void>) => {
  const own = underWay
  const sent: Sent = { text, status: 'waiting' }
  own.add(sent)
  const rid = await getRoom()
  // A quick second message must not overtake the first.
  if (rid) await briefly(previous)
  if (own !== underWay) return
  if (!rid) return giveBack(sent)
  sent.status = 'out'
  sent.after = countedMessages().at(-1)?._id ?? state.lastReadMessageId
  try {
    await api.sendMessage(rid, text)
    own.delete(sent)
    // Nothing else would show it before the connection is back.
    if (!liveSocket()) await loadRoomMessages(rid)
  } catch (failure) {
    if (own !== underWay || !own.has(sent)) return
    giveBack(sent)
    showFailure(failure)
  }
}

let lastDelivery = Promise.resolve()

export const sendDraft = async () => {
  // Whatever of it has arrived leaves the draft as the history comes.
  if (state.room && linesOf('back')) {
    try {
      await loadRoomMessages(state.room._id)
    } catch (failure) {
      return showFailure(failure)
    }
  }
  const text = draft()
  setDraft('')
  for (const sent of underWay) if (sent.status === 'back') underWay.delete(sent)
  if (!text.trim()) return
  stopTyping()
  lastDelivery = deliver(text, lastDelivery)
}

const uploadFailureText = (failure: unknown) => () => {
  const { reason, sizeAllowed } = refusalOf(failure)
  if (reason === 'error-type-not-allowed') return t('Media Types Not Accepted.')
  if (reason === 'error-size-not-allowed') return t('File exceeds allowed size of %{size}.', { size: sizeAllowed })
  return t('FileUpload Error')
}

export const uploadFiles = async (files: File[]) => {
  const own = underWay
  const rid = files.length > 0 && (await getRoom())
  if (!rid || own !== underWay) return
  for (const file of files) api.uploadFile(rid, file).catch((failure) => showError(uploadFailureText(failure)))
}
