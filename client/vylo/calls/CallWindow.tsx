/*
 * Holds a conference in the floating window while the user is in the call. Setup starts a load
 * timer and regular pings, then creates the conference once the container is drawn and the API has
 * loaded. The window closes when loading takes too long, when the call or the membership ends, or
 * when the conference asks for it; these paths meet in one close function. Cleanup stops the
 * timers and disposes of the conference.
 */
import { onCleanup, Show } from 'solid-js'
import { type Conference, loadConferenceApi } from '../../calls/conference/conferenceApi'
import { enterFloatingCall } from '../../calls/runningCall'
import { ownUser } from '../../foundation/data/collections'
import { getURL } from '../../foundation/network/addresses'
import { settings } from '../../foundation/settings'
import { autorun, nonreactive, ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { retry } from '../../platform/retry'
import { template, whenDrawn } from '../../platform/templates'
import { whenMembershipEnds } from '../../rooms/whenMembershipEnds'
import { Loading } from '../../shell/widgets/Loading'
import './calls.css'
import { configOverwrite, interfaceConfigOverwrite } from './conferenceOptions'
import { callOf, includesMe } from './currentCall'
import type { CallRef } from './names'

const LOAD_LIMIT = 120_000
const PING_EVERY = 30_000

/** In the phone shell the query holds the login, which the conference must not get. */
const avatarAddress = (username = '') => getURL(`/avatar/${encodeURIComponent(username)}`, { full: true }).split('?')[0]

/** The room's record may lag behind the window: that the user is not in the call counts once he was seen there. */
const whenOver = ({ rid, callId }: CallRef, close: () => void) => {
  let wasMember = false
  autorun(() => {
    const call = callOf(rid)
    // The record may still hold an earlier call, whose end must not close this window.
    if (call?.id !== callId) return
    const isMember = includesMe(call.activeUsers)
    wasMember ||= isMember
    // What closing reads must not become a reason to run this again.
    if (call.status === 'ENDED' || (wasMember && !isMember)) nonreactive(close)
  })
}

export const CallWindow = template('vyloCall', {
  setup: ({ rid, callId, onClose }: CallRef & { onClose: () => void }, instance) => {
    const isLoading = new ReactiveVar(true)
    let conference: Conference | undefined
    let isOpen = true

    // By the time a late event arrives, the floating window may show something else.
    const close = () => isOpen && onClose()
    const loadTimer = setTimeout(close, LOAD_LIMIT)
    const pings = setInterval(() => realtime.call('pingCall', { rid, callId }).catch(() => {}), PING_EVERY)
    enterFloatingCall(rid)
    whenOver({ rid, callId }, close)
    whenMembershipEnds(rid, close)

    const onload = () => {
      if (!isOpen) return
      clearTimeout(loadTimer)
      conference?.executeCommand('displayName', ownUser()?.name)
      conference?.executeCommand('avatarUrl', avatarAddress(ownUser()?.username))
      isLoading.set(false)
    }

    // The conference needs the container as its parent, so it waits until the view is drawn.
    whenDrawn(async () => {
      const Api = await retry(loadConferenceApi, () => isOpen)
      // The window may have closed during the wait; a conference made after the cleanup would not
      // be disposed of.
      if (!Api || !isOpen) return
      conference = new Api(settings.get('Jitsi_Domain') ?? '', {
        roomName: callId,
        width: '100%',
        height: '100%',
        parentNode: instance.element!.querySelector('#vylo-call-container')!,
        noSSL: false,
        onload,
        configOverwrite: configOverwrite(),
        interfaceConfigOverwrite,
      })
      conference.addEventListener('readyToClose', close)
    })

    onCleanup(() => {
      // From here on, a late close or load event does nothing.
      isOpen = false
      clearTimeout(loadTimer)
      clearInterval(pings)
      conference?.dispose()
    })

    return { isLoading: () => isLoading.get() }
  },
  view: ({ isLoading }) => (
    <div class="vylo-call">
      <Show when={isLoading()}>
        <Loading />
      </Show>
      <div id="vylo-call-container" classList={{ invisible: isLoading() }} />
    </div>
  ),
})
