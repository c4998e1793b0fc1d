import { t } from '../../foundation/language/texts'
import { safeAddress } from '../../platform/markup'
import { template } from '../../platform/templates'
import { holdPage } from '../../platform/upgrades'

export const MeetingView = template('bbbLiveView', {
  setup: (_: { source: string }) => {
    holdPage(() => t('Call_will_end'))
    return {}
  },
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
