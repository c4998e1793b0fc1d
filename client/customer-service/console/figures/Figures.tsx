import { Index } from 'solid-js'
import { t } from '../../../foundation/language/texts'
import type { Figure } from '../records'
import './figures.css'

/** A row of boxes with one number each. */
export const Figures = (props: { of?: Figure[] }) => (
  <dl class="figures-boxes">
    <Index each={props.of}>
      {(figure) => (
        <div>
          <dt class="console-note">{t(figure().title)}</dt>
          <dd>{figure().value}</dd>
        </div>
      )}
    </Index>
  </dl>
)
