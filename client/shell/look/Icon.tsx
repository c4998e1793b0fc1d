import type { IconName } from '../../foundation/icons'
import { baseURI } from '../../platform/host'
import { retry } from '../../platform/retry'

/** They point along the line, so they turn round where lines run from right to left. */
const pointing: IconName[] = [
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

let asked = false

/** Puts the sprite into the page itself: browsers ask again for a file outside with every new icon. */
const bringSprite = async () => {
  asked = true
  const answer = await retry(() => fetch(new URL('icons.svg', baseURI)))
  if (!answer?.ok) return
  document.head.append(new DOMParser().parseFromString(await answer.text(), 'image/svg+xml').documentElement)
}

/** A drawing from the sprite; `foundation/icons.ts` names them all. It says nothing to who can't see it: its control needs a name. */
export const Icon = (data: { name: IconName; class?: string }) => {
  if (!asked) bringSprite()
  return (
    <svg
      class={data.class ? `pn-icon ${data.class}` : 'pn-icon'}
      classList={{ 'pn-icon--pointing': pointing.includes(data.name) }}
      aria-hidden="true"
    >
      <use href={`#icon-${data.name}`} />
    </svg>
  )
}
