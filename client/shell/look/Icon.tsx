import type { IconName } from '../../foundation/icons'
import { baseURI } from '../../platform/host'
import { retry } from '../../platform/retry'

/** Directional icons, which are mirrored in right-to-left layouts. */
const directional: IconName[] = [
  'back',
  'jump',
  'login',
  'logout',
  'reply',
  'reply-directly',
  'right-dir',
  'send',
  'sign-out',
]

/** Inlines the sprite, because browsers request an external file again for every new icon. */
export const loadIcons = async () => {
  const answer = await retry(() => fetch(new URL('icons.svg', baseURI)))
  if (!answer?.ok) return
  document.head.append(new DOMParser().parseFromString(await answer.text(), 'image/svg+xml').documentElement)
}

/**
 * An icon from the sprite; `foundation/icons.ts` lists them all. Screen readers skip it, so its control needs a label.
 */
export const Icon = (data: { name: IconName; class?: string }) => (
  <svg
    class="pn-icon"
    classList={{ [data.class ?? '']: true, 'pn-icon--pointing': directional.includes(data.name) }}
    aria-hidden="true"
  >
    <use href={`#icon-${data.name}`} />
  </svg>
)
