import { For, Show } from 'solid-js'
import { MessageTypes } from '../../foundation/chat/messageTypes'
import { t } from '../../foundation/language/texts'
import { accounts } from '../../platform/accounts'
import { drawAtEnd, type Instance, instanceOf, template } from '../../platform/templates'
import { Icon } from '../../shell/look/Icon'
import { type MenuItem, popover } from '../../shell/overlays/popover'
import { act, MessageAction } from './MessageAction'
import './messageActions.css'

const offered = ({ data }: Instance, group: string) => MessageAction.getButtons(data, group)

const openMenu = (message: Instance, anchor: Element, groups = ['menu']) => {
  // Several features may offer the same action: pins and stars both offer a jump.
  const buttons = groups
    .flatMap((group) => offered(message, group))
    .filter(
      ({ label, icon }, index, all) => all.findIndex((other) => other.label === label && other.icon === icon) === index,
    )
  const items = (isAlert: boolean): MenuItem[] =>
    buttons
      .filter(({ color }) => (color === 'alert') === isAlert)
      .map(({ id, icon, label, color }) => ({ id, icon, name: t(label), modifier: color, type: 'message-action' }))
  const parts = [{ items: items(false) }, { items: items(true) }].filter(({ items }) => items.length > 0)
  if (parts.length === 0) return
  popover.open({ columns: [{ groups: parts }], currentTarget: anchor, activeElement: message.element, data: message })
}

/** A message's toolbar: the most common actions and the menu button. */
const MessageActions = template('messageActions', {
  view: (_, data: { message: Instance }) => (
    <div class="message-actions" role="toolbar" aria-label={t('Actions')}>
      <For each={offered(data.message, 'message')}>
        {(button) => (
          <button
            type="button"
            class="message-actions__button"
            data-message-action={button.id}
            title={t(button.label)}
            aria-label={t(button.label)}
            onClick={(event) => act(button.id, event, data.message)}
          >
            <Icon name={button.icon} />
          </button>
        )}
      </For>
      <Show when={offered(data.message, 'menu').length > 0}>
        <button
          type="button"
          class="message-actions__menu"
          aria-haspopup="menu"
          title={t('More')}
          aria-label={t('More')}
          onClick={({ currentTarget }) => openMenu(data.message, currentTarget)}
        >
          <Icon name="menu" />
        </button>
      </Show>
    </div>
  ),
})

const messageAround = (target: EventTarget | null) => {
  const message = target instanceof Element ? instanceOf(target.closest('li.message')) : undefined
  const isOffered = message?.name === 'message' && !message.data.msg.private
  return isOffered && !MessageTypes.isSystemMessage(message.data.msg) ? message : undefined
}

const bars = new Map<Instance, () => void>()
const inUse = ':hover, :focus-within, .active'

const removeIdleBars = () => {
  for (const [message, remove] of bars) {
    if (message.element?.matches(inUse) && accounts.userId()) continue
    remove()
    bars.delete(message)
  }
}

/** For speed, only the hovered or focused message renders its toolbar. */
const offerActions = ({ target }: Event) => {
  const message = messageAround(target)
  if (!message || bars.has(message)) return
  removeIdleBars()
  bars.set(message, drawAtEnd('messageActions', { message }, message.element))
}

/** A tap brings up the toolbar under the finger. Its click belongs to what was there when the finger came down. */
const redirectTaps = () => {
  let pressed: EventTarget | null = null
  const notePress = ({ target }: Event) => {
    pressed = target
  }
  const redirect = (event: MouseEvent) => {
    const bar = event.target instanceof Element && event.target.closest('.message-actions')
    // The keyboard's clicks have no detail.
    if (!bar || !event.detail || !(pressed instanceof Element) || bar.contains(pressed)) return
    event.preventDefault()
    event.stopImmediatePropagation()
    pressed.dispatchEvent(new MouseEvent('click', event))
  }
  addEventListener('pointerdown', notePress, { capture: true })
  addEventListener('click', redirect, { capture: true })
}

const longPress = 500

/** On touch screens, a long press opens the message's menu. */
const followTouches = () => {
  let timer: ReturnType<typeof setTimeout> | undefined
  let isOpen = false
  const cancel = () => clearTimeout(timer)
  document.addEventListener(
    'touchstart',
    ({ target, touches }) => {
      cancel()
      isOpen = false
      const message = messageAround(target)
      if (!message || touches.length > 1 || target instanceof HTMLAudioElement) return
      timer = setTimeout(() => {
        isOpen = true
        openMenu(message, message.element!, innerWidth <= 500 ? ['menu', 'message'] : ['menu'])
      }, longPress)
    },
    { passive: true },
  )
  document.addEventListener('touchmove', cancel, { passive: true })
  document.addEventListener('touchcancel', cancel)
  document.addEventListener('touchend', (event) => {
    cancel()
    // The touch that opened the menu must not also click the link under it.
    if (isOpen) event.preventDefault()
    isOpen = false
  })
}

/** Offers message actions on hover, focus and long press. */
export const startMessageActions = () => {
  document.addEventListener('pointerover', offerActions)
  document.addEventListener('focusin', offerActions)
  redirectTaps()
  followTouches()
  // A bar holds on to its message, and through it to the whole room.
  accounts.onLogout(removeIdleBars)
  popover.onChoose('message-action', (item, event, { data }) => act(item.id!, event, data))
}

declare module '../../platform/templates' {
  interface Templates {
    messageActions: typeof MessageActions
  }
}
