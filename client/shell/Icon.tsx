/** They point along the line, so they turn round where lines run from right to left. */
const pointing = ['back', 'jump', 'login', 'logout', 'reply', 'reply-directly', 'right-dir', 'send', 'sign-out']

/** A drawing from the sprite; `icons.ts` names them all. It says nothing to who can't see it: its control needs a name. */
export const Icon = (data: { name: string; class?: string }) => (
  <svg
    class={data.class ? `pn-icon ${data.class}` : 'pn-icon'}
    classList={{ 'pn-icon--pointing': pointing.includes(data.name) }}
    aria-hidden="true"
  >
    <use href={`icons.svg#icon-${data.name}`} />
  </svg>
)
