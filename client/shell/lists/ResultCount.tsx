import { t } from '../../foundation/language/texts'
import { Markup } from '../../platform/markup'

/** For a list's toolbar: how many rows are loaded so far. It keeps its place while there are none, as during loading. */
export const ResultCount = (props: { count: number }) => (
  <Markup
    class="pn-note"
    style={{ visibility: props.count === 0 ? 'hidden' : undefined }}
    html={t('Showing_results', props.count)}
  />
)
