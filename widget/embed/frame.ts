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

/** The widget's place on the host page. All its styles are inline: the page gets no style sheet from us. */
export const createFrame = (address: string) => {
  const element = document.createElement('div')
  element.className = 'parlonet-widget'
  element.dataset.state = 'closed'
  // Only the frame takes clicks, so that a hidden widget does not block the corner of the page.
  element.style.cssText = 'position:fixed;bottom:0;right:0;max-height:100vh;z-index:12345;pointer-events:none'

  const container = element.appendChild(document.createElement('div'))
  container.className = 'parlonet-container'
  container.style.cssText = 'width:100%;height:100%'

  const iframe = container.appendChild(document.createElement('iframe'))
  iframe.id = 'parlonet-iframe'
  iframe.title = 'Chat'
  iframe.src = address
  iframe.setAttribute('allowTransparency', 'true')
  // On a dark page, browsers would paint a white box behind a frame whose colour scheme differs from its document's.
  iframe.style.cssText =
    'width:100%;height:100%;border:none;background-color:transparent;color-scheme:light;pointer-events:auto'

  const layout = (isSmallScreen: boolean) => {
    const isOpened = element.dataset.state === 'opened'
    if (isOpened && isSmallScreen) unlock ??= lockPage()
    else {
      unlock?.()
      unlock = undefined
    }
    Object.assign(element.style, isOpened ? (isSmallScreen ? fullScreen : openedSize) : closedSize)
  }

  return { element, iframe, layout }
}
