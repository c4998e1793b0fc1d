/*
 * Shows who is typing in a room as a line of text that follows `MsgTyping`. The wording depends on
 * the number of names and on whether the user is typing too. The paragraph itself stays when
 * nobody types.
 */
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { getNumberConfig } from '../../platform/config'
import { template } from '../../platform/templates'
import { MsgTyping } from './MsgTyping'

const maxNames = getNumberConfig('max-usernames-typing', 4)

/** Joins names into a phrase. A long list is cut short. */
const joinNames = (names: string[]) => {
  const first = names.slice(0, -1)
  // With a limit of 4, four names are shown in full. Five become the first three and "others".
  const last = first.length < maxNames ? names.at(-1) : t('others')
  return `${first.slice(0, maxNames - 1).join(', ')} ${t('and')} ${last}`
}

export const TypingLine = template('messageBoxTyping', {
  view: (_, data: { rid: string }) => {
    const names = () => MsgTyping.get(data.rid)
    return (
      <p class="pn-message-box__typing" translate="no">
        <Show when={names().length > 0}>
          <bdi class="pn-message-box__typing-user">{names().length > 1 ? joinNames(names()) : names()[0]}</bdi>{' '}
          {names().length > 1
            ? t(MsgTyping.selfTyping ? 'are_also_typing' : 'are_typing')
            : t(MsgTyping.selfTyping ? 'is_also_typing' : 'is_typing', { context: 'male' })}
        </Show>
      </p>
    )
  },
})
