import { createSignal } from 'solid-js'
import { hostCallback } from '../host/bridge'
import { hostEvents } from '../host/protocol'
import { t } from '../languages/translate'
import { api, failureText, isRefusal, refusalOf } from '../server/api'
import { grantVisitor, loadConfig } from '../server/config'
import { showError, showFailure } from '../state/alerts'
import { onChange, setState, state, whileLoading } from '../state/store'
import { isOwn } from './messages'
import { stopTyping } from './typing'

/** What stands in the composer. It outlives a visit to another screen. */
export const [draft, setDraft] = createSignal('')

// The next visitor does not get to read it.
onChange(({ user, token }) => user && token !== state.token && setDraft(''))

const openRoom = async () => {
  try {
    if (!state.user) await grantVisitor(state.iframe.guest).then(loadConfig)
    if (state.room) return state.room._id
    const room = await whileLoading(() => api.room(state.triggerAgent?.agent?._id))
    setState({ room })
    hostCallback('chat-started')
    return room._id
  } catch (failure) {
    const reason = failureText(failure)
    showError(() => t('Error starting a new conversation: %{reason}', { reason: reason() }), 10_000)
    const event = Object.values(hostEvents).find((name) => name === refusalOf(failure).error)
    if (event) hostCallback(event)
  }
}

let opening: Promise<string | undefined> | undefined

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

/** What was given back without an answer, and how to tell that it has arrived all the same. */
const unsure = new Map<string, () => boolean>()

onChange(() => {
  for (const [text, hasArrived] of unsure) {
    if (!hasArrived()) continue
    unsure.delete(text)
    setDraft(`\n${draft()}\n`.replace(`\n${text}\n`, '\n').slice(1, -1))
  }
})

/** A quick second message must not overtake the first, but it waits only a moment, and not at all once the page goes. */
const awaitTurn = (previous: Promise<void>) =>
  new Promise((resolve) => {
    previous.then(resolve)
    setTimeout(resolve, 2000)
    for (const event of ['beforeunload', 'pagehide']) addEventListener(event, resolve, { once: true })
  })

const deliver = async (text: string, room: ReturnType<typeof getRoom>, previous: Promise<void>) => {
  const rid = await room
  if (!rid) return giveBack(text)
  const { token } = state
  await awaitTurn(previous)
  const newest = state.messages.findLast(({ rid }) => rid)?.ts ?? ''
  const hasArrived = () => state.messages.some((one) => one.msg === text && one.ts > newest && isOwn(one))
  try {
    await api.sendMessage(rid, text)
  } catch (failure) {
    const isUnanswered = !isRefusal(failure)
    // The next visitor does not get to read it.
    if (state.token !== token || (isUnanswered && hasArrived())) return
    if (isUnanswered) unsure.set(text, hasArrived)
    giveBack(text)
    showFailure(failure)
  }
}

let lastDelivery = Promise.resolve()

export const sendDraft = () => {
  const text = draft()
  setDraft('')
  givenBack = ''
  if (!text.trim()) return
  stopTyping()
  const room = getRoom()
  lastDelivery = deliver(text, room, lastDelivery)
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
