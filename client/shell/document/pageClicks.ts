import { getUserPreference } from '../../foundation/users/preferences'
import { accounts } from '../../platform/accounts'
import { absoluteURL } from '../../platform/host'
import { router } from '../../platform/router'
import { copyText } from '../clipboard'
import { fireGlobalEvent } from '../embedding/embedding'
import { Layout } from '../layoutSwitch'
import { followLoginLink } from '../login/addressLogin'
import { tooltip } from '../widgets/tooltip'

const closest = <E extends HTMLElement>({ target }: Event, selector: string) =>
  target instanceof Element ? target.closest<E>(selector) : null

const textOf = (element: Element | null) =>
  element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement ? element.value : element?.textContent

/** An element with the class "clipboard" copies its own text, or that of the element that it names. */
const copy = (event: MouseEvent) => {
  const { clipboardText, clipboardTarget } = closest(event, '.clipboard')?.dataset ?? {}
  const text = clipboardText ?? (clipboardTarget && textOf(document.querySelector(clipboardTarget)))
  if (text) copyText(text).catch(console.warn)
}

/** Opens a link to a message here, keeping the rest of its URL. When embedded, the embedding page decides. */
const followMessageLink = (event: MouseEvent) => {
  const link = closest<HTMLAnchorElement>(event, 'a')
  const site = absoluteURL('.')
  const wantsTab = event.ctrlKey || event.metaKey || event.shiftKey
  if (!link?.href.startsWith(site) || !/[?&]msg=[a-z\d]/i.test(link.search) || wantsTab) return
  event.preventDefault()
  event.stopPropagation()
  if (Layout.isEmbedded()) fireGlobalEvent('click-message-link', { link: link.pathname + link.search })
  else {
    const own = Object.fromEntries(new URLSearchParams(link.search))
    router.follow(`/${link.href.slice(site.length)}`, { ...router.queryParams(), ...own })
  }
}

const thumb = '.thumb[data-username]'

/** Where names are hidden, hovering over an avatar shows the name. */
const showNameTooltip = (event: PointerEvent) => {
  const picture = closest(event, thumb)
  if (!picture || !getUserPreference(accounts.userId(), 'hideUsernames')) return
  const name = document.createElement('span')
  name.textContent = picture.dataset.username!
  tooltip.showElement(name, picture)
}

/** The wheel scrolls the page, also over the number that has the focus. The browser would change the number. */
const spareNumber = ({ target: input }: Event) => {
  if (!(input instanceof HTMLInputElement) || input.type !== 'number' || input.readOnly) return
  input.readOnly = true
  setTimeout(() => (input.readOnly = false))
}

/** Page-wide pointer handlers, for elements that any feature may draw. */
export const startPageClicks = () => {
  document.addEventListener('click', copy)
  document.addEventListener('click', followLoginLink, true)
  document.addEventListener('click', followMessageLink)
  document.addEventListener('wheel', spareNumber, { capture: true, passive: true })
  document.addEventListener('pointerover', showNameTooltip)
  document.addEventListener('pointerout', (event) => closest(event, thumb) && tooltip.hide())
}
