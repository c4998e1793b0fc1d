/*
 * Shows the offered options as a menu that can be used from the keyboard. Opening moves the focus
 * to the first item, the arrow keys move it round, and closing gives it back to the trigger.
 */
import { createSignal, For, Show } from 'solid-js'
import { Icon } from '../../controls/Icon'
import { t } from '../../languages/translate'
import type { Option } from './options'

const steps: Record<string, number> = { ArrowDown: 1, ArrowUp: -1 }

export const OptionsMenu = (props: { options: Option[] }) => {
  const [isOpen, setOpen] = createSignal(false)
  let trigger!: HTMLButtonElement
  let menu!: HTMLDivElement

  const items = () => [...menu.querySelectorAll('button')]

  const open = () => {
    setOpen(true)
    // Solid renders as soon as the signal is set, so the buttons exist by now.
    items()[0]?.focus()
  }

  const close = () => {
    setOpen(false)
    trigger.focus()
  }

  const onKeyDown = (event: KeyboardEvent) => {
    // Tab is not prevented: the browser moves on from the trigger, which has just got the focus.
    if (event.key === 'Escape' || event.key === 'Tab') return close()
    const step = steps[event.key]
    if (!step) return
    event.preventDefault()
    const index = items().indexOf(event.target as HTMLButtonElement)
    // With three items, up from the first gives -1, which at() reads as the last; down from the
    // last gives 3 % 3 = 0, the first.
    items()
      .at((index + step) % items().length)
      ?.focus()
  }

  return (
    <>
      <button
        ref={trigger}
        type="button"
        class="footer__options"
        aria-haspopup="menu"
        aria-expanded={isOpen()}
        onClick={open}
      >
        {t('Options')}
      </button>
      <Show when={isOpen()}>
        <div class="menu__overlay" onClick={close} />
        <div ref={menu} class="menu" role="menu" tabIndex={-1} onKeyDown={onKeyDown}>
          <For each={props.options}>
            {(option) => (
              <button
                type="button"
                role="menuitem"
                classList={{ danger: option.danger }}
                onClick={() => {
                  // Closed first, or the trigger would take the focus from whatever the option
                  // opens.
                  close()
                  option.run()
                }}
              >
                <Icon name={option.icon} />
                {option.text()}
              </button>
            )}
          </For>
        </div>
      </Show>
    </>
  )
}
