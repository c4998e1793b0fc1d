/*
 * Takes the user into a room's conference and out again. `join` opens a window if the settings
 * want one, waits for the token and the embedding interface, then fills the window or embeds the
 * conference, and finally enters the call and starts the heartbeat. What has to be undone listens
 * to the abort signal of `participation`. Hanging up, closing the window, stopping the call and a
 * change of settings all lead to `leave`, which aborts it and closes the panel.
 */
import { onCleanup } from 'solid-js'
import { Users } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { accounts } from '../../platform/accounts'
import { autorun, nonreactive, ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { latest } from '../../platform/requests'
import { whenClosed } from '../../platform/whenClosed'
import { RoomManager } from '../../rooms/RoomManager'
import { handleError } from '../../shell/errors'
import type { ParlonetTabBar } from '../../shell/TabBar'
import { enterCall } from '../runningCall'
import { type ConferenceApi, isConferenceEmbedded, loadConferenceApi } from './conferenceApi'
import { startHeartbeat } from './heartbeat'
import { takingPart } from './running'

/** The conference takes no commands until it has loaded. */
const NAME_SENT_AFTER = 5000

type Stage = 'idle' | 'joining' | 'embedded' | 'in-window' | 'in-another'

/** A window of the same name may hold the conference already, and then belongs to another site. */
const isEmpty = (other: Window) => {
  // Reading the address of a window that shows another site throws, so a failure means that it
  // isn't empty.
  try {
    return other.location.href === 'about:blank'
  } catch {
    return false
  }
}

/** The user's part in a room's conference. It ends with the panel that created it, unless it has a window of its own. */
export const createParticipation = (rid: string, area: () => HTMLElement, tabBar: ParlonetTabBar) => {
  // A window outlives its panel, so a new panel for the room may find the user taking part
  // already. Read without tracking, as this is only the starting value.
  const stage = new ReactiveVar<Stage>(nonreactive(() => takingPart.get(rid)) ? 'in-window' : 'idle')
  const conferenceName = () => `${settings.get('Jitsi_URL_Room_Prefix') ?? ''}${settings.get('uniqueID') ?? ''}${rid}`
  const domain = () => settings.get('Jitsi_Domain') ?? ''
  const participation = new AbortController()
  const atEnd = (end: () => void) => participation.signal.addEventListener('abort', end)
  const leave = () => {
    participation.abort()
    // When a window closes, the tab bar may long be showing something else, which stays open.
    if (tabBar.getTemplate() === 'videoFlexTab') tabBar.close()
  }
  let joinedName: string | undefined
  let awaitingToken: Window | null = null

  // Closes the window only while nothing has been loaded into it. If it already held a conference
  // from before, a failed attempt to join must not end that.
  const closeUnusedWindow = () => {
    if (awaitingToken && isEmpty(awaitingToken)) awaitingToken.close()
    awaitingToken = null
  }

  // A window needs no embedding interface, so that is fetched for the panel only. If either
  // request fails, `join` catches it and goes back to 'idle'.
  const prepare = latest(async (embedded: boolean) => ({
    token: settings.get('Jitsi_Enabled_TokenAuth') ? await realtime.call('jitsi:generateAccessToken', rid) : null,
    Api: embedded ? await loadConferenceApi() : undefined,
  }))

  const fillWindow = (other: Window, name: string, token: string | null) => {
    const query = token ? `?jwt=${encodeURIComponent(token)}` : ''
    other.location.href = `${settings.get('Jitsi_SSL') ? 'https' : 'http'}://${domain()}/${name}${query}`
    other.focus()
    // Works both ways: closing the window ends the participation, and the end of the participation
    // stops the watching.
    atEnd(whenClosed(other, leave))
    accounts.duringLogin((ended) => ended.addEventListener('abort', () => other.close()))
    stage.set('in-window')
  }

  const embed = (Api: ConferenceApi, name: string, token: string | null) => {
    const config = { desktopSharingChromeExtId: settings.get('Jitsi_Chrome_Extension') }
    const api = new Api(domain(), name, 'auto', 500, area(), config, {}, !settings.get('Jitsi_SSL'), token)
    const sendName = () => api.executeCommand('displayName', [Users.findOne(accounts.userId() ?? '')?.name])
    const timer = setTimeout(sendName, NAME_SENT_AFTER)
    // The user has hung up in the conference itself.
    api.addEventListener('readyToClose', leave)
    // Without clearing the timer, leaving within the first five seconds would send the name to a
    // conference that is gone.
    atEnd(() => {
      clearTimeout(timer)
      api.dispose()
    })
    // Leaving the panel would dispose of the conference, so the tab bar has to ask. The question
    // is removed at the end, or it would be asked about later tabs, too.
    tabBar.questionBeforeLeaving = () => t('Conference_ends_with_panel')
    atEnd(() => (tabBar.questionBeforeLeaving = undefined))
    stage.set('embedded')
  }

  /** Call it within a click: browsers refuse a window that is opened only when the token has come. */
  const join = async () => {
    const name = conferenceName()
    // Kept so that the autorun below can tell when the settings give the conference another name.
    joinedName = name
    stage.set('joining')
    // An empty address leaves a window of this name as it is. If the browser blocks the window,
    // `other` is null and the conference is embedded instead.
    const other = settings.get('Jitsi_Open_New_Window') ? window.open('', name) : null
    awaitingToken = other
    try {
      const { token, Api } = await prepare.run(!other)
      // The user may have closed the window while the token was on its way.
      if (other?.closed) return leave()
      if (other) fillWindow(other, name, token)
      else if (isConferenceEmbedded()) return stage.set('in-another')
      else embed(Api!, name, token)
      awaitingToken = null
      const stop = other ? () => other.close() : leave
      // Entering stops any other call first. The function it returns removes the notice when this
      // participation ends.
      atEnd(enterCall({ rid, isInSight: () => RoomManager.shownRoom() === rid, stop }))
      RoomManager.getOpenedRoomByRid(rid)?.uses.push(participation.signal)
      startHeartbeat(rid, participation.signal)
    } catch (error) {
      closeUnusedWindow()
      stage.set('idle')
      handleError(error)
    }
  }

  // Ends the participation when conferences are switched off or renamed. Before the first `join`
  // there is no `joinedName`, so a new name changes nothing. `leave` runs untracked, or what it
  // reads from the tab bar could run this again.
  autorun(() => {
    const name = conferenceName()
    if (!settings.get('Jitsi_Enabled') || (joinedName && joinedName !== name)) nonreactive(leave)
  })

  onCleanup(() => {
    closeUnusedWindow()
    // A conference in a window goes on without the panel and ends when the window closes.
    if (stage.get() !== 'in-window') participation.abort()
  })

  return { stage: () => stage.get(), join }
}
