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
  const sprite = await retry(async () => {
    const answer = await fetch(new URL('icons.svg', baseURI))
    // Also read if it is a refusal, since an unread answer can hold its connection.
    const text = await answer.text()
    if (!answer.ok) throw new Error(`No icons: ${answer.status}`)
    return text
  })
  document.head.append(new DOMParser().parseFromString(sprite, 'image/svg+xml').documentElement)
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
