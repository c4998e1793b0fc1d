/*
 * Builds a step that replaces colour codes in a message's html with marked-up ones, or returns the
 * setting's falsy value.
 */
import { settings } from '../../foundation/settings'
import { hide, type Step } from './rendering'

/** "#1d74f5" is shown with a sample of the colour. */
export const hexColors = (): Step | false | undefined =>
  settings.get('HexColorPreview_Enabled') &&
  ((message) => {
    if (!message.html.includes('#')) return
    // Three or six digits count, so "#abcd" stays as typed.
    message.html = message.html.replace(/(^|\s)(#(?:[\da-f]{3}){1,2})(?!\w)/gi, (_, before, color) => {
      const sample = `<span class="message-color-sample" style="background-color:${color}"></span>`
      return before + hide(message, `<span class="message-color">${sample}${color.toUpperCase()}</span>`, color)
    })
  })
