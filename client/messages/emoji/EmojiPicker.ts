import { addRecentEmoji } from '../../foundation/chat/emoji'
import { callbacks } from '../../foundation/hooks'
import { isPhone } from '../../platform/host'
import { handleError } from '../../shell/errors'
import { popover } from '../../shell/overlays/popover'

type Pick = (name: string) => void

/** The panel to choose an emoji from, for messages and reactions alike. It is fetched when it is first opened. */
export const EmojiPicker = {
  /** Opens it beside what was clicked. `pick` gets the name, without colons. */
  async open(source: Element, pick: Pick) {
    try {
      await Promise.all([import('./Picker'), import('./standardEmoji')])
    } catch (error) {
      return handleError(error)
    }
    popover.open({
      popoverClass: 'emoji-picker',
      template: 'emojiPicker',
      currentTarget: source,
      direction: 'top',
      offsetVertical: 8,
      // On a phone the keyboard would cover it, so there the search waits for a tap.
      onRendered: () => isPhone && document.querySelector<HTMLElement>('.emojis')!.focus(),
      data: {
        pick(name: string) {
          // The field that the emoji may be for has the focus again then.
          popover.close()
          pick(name)
          addRecentEmoji(name)
        },
      },
    })
  },
}

/** The composer stands below this layer, so it asks through a hook. */
export const registerEmojiPicker = () =>
  callbacks.add('pick-emoji', ({ source, pick }) => {
    EmojiPicker.open(source, pick)
  })
