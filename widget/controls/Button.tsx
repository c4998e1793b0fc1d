/*
 * Draws two buttons, one with content of the caller's and one with an icon that takes its spoken
 * name from the label.
 */
import type { JSX } from 'solid-js'
import { Icon, type IconName } from './Icon'

interface ButtonProps {
  look?: 'secondary' | 'danger' | 'nude'
  submit?: boolean
  disabled?: boolean
  /** Shows that its request is running. */
  loading?: boolean
  onClick?: () => void
  children: JSX.Element
}

/**
 * A running request sets only aria-busy here, so the caller must also disable the button, or a
 * fieldset around it, to stop a second click.
 */
export const Button = (props: ButtonProps) => (
  <button
    type={props.submit ? 'submit' : 'button'}
    class={`button button--${props.look ?? 'primary'}`}
    disabled={props.disabled}
    aria-busy={props.loading}
    onClick={() => props.onClick?.()}
  >
    {props.children}
  </button>
)

interface IconButtonProps {
  icon: IconName
  label: string
  tooltip?: string
  onClick: () => void
}

export const IconButton = (props: IconButtonProps) => (
  <button
    type="button"
    class="icon-button"
    aria-label={props.label}
    data-tooltip={props.tooltip}
    onClick={() => props.onClick()}
  >
    <Icon name={props.icon} />
  </button>
)
