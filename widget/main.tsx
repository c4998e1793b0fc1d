/*
 * Starts the widget: it follows the page's visibility, joins the popout and the frame, connects,
 * and only then starts the remaining followers and draws the screen. The steps are strung together
 * by `await`, so drawing waits for the connection, while loading the room's messages runs
 * alongside. The host page hears whether to show or hide the widget once the screen is drawn, and
 * after that that it is ready.
 */
import './look.css'
import { render } from 'solid-js/web'
import { refuseStrayClicks } from '../client/platform/doubleClicks'
import { startKeepingFocus } from '../client/platform/keepFocus'
import { updateTranslatedTexts } from '../client/platform/translatedTexts'
import { followUpgrades } from '../client/platform/upgrades'
import { followConversation } from './conversation/conversation'
import { sendCustomFieldsOnceRegistered } from './conversation/customFields'
import { loadRoomMessages } from './conversation/history'
import { shownRoom } from './conversation/messages'
import { reportPresence } from './conversation/presence'
import { startTriggers } from './conversation/triggers'
import { markReadAfterLooking } from './conversation/unread'
import { Screen } from './frame/Screen'
import { parentCall } from './host/bridge'
import { receiveHostCommands } from './host/commands'
import { joinPopoutAndFrame } from './host/popout'
import { keepFrameFitting } from './host/window'
import { followLanguage } from './languages/translate'
import { connect } from './server/connection'
import { startRouter } from './state/router'
import { setState, state } from './state/store'

const trackVisibility = () => setState({ visible: !document.hidden })

/**
 * Also runs at `pageshow`, which fires on the first load too. Adding the same function twice
 * registers it once, so `trackVisibility` has to stay one shared constant; `pagehide` needs that
 * as well to remove it.
 */
const followVisibility = () => {
  trackVisibility()
  document.addEventListener('visibilitychange', trackVisibility)
}

const start = async () => {
  followUpgrades()
  followVisibility()
  // A page that the browser brings back is visible again before it hears of its return.
  addEventListener('pagehide', () => {
    document.removeEventListener('visibilitychange', trackVisibility)
    setState({ visible: false })
  })
  addEventListener('pageshow', followVisibility)

  await joinPopoutAndFrame()
  followConversation()
  markReadAfterLooking()
  await connect()
  const rid = shownRoom()
  // Not awaited, and a failure is swallowed: an unreachable history must not keep the widget from
  // being drawn.
  if (rid) loadRoomMessages(rid).catch(() => {})

  startTriggers()
  sendCustomFieldsOnceRegistered()
  receiveHostCommands()
  reportPresence()
  // The table loads in the background. Texts drawn before it arrives are English and change by
  // themselves, because `t` reads a signal.
  followLanguage()
  startRouter()
  startKeepingFocus()
  updateTranslatedTexts()
  refuseStrayClicks()
  render(Screen, document.getElementById('app')!)

  keepFrameFitting()
  parentCall(state.iframe.visible ? 'showWidget' : 'hideWidget')
  parentCall('ready')

  // Browsers may refuse a worker to a foreign frame; the widget works without it.
  await navigator.serviceWorker?.register('sw.js').catch(() => {})
}

start()
