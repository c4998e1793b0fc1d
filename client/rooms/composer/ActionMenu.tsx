/*
 * Shows the registered actions of the message box in two forms: a popover menu behind a button,
 * and a row of buttons. Both read the same reactive registry, `messageBox.actions`, and both start
 * an action through `run`, which builds the context that the action receives.
 */
import { For, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { fillSlot } from '../../platform/templates'
import { Icon } from '../../shell/look/Icon'
import { popover } from '../../shell/overlays/popover'
import { messageBox } from './composerActions'

interface Place {
  rid: string
  tmid?: string
}

const entries = () => Object.values(messageBox.actions.get()).flat()

const run = (id: string, { rid, tmid }: Place, button: Element, event: Event) => {
  // The button must sit inside the message box, or `closest` finds null despite the assertion.
  const context = { rid, tmid, messageBox: button.closest<HTMLElement>('.pn-message-box')!, event }
  // Several entries may share an id, and then they run one after the other with the same context.
  for (const { action } of messageBox.actions.getById(id)) action?.(context)
}

const openMenu = (place: Place, button: Element) => {
  // The menu is built from the registry at the moment of the click, so entries registered while it
  // is open don't appear in it.
  const groups = Object.entries(messageBox.actions.get()).map(([title, group]) => ({
    title: t(title),
    items: group.map(({ id, icon, label, text }) => ({
      id,
      icon,
      name: text ?? t(label),
      type: 'messagebox-action',
      // `run` gets the button that opened the menu, not the clicked item, because it looks for the
      // message box among that button's ancestors.
      action: (event: Event) => run(id, place, button, event),
    })),
  }))
  popover.open({
    popoverClass: 'message-box',
    columns: [{ groups }],
    offsetVertical: 10,
    direction: 'top-inverted',
    currentTarget: button,
    activeElement: button,
  })
}

/** The "+" button of the message box. */
fillSlot('messageBoxActions', {
  view: (_, data) => (
    <Show when={entries().length > 0}>
      <button
        type="button"
        class="pn-tool pn-message-box__action-menu"
        aria-label={t('Actions')}
        aria-haspopup="menu"
        hidden={data.hidden}
        onClick={({ currentTarget }) => openMenu(data, currentTarget)}
      >
        <Icon name="plus" />
      </button>
    </Show>
  ),
})

/** Takes the place of the menu on a small screen. */
fillSlot('messageBoxActionRow', {
  view: (_, data) => (
    <div class="pn-message-box__action-label">
      <For each={entries()}>
        {({ id, icon, label, text }) => (
          <button
            type="button"
            class="pn-tool"
            data-id={id}
            aria-label={text ?? t(label)}
            onClick={(event) => run(id, data, event.currentTarget, event)}
          >
            {/* Without its name, a computer doesn't tell that it attaches files. */}
            <Icon name={icon === 'computer' ? 'clip' : icon} />
            {/* Entries with a text of their own, such as the user's file servers, share an icon. */}
            <Show when={text}>
              <span class="pn-line">{text}</span>
            </Show>
          </button>
        )}
      </For>
    </div>
  ),
})
