import type { JSX } from 'solid-js'
import { BackLink } from '../admin/BackLink'
import { t } from '../foundation/language/texts'
import { colouredJson } from '../messages/text/colouredJson'
import { Markup } from '../platform/markup'
import { Icon } from '../shell/look/Icon'
import '../shell/lists/lists.css'
import './integrations.css'
import type { Kind } from './records'

/** The line under a page's header that holds the way back. */
export const BackBar = (props: Partial<Parameters<typeof BackLink>[0]>) => (
  <div class="integrations-back">
    <BackLink route="admin-integrations" text={t('Back_to_integrations')} {...props} />
  </div>
)

/** A row that leads to an editor. */
export const WebhookLink = (props: { kind: Kind; href: string; name?: string; children: JSX.Element }) => (
  <a class="pn-row pn-row--link integration-row" href={props.href}>
    <Icon name={props.kind === 'incoming' ? 'login' : 'logout'} />
    <span class="pn-row__body">
      <strong>
        {t(props.kind === 'incoming' ? 'Incoming_WebHook' : 'Outgoing_WebHook')}
        {props.name && ' - '}
        <bdi>{props.name}</bdi>
      </strong>
      {props.children}
    </span>
    <Icon name="right-dir" />
  </a>
)

export const Json = (props: { value: unknown }) => (
  <Markup as="pre" class="integration-code" dir="ltr" html={colouredJson(props.value || '')} />
)

/** Looks like a field, for what is no control. */
export const Labelled = (props: { label: string; children: JSX.Element }) => (
  <div class="pn-input">
    <span class="pn-input__label">{props.label}</span>
    {props.children}
  </div>
)

export const ExpandButton = (props: { open: boolean; onToggle: () => void }) => (
  <button type="button" class="pn-button pn-button--small" aria-expanded={props.open} onClick={() => props.onToggle()}>
    {t(props.open ? 'Collapse' : 'Expand')}
  </button>
)
