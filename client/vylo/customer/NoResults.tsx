/*
 * Fills an empty list with a decorative picture and a text, which callers can replace.
 */
import { t } from '../../foundation/language/texts'

export const NoResults = (props: { text?: string }) => (
  <div class="customer-empty">
    <img src="vylo/images/no-search-found.png" alt="" width="144" height="108" />
    <p>{props.text ?? t('No_results_found')}</p>
  </div>
)
