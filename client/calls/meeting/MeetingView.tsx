/*
 * Shows a meeting's page in a frame inside the popout, and registers the room as a floating call
 * when the view is set up.
 */
import { t } from '../../foundation/language/texts'
import { safeAddress } from '../../platform/markup'
import { template } from '../../platform/templates'
import { enterFloatingCall } from '../runningCall'

export const MeetingView = template('bbbLiveView', {
  setup: ({ rid }: { rid: string; source: string }) => {
    enterFloatingCall(rid)
    return {}
  },
  // A page from another origin gets the camera and microphone only if `allow` names them.
  view: (_, data) => (
    <iframe
      src={safeAddress(data.source)}
      title={t('BBB Video Chat')}
      width="380"
      height="400"
      allow="geolocation; microphone; camera"
      allowfullscreen
    />
  ),
})
