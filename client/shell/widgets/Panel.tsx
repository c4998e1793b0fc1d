import type { JSX } from 'solid-js'
import './panel.css'

interface Part {
  class?: string
  children: JSX.Element
}

/** Fills the side panel with a column: only its body or list scrolls. */
export const Panel = (props: Part) => <div class={`pn-panel ${props.class ?? ''}`}>{props.children}</div>

/** The part that scrolls. It takes the focus, so that the keyboard can scroll it when it holds no control. */
export const PanelBody = (props: Part) => (
  // biome-ignore lint/a11y/noNoninteractiveTabindex: see above
  <div class={`pn-panel__body ${props.class ?? ''}`} tabIndex={0}>
    {props.children}
  </div>
)

/** Buttons that share the panel's width. */
export const PanelFooter = (props: Part) => <div class={`pn-panel__footer ${props.class ?? ''}`}>{props.children}</div>
