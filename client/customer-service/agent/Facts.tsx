import { type JSX, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { Icon } from '../../shell/look/Icon'
import './panels.css'

/** One line of a `<dl class="livechat-facts">`. It is left out while `when` is empty, and shows it if given nothing else. */
export const Fact = (props: { label: string; when: unknown; children?: JSX.Element }) => (
  <Show when={props.when}>
    <dt>{props.label}</dt>
    <dd>{'children' in props ? props.children : <bdi>{String(props.when)}</bdi>}</dd>
  </Show>
)

export const EmailAddress = (props: { address: string; verified?: boolean }) => (
  <p class="livechat-facts__address">
    <a href={`mailto:${encodeURIComponent(props.address).replace('%40', '@')}`}>{props.address}</a>
    <Show when={props.verified}>
      <span role="img" aria-label={t('Verified')} title={t('Verified')}>
        <Icon name="checkmark-circled" />
      </span>
    </Show>
  </p>
)
