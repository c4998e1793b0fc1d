import { accounts } from '../../platform/accounts'
import type { PhoneShell } from '../../platform/host'
import { realtime } from '../../platform/realtime'
import { readMessage } from '../../rooms/unread/readMessage'
import { UserPresence } from '../../shell/login/userPresence'
import { startPush } from './push'
import { openInSystemBrowser, whenDeviceReady } from './shell'

/** How long the connection stays up in the background, in ms. */
const patience = 60_000

const fitPage = (isKeyboardShown: boolean) => {
  const height = `${innerHeight}px`
  const content = document.querySelector<HTMLElement>('.main-content')
  if (!accounts.userId())
    Object.assign(document.body.style, { height, overflow: isKeyboardShown ? 'scroll' : 'visible' })
  else if (content) content.style.height = height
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
  if (!address || !/^https?:\/\/./i.test(address)) return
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
  document.addEventListener('pause', pause, true)
  document.addEventListener('resume', resume, true)
}

/** Adapts the client to the phone app around it. */
export const startPhone = (shell: PhoneShell) => {
  document.body.classList.add('phone-shell')
  followBackground()
  whenDeviceReady(() => {
    followKeyboard(shell)
    startPush(shell)
    document.addEventListener('click', openExternalLink)
  })
}
