/*
 * Draws the button with which the user broadcasts to a room from the floating window. A click
 * first asks about whatever the window would end, then has the user sign in at the video service
 * if their settings have no `livestream`, fetches the room's livestream record, and opens the
 * window with it. A failure on the way is shown by `handleError`. While this runs, the button is
 * marked as loading.
 */
import { Users } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'
import { withoutEndSlash } from '../../foundation/network/addresses'
import { settings } from '../../foundation/settings'
import { accounts } from '../../platform/accounts'
import { realtime } from '../../platform/realtime'
import { oneAtATime } from '../../platform/requests'
import { template } from '../../platform/templates'
import { untilBackFrom } from '../../platform/whenClosed'
import { handleError } from '../../shell/errors'
import { Icon } from '../../shell/look/Icon'
import { popout } from '../../shell/popout/popout'
import { agreesToReplaceWindow } from '../runningCall'
import { BroadcastView } from './BroadcastView'

/** Lets the user sign in at the video service. Resolves once they are back, whatever happened there. */
const auth = (userId: string) => {
  const site = withoutEndSlash(settings.get('Site_Url'))
  const address = `${site}/api/v1/livestream/oauth?userId=${encodeURIComponent(userId)}`
  // Because the window has a fixed name, a second attempt reuses it and doesn't open another.
  const signIn = window.open(address, 'youtube-integration-oauth', 'width=400,height=600')
  // `window.open` returns null when the browser blocks it, and there would be nothing to wait for.
  if (!signIn) throw new Error('error-sign-in-window-blocked')
  return untilBackFrom(signIn)
}

const openBroadcastView = async (rid: string) => {
  if (!(await agreesToReplaceWindow())) return
  const userId = accounts.userId() ?? ''
  if (!Users.findOne(userId)?.settings?.livestream) await auth(userId)
  // Signing in can take long. If the login has ended or changed meanwhile, the broadcast would
  // open for another user.
  if (accounts.userId() !== userId) return
  const record = await realtime.call('livestreamGet', { rid })
  popout.open({ content: BroadcastView.templateName, data: { rid, record, showStreamControls: true } })
}

export const BroadcastButton = template('liveStreamBroadcast', {
  setup: (data: { rid: string }) => oneAtATime(() => openBroadcastView(data.rid).catch(handleError)),
  view: ({ run, running }) => (
    <button type="button" class="pn-button" classList={{ loading: running() }} aria-disabled={running()} onClick={run}>
      <Icon name="video" />
      {t('Broadcast_my_camera')}
    </button>
  ),
})
