/*
 * Draws the reactions below a message: a chip with a count for each emoji, and a button to add
 * another. The slot's `setup` derives the codes and the permission from the message, and each
 * `Chip` looks up its own reaction there. Clicks go to `react` and `pickReaction`; nothing here
 * changes the message, the row just follows it.
 */
import { For, onCleanup, Show } from 'solid-js'
import { paragraph } from '../../foundation/data/checks'
import type { Reaction } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { escapeHTML, filledWith } from '../../platform/markup'
import { fillSlot } from '../../platform/templates'
import type { MessageData } from '../../rooms/list/Messages'
import { Icon } from '../../shell/look/Icon'
import { tooltip } from '../../shell/widgets/tooltip'
import { renderEmoji } from '../emoji/Emoji'
import './reactions.css'
import { mayReact, pickReaction, react } from './setReaction'
import { whoReacted } from './whoReacted'

/**
 * Lets a chip whose reaction has just been taken back still be read, with a count of 0, until it
 * is removed.
 */
const nobody: Reaction = { usernames: [] }

fillSlot('messageReactions', {
  setup: (data) => ({
    // `For` tells its rows apart by value. As the codes are strings, a chip keeps its element, and
    // with it the focus, when only its users change.
    codes: () => Object.keys(data.msg.reactions ?? {}),
    mayAdd: () => mayReact(data.msg),
  }),
  view: (row, data) => (
    <Show when={row.codes().length > 0}>
      <ul class="reactions" aria-label={t('Reactions')}>
        <For each={row.codes()}>{(code) => <Chip code={code} data={data} />}</For>
        <Show when={row.mayAdd()}>
          <li class="add-reaction">
            <button
              type="button"
              aria-label={t('Add_Reaction')}
              aria-haspopup="dialog"
              onClick={({ currentTarget }) => pickReaction(currentTarget, data.msg)}
            >
              <Icon name="add-reaction" />
            </button>
          </li>
        </Show>
      </ul>
    </Show>
  ),
})

const Chip = (props: { code: string; data: MessageData }) => {
  const reaction = () => props.data.msg.reactions?.[props.code] ?? nobody
  // Compared by username, because another user may have the same display name.
  const userReacted = () => reaction().usernames.includes(props.data.u?.username ?? '')
  const people = () => paragraph(whoReacted(props.code, reaction(), props.data.u?.username))

  // The tooltip is shared with the rest of the client, so a chip hides it only if it was the one
  // to show it.
  let isTelling = false
  const tell = (chip: Element) => {
    isTelling = true
    // The names go in as `textContent`, so they can't act as markup. The text is taken at this
    // moment and doesn't follow later changes.
    tooltip.showElement(Object.assign(document.createElement('span'), { textContent: people() }), chip)
  }
  const stopTelling = () => {
    if (isTelling) tooltip.hide()
    isTelling = false
  }
  // A chip removed from under the pointer may get no leave event, and its tooltip would stay
  // behind.
  onCleanup(stopTelling)

  return (
    <li data-emoji={props.code} classList={{ selected: userReacted() }}>
      <button
        type="button"
        aria-pressed={userReacted()}
        aria-description={people()}
        onClick={() => {
          // The click changes who has reacted, so the sentence on show would be out of date.
          stopTelling()
          react(props.code, props.data.msg)
        }}
        onPointerEnter={({ currentTarget }) => tell(currentTarget)}
        onFocus={({ currentTarget }) => currentTarget.matches(':focus-visible') && tell(currentTarget)}
        onPointerLeave={stopTelling}
        onBlur={stopTelling}
      >
        <span class="reaction-emoji" ref={filledWith(() => renderEmoji(props.code) ?? escapeHTML(props.code))} />
        <span class="reaction-count" translate="no">
          {reaction().usernames.length}
        </span>
      </button>
    </li>
  )
}
