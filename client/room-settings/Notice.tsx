import type { JSX } from 'solid-js'
import { Icon } from '../shell/look/Icon'
import './notice.css'

/** A box that warns of what is deleted, or says what is wrong. */
export const Notice = (props: { error?: boolean; children: JSX.Element }) => (
  <div class="room-notice" classList={{ 'room-notice--error': props.error }} role={props.error ? 'alert' : 'status'}>
    <Icon name={props.error ? 'circle-cross' : 'warning'} />
    <div>{props.children}</div>
  </div>
)
