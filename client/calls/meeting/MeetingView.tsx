import { t } from '../../foundation/language/texts'
import { safeAddress } from '../../platform/markup'
import { template } from '../../platform/templates'

export const MeetingView = template('bbbLiveView', {
  view: (_, data: { source: string }) => (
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
