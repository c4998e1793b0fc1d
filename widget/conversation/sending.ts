import { createSignal } from 'solid-js'
import { hostCallback } from '../host/bridge'
import { hostEvents } from '../host/protocol'
import { t } from '../languages/translate'
import { api, failureText, refusalOf } from '../server/api'
import { grantVisitor, loadConfig } from '../server/config'
import { showError, showFailure } from '../state/alerts'
import { onChange, setState, state, whileLoading } from '../state/store'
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

const deliver = async (text: string, room: ReturnType<typeof getRoom>) => {
  const rid = await room
  if (!rid) return giveBack(text)
  try {
    await api.sendMessage(rid, text)
  } catch (failure) {
    giveBack(text)
    showFailure(failure)
  }
}

/** Messages leave one after the other, or a quick second one could overtake the first. */
let outbox = Promise.resolve()

export const sendDraft = () => {
  const text = draft()
  setDraft('')
  givenBack = ''
  if (!text.trim()) return
  stopTyping()
  const room = getRoom()
  outbox = outbox.then(() => deliver(text, room))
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
