/*
 * Holds the small pieces that the integration screens share: links, a JSON block, a labelled box
 * and an expander. None keeps state of its own: what is open, for instance, comes in through a
 * prop, and a click goes back to the owner through a callback.
 */
import type { JSX } from 'solid-js'
import { t } from '../foundation/language/texts'
import { colouredJson } from '../messages/text/colouredJson'
import { Markup } from '../platform/markup'
import { Icon } from '../shell/look/Icon'
import { BackLink } from '../shell/pages/BackLink'
import '../shell/lists/lists.css'
import './integrations.css'
import type { Kind } from './records'

export const BackToIntegrations = () => <BackLink route="admin-integrations" text={t('Back_to_integrations')} />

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

/**
 * Any falsy value is passed on as an empty string, so null, 0 and false look the same as a missing
 * one.
 */
export const Json = (props: { value: unknown }) => (
  <Markup as="pre" class="pn-code" html={colouredJson(props.value || '')} />
)

/** Looks like a field, for what is no control. */
export const Labelled = (props: { label: string; changed?: boolean; children: JSX.Element }) => (
  <div class="pn-input" classList={{ 'pn-input--changed': props.changed }}>
    <span class="pn-input__label">{props.label}</span>
    {props.children}
  </div>
)

/**
 * The text names what a click will do, while aria-expanded tells the present state: open reads
 * 'Collapse' with aria-expanded true.
 */
export const ExpandButton = (props: { open: boolean; onToggle: () => void }) => (
  <button type="button" class="pn-button pn-button--small" aria-expanded={props.open} onClick={() => props.onToggle()}>
    {t(props.open ? 'Collapse' : 'Expand')}
  </button>
)
