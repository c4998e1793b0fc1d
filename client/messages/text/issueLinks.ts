/*
 * Turns issue numbers in a message into links, hidden from later steps, if the setting is on and
 * its address passes the check.
 */
import { settings } from '../../foundation/settings'
import { escapeHTML, safeAddress } from '../../platform/markup'
import { anchor } from './anchor'
import { hide, type Step } from './rendering'

/** Links "#12" to that issue in the tracker set on the server. */
export const issueLinks = (): Step | false | undefined => {
  const address: string = settings.get('IssueLinks_Template') ?? ''
  return (
    settings.get('IssueLinks_Enabled') &&
    safeAddress(address) !== undefined &&
    ((message) => {
      if (!message.html.includes('#')) return
      // Needs whitespace or a line-free start before it: "a#12" and "#12b" both stay text.
      message.html = message.html.replace(/(^|\s)#(\d+)(?!\w)/g, (_, before, issue) => {
        return before + hide(message, anchor(escapeHTML(address.replace('%s', issue)), `#${issue}`), `#${issue}`)
      })
    })
  )
}
