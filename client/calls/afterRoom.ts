/*
 * Registers the conference at once, but the meeting and the livestream only when their settings
 * turn on, so that their code isn't fetched before; a failed import goes through `retry`.
 */
import { settings } from '../foundation/settings'
import { until } from '../platform/reactivity'
import { retry } from '../platform/retry'
import { registerConference } from './conference/register'

export const registerCallsAfterRoom = () => {
  registerConference()
  // Few servers have these.
  until(() => settings.get('bigbluebutton_Enabled'))
    .then(() => retry(() => import('./meeting/register')))
    .then(({ registerMeeting }) => registerMeeting())
  until(() => settings.get('Livestream_enabled'))
    .then(() => retry(() => import('./livestream/register')))
    .then(({ registerLivestream }) => registerLivestream())
}
