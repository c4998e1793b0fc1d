import { type JSX, Show } from 'solid-js'
import { getURL } from '../../foundation/network/addresses'
import { safeAddress } from '../../platform/markup'
import { safePicture } from '../../platform/safePicture'

/** Resolves an attachment's file path to a safe URL, on this server or another. */
export const fileAddress = (path: string | undefined) => (path ? safeAddress(getURL(path)) : undefined)

/** The same for a file that is drawn in place. */
export const pictureAddress = (path: string | undefined) => (path ? safePicture(getURL(path)) : undefined)

interface Link {
  to: string | undefined
  class?: string
  children: JSX.Element
}

/** Opens in a new window. Renders no link if the address is missing or unsafe. */
export const OutsideLink = (props: Link) => (
  <Show when={props.to} fallback={props.children}>
    <a class={props.class} href={props.to} target="_blank" rel="noopener noreferrer">
      {props.children}
    </a>
  </Show>
)
