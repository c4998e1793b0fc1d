import { t } from '../../foundation/language/texts'
import { Markup } from '../../platform/markup'

/** For a list's toolbar: how many rows are loaded so far. */
export const ResultCount = (props: { count: number }) => (
  <Markup class="pn-note" html={t('Showing_results', props.count)} />
)
