import { t } from '../foundation/language/texts'
import { isConfidential, isOffTheRecordElsewhere } from '../rooms/confidential'

/** Files and places are never encrypted. Returns a warning where the user may expect them to be. */
export const warningOfOpenness = (rid: string) => {
  if (isConfidential(rid)) return t('Only_texts_are_encrypted')
  return isOffTheRecordElsewhere(rid) ? t('Off_the_record_elsewhere') : undefined
}
