/*
 * Tells how many results are shown, in a live status line.
 */
import { t } from '../foundation/language/texts'
import { Markup } from '../platform/markup'

export const ResultCount = (props: { count: number }) => (
  <Markup class="pn-row__note" role="status" html={t('Showing_results', props.count)} />
)
