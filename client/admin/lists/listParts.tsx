import type { JSX } from 'solid-js'
import { t } from '../../foundation/language/texts'
import './listParts.css'

export const noResults = (filter: string) => (filter ? `${t('No_results_found_for')} ${filter}` : undefined)

/** A first cell: a picture, and a name beside it. */
export const Titled = (props: { picture: JSX.Element; children: JSX.Element }) => (
  <div class="pn-table-wrapper admin-titled">
    {props.picture}
    <span class="pn-table-title pn-line">{props.children}</span>
  </div>
)
