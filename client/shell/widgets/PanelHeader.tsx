import { type JSX, Show } from 'solid-js'
import type { IconName } from '../../foundation/icons'
import { t } from '../../foundation/language/texts'
import { Icon } from '../look/Icon'
import { ToolButton } from './ToolButton'

interface Heading {
  icon?: IconName
  title?: JSX.Element
  description?: string
  /** Shows a back button before the title. */
  onBack?: () => void
  backLabel?: string
  onClose: () => void
  /** Further buttons, before the close button. */
  children?: JSX.Element
}

/** The header of a side panel. The bar draws one; a panel that draws its own replaces it. */
export const PanelHeader = (props: Heading) => (
  <header class="contextual-bar__header">
    <Show when={props.onBack}>
      <ToolButton
        class="contextual-bar__back"
        icon="back"
        label={props.backLabel ?? t('Back')}
        onClick={props.onBack}
      />
    </Show>
    <Show when={props.icon}>{(icon) => <Icon name={icon()} />}</Show>
    <div class="contextual-bar__header-data">
      <Show when={props.title}>{(title) => <h2 class="contextual-bar__header-title pn-line">{title()}</h2>}</Show>
      <p class="contextual-bar__header-description pn-line">{props.description}</p>
    </div>
    {props.children}
    <button type="button" class="pn-tool contextual-bar__close" aria-label={t('Close')} onClick={() => props.onClose()}>
      <Icon name="cross" />
    </button>
  </header>
)
