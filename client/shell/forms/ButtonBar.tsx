import type { JSX } from 'solid-js'
import './buttonBar.css'

/** What opens the form may stand where one of its buttons appears, so a double click would press that too. */
const ignoreSecondClick = (event: MouseEvent) => {
  if (event.detail < 2) return
  event.preventDefault()
  event.stopPropagation()
}

/** The row that ends a form. A page, a panel and a dialog each keep it in view at their lower edge. */
export const ButtonBar = (props: { children: JSX.Element }) => (
  <div class="pn-save-bar pn-button-group" on:click={{ handleEvent: ignoreSecondClick, capture: true }}>
    {props.children}
  </div>
)
