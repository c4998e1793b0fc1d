/**
 * Stands in for notifications and sound in a page and records them, so that a test can read
 * window.desktop. fakeDesktop has to run in the page before the client uses either. Permission
 * starts as "default" and is granted on request; closed notifications stay in the list, marked as
 * closed.
 */
export interface Desktop {
  shown: (EventTarget & { text: string; isClosed: boolean; stays: boolean })[]
  played: string[]
}

/** The headless browser denies notifications and has no audible sound, so both are faked. */
export const fakeDesktop = () => {
  const desktop: Desktop = { shown: [], played: [] }
  class FakeNotification extends EventTarget {
    static permission = 'default'
    static async requestPermission() {
      FakeNotification.permission = 'granted'
      return 'granted'
    }
    text: string
    stays: boolean
    isClosed = false
    constructor(title: string, { body, requireInteraction = false }: NotificationOptions) {
      super()
      this.text = `${title} | ${body}`
      this.stays = requireInteraction
      desktop.shown.push(this)
    }
    close() {
      this.isClosed = true
    }
  }
  HTMLMediaElement.prototype.play = async function () {
    desktop.played.push(`${this.id} ${this.volume}`)
  }
  Object.assign(window, { Notification: FakeNotification, desktop })
}
