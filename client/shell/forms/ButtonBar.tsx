import type { JSX } from 'solid-js'
import './buttonBar.css'

/** The row that ends a form. A page, a panel and a dialog each keep it in view at their lower edge. */
export const ButtonBar = (props: { children: JSX.Element }) => (
  <div class="pn-save-bar pn-button-group">{props.children}</div>
)
