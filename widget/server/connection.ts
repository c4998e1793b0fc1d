import { t } from '../languages/translate'
import { dismissAlert, showAlert } from '../state/alerts'
import { state } from '../state/store'
import { serverUrl } from './address'
import { loadConfig } from './config'
import { Socket } from './socket'

const retryDelay = 5000
const disconnectedAlertId = 'LIVECHAT_DISCONNECTED'
const connectedAlertId = 'LIVECHAT_CONNECTED'

let socket: Socket | undefined
let wasLost = false
let catchUp = async () => {}

/** The realtime connection, while it is up. */
export const liveSocket = () => socket

/** Sets what has to succeed on every new connection. If it fails, the connection is tried again. */
export const onConnected = (work: () => Promise<void>) => {
  catchUp = work
}

const handleDisconnected = () => {
  socket = undefined
  setTimeout(connect, retryDelay)
  if (wasLost) return
  wasLost = true
  dismissAlert(connectedAlertId)
  showAlert({ id: disconnectedAlertId, text: () => t('Livechat is not connected.'), tone: 'error', timeout: 0 })
}

const handleConnected = () => {
  if (!wasLost) return
  wasLost = false
  dismissAlert(disconnectedAlertId)
  showAlert({ id: connectedAlertId, text: () => t('Livechat connected.'), tone: 'success' })
}

const openSocket = async () => {
  let attempt: Socket | undefined
  try {
    attempt = new Socket(serverUrl, handleDisconnected)
    await attempt.opened
    socket = attempt
    // A refusal takes nothing from the visitor that REST can give.
    await attempt.call('livechat:setUpConnection', { token: state.token }).catch(console.warn)
    await catchUp()
    if (socket === attempt) handleConnected()
  } catch {
    if (attempt) attempt.close()
    else handleDisconnected()
  }
}

/**
 * Connects, and keeps doing so after every failure or loss. Resolves once the server has told its configuration, or
 * could not be reached: a realtime connection may take long, or never come.
 */
export const connect = async () => {
  try {
    await loadConfig()
  } catch {
    return handleDisconnected()
  }
  openSocket()
}
