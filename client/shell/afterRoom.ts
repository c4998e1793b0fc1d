import { startKeepingFocus } from '../platform/keepFocus'
import { startPageClicks } from './document/pageClicks'
import './overlays/PopoverMenu'

export const registerShellAfterRoom = () => {
  startPageClicks()
  startKeepingFocus()
}
