import { t } from '../../foundation/language/texts'
import { unescapeHTML } from '../../platform/markup'
import { handleError } from '../errors'
import { Icon } from '../look/Icon'

/** Shown in place of what could not be loaded: the reason, and a button to try again. */
export const LoadFailed = (props: { error: unknown; onRetry: () => void }) => (
  <div class="pn-empty">
    <Icon name="warning" />
    <p role="alert">{unescapeHTML(handleError(props.error, false) ?? '')}</p>
    <button type="button" class="pn-button pn-button--small" onClick={() => props.onRetry()}>
      {t('Retry')}
    </button>
  </div>
)
