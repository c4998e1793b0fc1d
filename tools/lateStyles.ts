import type { Plugin } from 'vite'

/** Where Vite's loader has just made the link to a file. */
const linkMade = 'link.href = dep.href;'

/**
 * A sheet for print is asked for last, behind all pictures. So this one turns to print only while it is on its way. Once
 * it is there, changing the link's own `media` would load it again.
 */
const printUntilLoaded = `if (isCss && navigator.vendor.startsWith('Apple')) {
  queueMicrotask(() => { if (!link.sheet) link.media = 'print' })
  link.onload = () => { link.sheet.media.mediaText = 'all' }
}`

/**
 * While a style sheet loads, WebKit first lays the page out without what has just been drawn. A list that is redrawn
 * meanwhile is too short for a moment, and loses its place. So there a late sheet is for print until it has arrived.
 * Only there, since Firefox keeps such sheets waiting for one another.
 */
export const lateStyles = (): Plugin => ({
  name: 'late-styles',
  transform(code, id) {
    if (!id.endsWith('vite/preload-helper.js')) return
    if (!code.includes(linkMade)) this.error('Vite now loads late style sheets in another way')
    return { code: code.replace(linkMade, linkMade + printUntilLoaded), map: null }
  },
})
