import { accounts } from '../../platform/accounts'
import type { PhoneShell } from '../../platform/host'
import { realtime } from '../../platform/realtime'
import { readMessage } from '../../rooms/unread/readMessage'
import { UserPresence } from '../../shell/login/userPresence'
import { startPush } from './push'
import { openInSystemBrowser, whenDeviceReady } from './shell'

/** How long the connection stays up in the background, in ms. */
const patience = 60_000

/** The whole page and not its content alone: a call or a banner may stand above that. */
const fitPage = (isKeyboardShown: boolean) => {
  const { style } = document.body
  style.height = isKeyboardShown ? `${innerHeight}px` : ''
  if (!accounts.userId()) style.overflow = isKeyboardShown ? 'scroll' : 'visible'
}

/** Android resizes its web view by itself. */
const followKeyboard = ({ device, keyboard }: PhoneShell) => {
  if (device?.platform?.toLowerCase() === 'android') return
  const isKnown = Boolean(device?.platform)
  if (isKnown) keyboard?.hideFormAccessoryBar(false)
  for (const change of ['show', 'hide']) {
    addEventListener(`native.keyboard${change}`, () => {
      if (isKnown) fitPage(change === 'show')
      // As a popover, it moves back into view when the window is resized.
      if (document.querySelector('.emojis')) dispatchEvent(new Event('resize'))
    })
  }
}

const openExternalLink = (event: MouseEvent) => {
  const address = event.target instanceof Element && event.target.closest('a[href]')?.getAttribute('href')
  if (event.defaultPrevented || !address || !/^https?:\/\/./i.test(address)) return
  event.preventDefault()
  openInSystemBrowser(address)
}

const followBackground = () => {
  let timer: ReturnType<typeof setTimeout> | undefined
  const pause = () => {
    UserPresence.setAway()
    readMessage.disable()
    clearTimeout(timer)
    timer = setTimeout(() => realtime.disconnect(), patience)
  }
  const resume = () => {
    clearTimeout(timer)
    realtime.connect()
    UserPresence.setOnline()
    readMessage.enable()
  }
  // Without capturing, or the end of any sound would count: media elements have an event "pause" too.
  document.addEventListener('pause', pause)
  document.addEventListener('resume', resume)
}

/** Adapts the client to the phone app around it. */
export const startPhone = (shell: PhoneShell) => {
  document.body.classList.add('phone-shell')
  followBackground()
  startPush(shell)
  whenDeviceReady(() => {
    followKeyboard(shell)
    // The last of all listeners, since the client follows the links to its own pages.
    document.addEventListener('click', () => addEventListener('click', openExternalLink, { once: true }))
  })
}
