import { createSignal } from 'solid-js'
import { fileName } from '../../client/platform/checks'
import { holdReload } from '../../client/platform/upgrades'
import { hostCallback } from '../host/bridge'
import { type LiveText, t } from '../languages/translate'
import { isPopout } from '../server/address'
import { api, failureText, refusalOf } from '../server/api'
import { grantVisitor, identify, loadConfig } from '../server/config'
import { liveSocket } from '../server/connection'
import type { Message } from '../server/records'
import { showError, showFailure } from '../state/alerts'
import { ModalManager } from '../state/dialogs'
import { pause } from '../state/pause'
import { route } from '../state/router'
import { onChange, type Sent, setState, state, whileLoading } from '../state/store'
import { departmentId, isNextVisitor, toldGuest } from '../state/visitor'
import { loadRoomMessages } from './history'
import { countedMessages, isOwn } from './messages'
import { stopTyping } from './typing'

/** What stands in the composer. It outlives a visit to another screen. */
export const [draft, setDraft] = createSignal('')

// A reload would take the keys of whoever is writing.
holdReload(draft)

/** What the visitor has sent off, until it is answered or seen. The next visitor gets another set. */
let underWay = new Set<Sent>()

/** The texts in the box, in their order: each that has come back, on lines of its own, and what is new around them. */
const inBox = () => {
  const texts: Sent[] = []
  let rest = `\n${draft()}\n`
  for (const sent of underWay) {
    if (sent.status !== 'back') continue
    const start = rest.indexOf(`\n${sent.text}\n`)
    if (start < 0) {
      // The visitor has changed it, which makes it a new one.
      underWay.delete(sent)
      continue
    }
    texts.push({ text: rest.slice(1, start), status: 'draft' }, sent)
    rest = rest.slice(start + sent.text.length + 1)
  }
  texts.push({ text: rest.slice(1, -1), status: 'draft' })
  return texts.filter(({ text }) => text.trim())
}

/** What is typed behind a text that has come back begins a new line. */
const fillBox = (texts: Sent[]) =>
  setDraft(texts.map(({ text }) => text).join('\n') + (texts.at(-1)?.status === 'back' ? '\n' : ''))

/** Puts it behind what is back of the earlier ones, and before whatever the visitor has typed since. */
const giveBack = (sent: Sent) => {
  if (sent.status === 'back') return
  const texts = inBox()
  const sentOff = [...underWay]
  const earlier = sentOff.slice(0, sentOff.indexOf(sent))
  texts.splice(texts.findLastIndex((text) => earlier.includes(text)) + 1, 0, sent)
  Object.assign(sent, { status: 'back', after: sent.after ?? newestId() })
  fillBox(texts)
}

/** Empties the box. What had come back may have arrived all the same, so it goes on as itself. */
const takeOut = () => {
  const texts = inBox()
  for (const sent of texts) if (underWay.delete(sent)) sent.status = 'out'
  setDraft('')
  return texts
}

const newestId = () => countedMessages().at(-1)?._id ?? state.lastReadMessageId

const markAsOut = (sent: Sent) => Object.assign(sent, { status: 'out', after: newestId() })

const arrivalOf = ({ text, isFile, status, after }: Sent) => {
  if (status === 'draft') return
  const messages = countedMessages()
  const start = messages.findIndex(({ _id }) => _id === after) + 1
  const isIt = ({ msg, attachments }: Message) =>
    isFile ? attachments?.some(({ title }) => title === text) : msg === text
  return messages.slice(start).find((message) => isIt(message) && isOwn(message))
}

let opening: Promise<string | undefined> | undefined

onChange((previous, adopted) => {
  for (const sent of underWay) {
    const arrived = arrivalOf(sent)
    if (!arrived) continue
    if (sent.status === 'back') fillBox(inBox().filter((text) => text !== sent))
    underWay.delete(sent)
    // It is the arrival of one message, and the same text may be under way twice.
    for (const other of underWay) if (other.text === sent.text) other.after = arrived._id
  }

  if (isNextVisitor(previous)) {
    // The next visitor does not get to read what the last one has written, or has had removed.
    setDraft('')
    underWay = new Set()
    opening = undefined
  }

  // What another tab does concerns the one that the visitor uses: its pop-out may have closed because of a click here.
  if (adopted && !document.hasFocus()) return
  const isMoving = state.undocked !== previous.undocked
  if (isPopout || !state.undocked) {
    if (isMoving || state.unfinished !== previous.unfinished || state.visible !== previous.visible) takeUp()
  } else if (isMoving) leave(takeOut())
})

const isWithoutAgent = (failure: unknown) => refusalOf(failure).error === 'no-agent-online'

/** Others are online, so that the form has to be kept open for the message that it takes over. */
const offerForm = async (text: LiveText) => {
  const own = underWay
  // The question would take the keys of whoever is writing on.
  for (let written = ''; draft() !== written; await pause(1000)) written = draft()
  if (state.room || own !== underWay) return
  const isWanted = await ModalManager.confirm(text, () => t('Leave a message'))
  // Another tab may have reached somebody.
  if (!isWanted || state.room) return
  setState({ filling: true })
  route('/leave-message')
}

