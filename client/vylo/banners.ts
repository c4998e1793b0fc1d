import { ownUser } from '../foundation/data/collections'
import { t } from '../foundation/language/texts'
import { escapeHTML, safeAddress } from '../platform/markup'
import { autorun } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { alerts } from '../shell/overlays/alerts'
import { openInSystemBrowser } from './phone/shell'
import type { Banner } from './records'

const show = ({ id, title, text, textArguments, modifiers, link }: Banner) => {
  const address = safeAddress(link)
  alerts.open({
    title: title && t(title),
    html: text && t(text, ...(textArguments ?? []).map((value) => escapeHTML(String(value)))),
    modifiers: modifiers?.filter((name) => /^[\w-]+$/.test(name)),
    action: address ? () => openInSystemBrowser(address) : undefined,
    onClose: () => realtime.call('banner/dismiss', { id }).catch(() => {}),
  })
}

/** Shows a platform user the most important of the notices that the server has put on their record. */
export const startBanners = () =>
  autorun(() => {
    const { cvpData, banners } = ownUser() ?? {}
    const unread = Object.values((cvpData && banners) ?? {}).filter(({ read }) => read !== true)
    const [first] = unread.sort((a, b) => b.priority - a.priority)
    if (first) show(first)
  })
