import { escapeRegExp } from '../../platform/escapeRegExp'
import { escapeHTML, safeAddress } from '../../platform/markup'
import { outsideCode } from '../previews/musicLinks'
import { anchor } from './anchor'
import { hide, inText, type Step } from './rendering'

/** A text from which an entry of `urls` was made, such as "spotify:track:…", links to that entry's address. */
export const sourceLinks = (): Step => (message) => {
  for (const { source, url } of message.urls ?? []) {
    if (!source || !safeAddress(url)) continue
    const label = escapeHTML(source)
    const link = hide(message, anchor(escapeHTML(url), label), label)
    const pattern = new RegExp(String.raw`(^|\s)${escapeRegExp(label)}(\s|$)`, 'g')
    message.html = outsideCode(message.html, (stretch) =>
      inText(stretch, (text) => text.replace(pattern, `$1${link}$2`)),
    )
  }
}
