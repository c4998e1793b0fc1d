import { Index } from 'solid-js'
import { t } from '../../foundation/language/texts'
import './figures.css'

/** A row of boxes with one number each. A title is the key of its text. */
export const Figures = (props: { of?: readonly { title: string; value: string | number }[] }) => (
  <dl class="pn-figures">
    <Index each={props.of}>
      {(figure) => (
        <div class="pn-box">
          <dt class="pn-note">{t(figure().title)}</dt>
          <dd>{figure().value}</dd>
        </div>
      )}
    </Index>
  </dl>
)
