/*
 * Shows the signed-in user the most pressing of their unread banners. An autorun reads the banners
 * on the user's own record, keeps those that pass the check and are not marked as read, and opens
 * the one of highest priority as an alert. Closing the alert tells the server which banner was
 * dismissed.
 */
import { listOf, number, passing, record, title, wholeText } from '../foundation/data/checks'
import { ownUser } from '../foundation/data/collections'
import { t } from '../foundation/language/texts'
import { escapeHTML, safeAddress } from '../platform/markup'
import { autorun } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { alerts } from '../shell/overlays/alerts'
import { openInSystemBrowser } from './phone/shell'
import type { Banner } from './records'

const titles = listOf(title)
const checkBanner = record<Banner>(
  [
    [title, 'title', 'text'],
    [wholeText, 'id', 'link'],
    [number, 'priority'],
    [(value) => titles([value].flat()), 'textArguments'],
    [titles, 'modifiers'],
  ],
  ['id'],
)

const show = ({ id, textArguments, modifiers, link, ...banner }: Banner) => {
  const address = safeAddress(link)
  // The text is shown as HTML, so its arguments are escaped before they are put in.
  alerts.open({
    title: banner.title && t(banner.title),
    html: banner.text && t(banner.text, ...(textArguments ?? []).map(escapeHTML)),
    modifiers: modifiers?.filter((name) => /^[\w-]+$/.test(name)),
    action: address ? () => openInSystemBrowser(address) : undefined,
    onClose: () => realtime.apply('banner/dismiss', [{ id }], { repeatable: true }).catch(() => {}),
  })
}

/** Shows a platform user the most important of the notices that the server has put on their record. */
export const startBanners = () =>
  autorun(() => {
    const { cvpData, banners } = ownUser() ?? {}
    const unread = passing(checkBanner, Object.values((cvpData && banners) ?? {})).filter(({ read }) => read !== true)
    // A missing priority counts as 0: of 5, none and 20, the 20 is shown.
    const [first] = unread.sort((a, b) => (b.priority ?? 0) - (a.priority ?? 0))
    if (first) show(first)
  })
