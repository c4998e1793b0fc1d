/*
 * Starts the page-wide helpers for clicks, focus, translated texts and media that failed to load,
 * in one call.
 */
import { startKeepingFocus } from '../platform/keepFocus'
import { updateTranslatedTexts } from '../platform/translatedTexts'
import { reloadMissingMedia } from './document/missingMedia'
import { startPageClicks } from './document/pageClicks'
import './overlays/PopoverMenu'

export const registerShellAfterRoom = () => {
  startPageClicks()
  startKeepingFocus()
  updateTranslatedTexts()
  reloadMissingMedia()
}