const openRoom = async () => {
  const own = underWay
  const askForRoom = () => api.room(state.triggerAgent?.agent?._id)

  /** The visitor's department may have been deleted, or was never their choice. It must not lock them out. */
  const askWithoutDepartment = async (failure: unknown) => {
    if (!isWithoutAgent(failure)) throw failure
    await loadConfig()
    const isWanted = departmentId(state.department) && state.department !== state.defaultDepartment
    if (own !== underWay || !state.config.online || isWanted) throw failure
    await grantVisitor({ department: '' })
    return askForRoom()
  }

  try {
    if (!state.user) await identify(toldGuest())
    // The page has named the visitor meanwhile, and the server knows nobody of that name.
    if (!state.user && own === underWay) await identify(toldGuest())
    if (own !== underWay) return
    if (state.room) return state.room._id
    const room = await askForRoom().catch(askWithoutDepartment)
    if (own !== underWay) return
    // A greeting's agent need not be the one who takes the chat.
    setState({ room, ...(!room.servedBy && { agent: undefined }) })
    hostCallback('chat-started')
    return room._id
  } catch (failure) {
    if (own !== underWay) return
    let reason = failureText(failure)
    if (isWithoutAgent(failure)) {
      // The form there takes over what was written.
      if (!state.config.online) return void route('/leave-message')
      hostCallback('no-agent-online')
      const department = state.config.departments.find(({ _id }) => _id === state.department)?.name
      reason = () => t('No available agents to transfer') + (department ? ` (${department})` : '')
    }
    const text = () => t('Error starting a new conversation: %{reason}', { reason: reason() })
    if (isWithoutAgent(failure) && state.config.settings.displayOfflineForm) offerForm(text)
    else showError(text, 10_000)
  }
}

/** The id of the visitor's room, which the first message or file opens. Nothing if that failed; the visitor was told. */
const getRoom = () => opening ?? state.room?._id ?? (opening = openRoom().finally(() => (opening = undefined)))

/** Leaves texts to the next page or the other window. */
const leave = (texts: Sent[]) => {
  // Another tab may have gone before.
  if (texts.length > 0) setState({ unfinished: [...texts, ...state.unfinished] })
}

addEventListener('pagehide', () => {
  for (const sent of underWay) if (sent.status === 'draft') markAsOut(sent)
  leave([...takeOut(), ...underWay])
})

/** Goes on with what was left. What had been sent and the history lacks is given back; a file can only be named. */
const takeUp = async () => {
  const { unfinished } = state
  // It is for the tab that the visitor sees.
  if (!state.visible || unfinished.length === 0) return
  setState({ unfinished: [] })
  fillBox([...inBox(), ...unfinished.filter(({ status }) => status === 'draft')])
  for (const sent of unfinished) if (sent.status !== 'draft') underWay.add(sent)
  const lost = unfinished.filter(({ status }) => status === 'out')
  if (lost.length === 0) return
  // The first text may have opened the room.
  await loadConfig().catch(() => {})
  if (state.room) await loadRoomMessages(state.room._id).catch(() => {})
  for (const one of lost) {
    if (!underWay.has(one)) continue
    if (!one.isFile) giveBack(one)
    else if (underWay.delete(one)) showError(() => `${one.text}: ${t('FileUpload Error')}`, 0)
  }
}
takeUp()

/** Shows what the server has taken also if the connection is down, or has gone silent without closing. */
const seeArrive = async (sent: Sent, rid: string) => {
  if (liveSocket()) await pause(2000)
  if (state.room?._id === rid && !arrivalOf(sent)) await loadRoomMessages(rid).catch(() => {})
}

const post = async (sent: Sent, rid: string, request: () => Promise<unknown>) => {
  markAsOut(sent)
  await request()
  if (underWay.delete(sent)) seeArrive(sent, rid)
}

/**
 * When the next text may go out: it must not overtake the last one, and waits a moment at most for its answer. If that
 * one fails at once, those behind it come back with it.
 */
let turn: Promise<unknown> = Promise.resolve()

const deliver = async (sent: Sent) => {
  const mayHaveArrived = sent.status === 'out'
  underWay.add(sent)
  const rid = await getRoom()
  if (!underWay.has(sent)) return
  if (!rid) return giveBack(sent)
  // Then it leaves `underWay` as the history comes.
  const ready = turn.then<unknown>(() => mayHaveArrived && loadRoomMessages(rid))
  const posted = ready.then<unknown>(() => underWay.has(sent) && post(sent, rid, () => api.sendMessage(rid, sent.text)))
  turn = ready.then(() => Promise.race([posted, pause(2000)]))
  turn.catch(() => (turn = Promise.resolve()))
  try {
    await posted
  } catch (failure) {
    if (!underWay.has(sent)) return
    giveBack(sent)
    showFailure(failure)
  }
}

export const sendDraft = () => {
  const texts = takeOut()
  if (texts.length > 0) stopTyping()
  for (const sent of texts) whileLoading(() => deliver(sent))
}

const uploadFailureText = (failure: unknown) => () => {
  const { reason, sizeAllowed } = refusalOf(failure)
  if (reason === 'error-type-not-allowed') return t('Media Types Not Accepted.')
  if (reason === 'error-size-not-allowed') return t('File exceeds allowed size of %{size}.', { size: sizeAllowed })
  return t('FileUpload Error')
}

export const uploadFiles = async (files: File[]) => {
  if (files.length === 0) return
  const upload = async (file: File, room: Promise<string | undefined>) => {
    const sent: Sent = { text: fileName(file.name)!, isFile: true, status: 'draft' }
    underWay.add(sent)
    const rid = await room
    if (rid) {
      try {
        await post(sent, rid, () => api.uploadFile(rid, file))
      } catch (failure) {
        // Perhaps only the answer was lost.
        await loadRoomMessages(rid).catch(() => {})
        if (underWay.has(sent)) showError(uploadFailureText(failure))
        // A page that goes may lose its requests a moment before it hears of it.
        await pause(500)
      }
    }
    underWay.delete(sent)
  }
  const room = Promise.resolve(getRoom())
  for (const file of files) whileLoading(() => upload(file, room))
}
