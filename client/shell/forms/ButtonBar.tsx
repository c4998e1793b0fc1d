import type { JSX } from 'solid-js'
import './buttonBar.css'

/** The button that opens the form may stand where its submit button appears, so a double click would send it. */
const ignoreSecondClick = (event: MouseEvent) => event.detail > 1 && event.preventDefault()

/** The row that ends a form. A page, a panel and a dialog each keep it in view at their lower edge. */
export const ButtonBar = (props: { children: JSX.Element }) => (
  <div class="pn-save-bar pn-button-group" onClick={ignoreSecondClick}>
    {props.children}
  </div>
)
