import { type JSX, Show } from 'solid-js'
import { getURL } from '../../foundation/network/addresses'
import { safeAddress } from '../../platform/markup'

/** Where a file lies that an attachment names, on this server or elsewhere. */
export const fileAddress = (path: string | undefined) => (path ? safeAddress(getURL(path)) : undefined)

interface Link {
  to: string | undefined
  class?: string
  children: JSX.Element
}

/** Opens a window of its own. Without an address that one may follow, it is no link. */
export const OutsideLink = (props: Link) => (
  <Show when={props.to} fallback={props.children}>
    <a class={props.class} href={props.to} target="_blank" rel="noopener noreferrer">
      {props.children}
    </a>
  </Show>
)
