const closedSize = { left: 'auto', width: '86px', height: '86px' }
const openedSize = { left: 'auto', width: '397px', height: '627px' }
const fullScreen = { left: '0', width: '100%', height: '100%' }

let unlock: (() => void) | undefined

/** Keeps the page from scrolling behind a widget that fills the screen. */
const lockPage = () => {
  const { body } = document
  const { cssText } = body.style
  const offset = scrollY
  body.style.cssText += `overflow: hidden; height: 100%; width: 100%; position: fixed; top: ${Math.round(offset)}px;`
  return () => {
    body.style.cssText = cssText
    if (!body.getAttribute('style')) body.removeAttribute('style')
    scrollTo({ top: offset, behavior: 'instant' })
  }
}

/** What the open widget covers all of: a phone, either way up, and a window that is too narrow for it or zoomed in. */
export const smallScreen = matchMedia(
  ['max-device-width: 480px', 'max-device-height: 480px', 'max-width: 396px']
    .map((limit) => `screen and (${limit})`)
    .join(),
)

// Sites set !important rules for all their frames.
const fill = 'width:100%!important;height:100%!important'

/**
 * The widget's place on the host page. All its styles are inline: the page gets no style sheet from us. `all` undoes
 * what the page's own rules for a `div` or an `iframe` would do to it.
 */
export const createFrame = (address: string) => {
  const element = document.createElement('div')
  element.className = 'parlonet-widget'
  element.dataset.state = 'closed'
  // Only the frame takes clicks, so that a hidden widget does not block the corner of the page.
  element.style.cssText =
    'all:initial;position:fixed;bottom:0;right:0;max-height:100vh;z-index:12345;pointer-events:none'
  // So that a page can hide the widget with a plain rule.
  element.style.display = ''

  const container = element.appendChild(document.createElement('div'))
  container.className = 'parlonet-container'
  container.style.cssText = `all:initial;display:block;${fill};pointer-events:none`

  const iframe = container.appendChild(document.createElement('iframe'))
  iframe.id = 'parlonet-iframe'
  iframe.title = 'Chat'
  iframe.src = address
  iframe.setAttribute('allowTransparency', 'true')
  // On a dark page, browsers would paint a white box behind a frame whose colour scheme differs from its document's.
  iframe.style.cssText = `all:initial;${fill};color-scheme:light;pointer-events:auto`

  /** Fits the page and the frame to each other. A widget that is hidden or gone leaves the page free. */
  const layout = () => {
    const isOpened = element.dataset.state === 'opened'
    Object.assign(element.style, isOpened ? (smallScreen.matches ? fullScreen : openedSize) : closedSize)
    if (isOpened && smallScreen.matches && iframe.getClientRects().length > 0) unlock ??= lockPage()
    else {
      unlock?.()
      unlock = undefined
    }
  }

  return { element, iframe, layout }
}
