import type { IconName } from '../../foundation/icons'
import { Icon } from '../look/Icon'

interface Props {
  icon: IconName
  label: string
  class?: string
  /** It stays focusable, but ignores clicks. */
  disabled?: boolean
  onClick?(): void
  onKeyDown?(event: KeyboardEvent): void
}

/** A button that shows only an icon. */
export const ToolButton = (props: Props) => (
  <button
    type="button"
    class={`pn-tool ${props.class ?? ''}`}
    title={props.label}
    aria-label={props.label}
    aria-disabled={props.disabled}
    onClick={() => props.disabled || props.onClick?.()}
    onKeyDown={(event) => props.onKeyDown?.(event)}
  >
    <Icon name={props.icon} />
  </button>
)
