import { ownUser } from '../../foundation/data/collections'
import { loadTexts, t, textsOrTimeout } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { escapeHTML } from '../../platform/markup'
import { languageOf } from '../../shell/document/language'
import { handleError } from '../../shell/errors'
import { toast } from '../../shell/overlays/toasts'
import { recordLabel } from './labels'
import { mistakeIn } from './mistakeIn'
import type { PrivateSetting } from './records'

/** Saves edited settings in one call, and tells how it went. */
export const saveSettings = async (changes: PrivateSetting[]) => {
  if (changes.length === 0) return
  const invalid = changes.find(mistakeIn)
  if (invalid) {
    toast.error(mistakeIn(invalid)!, escapeHTML(recordLabel(invalid)))
    return
  }
  try {
    await settings.batchSet(changes.map(({ _id, value, editor }) => ({ _id, value, ...(editor && { editor }) })))
    const language = changes.find(({ _id }) => _id === 'Language')
    // The page is about to change its language, and the notice should be in the new one.
    const lng = language && languageOf(ownUser()?.language || String(language.value || 'en'))
    if (lng) await textsOrTimeout(loadTexts(lng))
    toast.success(t('Settings_updated', { lng }))
  } catch (error) {
    handleError(error)
  }
}
