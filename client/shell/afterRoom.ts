import { startKeepingFocus } from '../platform/keepFocus'
import { updateTranslatedTexts } from '../platform/translatedTexts'
import { startPageClicks } from './document/pageClicks'
import './overlays/PopoverMenu'

export const registerShellAfterRoom = () => {
  startPageClicks()
  startKeepingFocus()
  updateTranslatedTexts()
}
