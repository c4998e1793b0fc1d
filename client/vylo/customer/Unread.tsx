/*
 * Draws a count as a badge, and nothing for 0 or undefined.
 */
import { Show } from 'solid-js'

export const Unread = (props: { count?: number }) => (
  <Show when={props.count}>
    <span class="badge badge--dm" translate="no">
      {props.count}
    </span>
  </Show>
)
