import type { JSX } from 'solid-js'
import { Icon } from '../look/Icon'
import './notice.css'

/** A box that warns, or reports an error or a success. */
export const Notice = (props: { error?: boolean; success?: boolean; children: JSX.Element }) => (
  <div
    class="pn-callout"
    classList={{ 'pn-callout--error': props.error, 'pn-callout--success': props.success }}
    role={props.error ? 'alert' : 'status'}
  >
    <Icon name={props.error ? 'circle-cross' : props.success ? 'checkmark-circled' : 'warning'} />
    <div>{props.children}</div>
  </div>
)
