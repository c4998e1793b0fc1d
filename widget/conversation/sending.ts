import { createSignal } from 'solid-js'
import { holdReload } from '../../client/platform/upgrades'
import { hostCallback } from '../host/bridge'
import { hostEvents } from '../host/protocol'
import { t } from '../languages/translate'
import { api, failureText, isRefusal, refusalOf } from '../server/api'
import { grantVisitor, loadConfig } from '../server/config'
import { showError, showFailure } from '../state/alerts'
import { onChange, setState, state, whileLoading } from '../state/store'
import { whenListening } from './conversation'
import { loadRoomMessages } from './history'
import { countedMessages, isOwn } from './messages'
import { stopTyping } from './typing'

/** What stands in the composer. It outlives a visit to another screen. */
export const [draft, setDraft] = createSignal('')

// A page that reloads would lose it.
holdReload(draft)

interface Sent {
  text: string
  /** The id of the newest message before it, as far as this page knows. */
  after?: string
}

const unanswered = new Set<Sent>()
/** What was given back without an answer. It may have arrived all the same. */
const doubtful = new Set<Sent>()

const hasArrived = ({ text, after }: Sent) => {
  const messages = countedMessages()
  const start = messages.findIndex(({ _id }) => _id === after) + 1
  return messages.slice(start).some((message) => message.msg === text && isOwn(message))
}

let opening: Promise<string | undefined> | undefined
/** Another number is another visitor. */
let visitor = 1

onChange(({ user, token }) => {
  for (const sent of unanswered) if (hasArrived(sent)) unanswered.delete(sent)
  for (const sent of doubtful) {
    if (!hasArrived(sent)) continue
    doubtful.delete(sent)
    setDraft(`\n${draft()}\n`.replace(`\n${sent.text}\n`, '\n').slice(1, -1))
  }

  if (!user || token === state.token) return
  // The next visitor does not get to read what the last one has written.
  visitor++
  setDraft('')
  doubtful.clear()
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
  try {
    if (!state.user) await grantVisitor(state.iframe.guest).then(loadConfig)
    if (state.room) return state.room._id
    const { token } = state
    const room = await whileLoading(() => api.room(state.triggerAgent?.agent?._id))
    if (state.token !== token) return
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
const getRoom = () => state.room?._id ?? (opening ??= openRoom().finally(() => (opening = undefined)))

let givenBack = ''

/** Puts unsent texts back in the order of their writing, before whatever the visitor has typed since. */
const giveBack = (text: string) => {
  const earlier = draft().startsWith(givenBack) ? givenBack : ''
  const typedSince = draft().slice(earlier.length).replace(/^\n/, '')
  givenBack = earlier ? `${earlier}\n${text}` : text
  setDraft(typedSince ? `${givenBack}\n${typedSince}` : givenBack)
}

const deliver = async (text: string, previous: Promise<void>) => {
  const writer = visitor
  const rid = await getRoom()
  // A quick second message must not overtake the first.
  if (rid) await briefly(previous)
  if (visitor !== writer) return
  if (!rid) return giveBack(text)
  const sent = { text, after: countedMessages().at(-1)?._id ?? state.lastReadMessageId }
  unanswered.add(sent)
  try {
    await api.sendMessage(rid, text)
    unanswered.delete(sent)
  } catch (failure) {
    const isSeen = !unanswered.delete(sent)
    const isRefused = isRefusal(failure)
    if (visitor !== writer || (isSeen && !isRefused)) return
    if (!isRefused) doubtful.add(sent)
    giveBack(text)
    showFailure(failure)
  }
}

let lastDelivery = Promise.resolve()

export const sendDraft = async () => {
  // Whatever of it has arrived leaves the draft as the history comes.
  if (state.room && doubtful.size > 0) {
    try {
      await loadRoomMessages(state.room._id)
    } catch (failure) {
      return showFailure(failure)
    }
  }
  const text = draft()
  setDraft('')
  givenBack = ''
  doubtful.clear()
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
  const rid = files.length > 0 && (await getRoom())
  if (!rid) return
  for (const file of files) api.uploadFile(rid, file).catch((failure) => showError(uploadFailureText(failure)))
}
