import { addRecentEmoji } from '../../foundation/chat/emoji'
import { callbacks } from '../../foundation/hooks'
import { isPhone } from '../../platform/host'
import { oneAtATime } from '../../platform/requests'
import { handleError } from '../../shell/errors'
import { opening } from '../../shell/overlays/keptKeys'
import { popover } from '../../shell/overlays/popover'

type Pick = (name: string) => void

const open = async (source: Element, pick: Pick) => {
  try {
    await opening(Promise.all([import('./Picker'), import('./standardEmoji')]))
  } catch (error) {
    return handleError(error)
  }
  popover.open({
    popoverClass: 'emoji-picker',
    template: 'emojiPicker',
    currentTarget: source,
    direction: 'top',
    offsetVertical: 8,
    // On a phone the keyboard would cover the picker, so the search field is not focused.
    onRendered: () => isPhone && document.querySelector<HTMLElement>('.emojis')!.focus(),
    data: {
      pick(name: string) {
        // Close first, so that the target field has the focus again.
        popover.close()
        pick(name)
        addRecentEmoji(name)
      },
    },
  })
}

/** The emoji picker for messages and reactions. Its code loads on first use. */
export const EmojiPicker = {
  /** Opens it beside what was clicked. `pick` gets the name, without colons. */
  open: oneAtATime(open).run,
}

/** The composer is in a lower layer, so it opens the picker through a hook. */
export const registerEmojiPicker = () =>
  callbacks.add('pick-emoji', ({ source, pick }) => {
    EmojiPicker.open(source, pick)
  })
