import { type JSX, Show } from 'solid-js'
import { paragraph, title } from '../../foundation/data/checks'
import { t } from '../../foundation/language/texts'
import { Icon } from '../look/Icon'
import './facts.css'

/** The top of a panel about a person or a room: a picture, and beside it the name as `h3` and further lines. */
export const Portrait = (props: { picture: JSX.Element; children: JSX.Element }) => (
  <header class="pn-portrait">
    {props.picture}
    <div>{props.children}</div>
  </header>
)

/** What is known about a record, as a list of `Fact`s. */
export const Facts = (props: { children: JSX.Element }) => <dl class="pn-facts">{props.children}</dl>

/** If it has a `when`, it is left out while that is empty, and shows it if given nothing else. */
export const Fact = (props: { label: string; when?: unknown; children?: JSX.Element }) => (
  <Show when={!('when' in props) || props.when}>
    <div>
      <dt class="pn-note">{props.label}</dt>
      <dd>{'children' in props ? props.children : <bdi>{paragraph(String(props.when))}</bdi>}</dd>
    </div>
  </Show>
)

export const EmailAddress = (props: { address: string; verified?: boolean }) => (
  <p class="pn-facts__address">
    <a href={`mailto:${encodeURIComponent(props.address).replace('%40', '@')}`}>{title(props.address)}</a>
    <Show when={props.verified}>
      <span role="img" aria-label={t('Verified')} title={t('Verified')}>
        <Icon name="checkmark-circled" />
      </span>
    </Show>
  </p>
)
