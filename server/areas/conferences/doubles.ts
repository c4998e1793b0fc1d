/*
 * Builds small scripts and pages in place of a conference service and a video player. A shared
 * screen function draws the placeholder page, which the scripts embed in iframes as a quoted
 * string. The routes at the end hand these out, and a test reads the logs that the scripts leave
 * on the window.
 */
import { content, html } from '../../core/replies'
import type { Server } from '../../core/server'

// Doubles of what the outside video services serve. They record what they are asked in the page, for tests.

const screen = (text: string, controls = '') => `<!doctype html><html lang="en"><title>${text}</title><style>
body { display: grid; place-content: center; justify-items: center; gap: 16px; height: 100vh; margin: 0;
  font: 14px/20px Inter, system-ui, sans-serif; color: #fff; text-align: center; background: #1f2329 }
svg { width: 96px; padding: 24px; box-sizing: border-box; border-radius: 50%; fill: #cbced1; background: #414852 }
button { min-height: 40px; padding: 0 24px; border: 0; border-radius: 20px; font: inherit; font-weight: 500;
  color: #fff; background: #c8213a; cursor: pointer }
</style><svg viewBox="0 0 24 24"><circle cx="12" cy="7" r="5"/><path d="M2 23a10 9 0 0 1 20 0z"/></svg>${text}${controls}`

/**
 * The constructor takes either one options object or positional arguments in the order of the
 * names. The parent node and the onload callback are left out of the log. Creation is logged
 * before the holder gets its id, so the first conference is jitsiConference1. A numeric height
 * gets px, while a string such as "100%" is used as it is. The button in the frame raises
 * readyToClose, which the client must answer with dispose to take the holder away.
 */
const conferenceScript = `
window.conferenceLog = []
window.JitsiMeetExternalAPI = class extends EventTarget {
  constructor(domain, ...rest) {
    super()
    const names = 'roomName width height parentNode configOverwrite interfaceConfigOverwrite noSSL jwt'.split(' ')
    const given = typeof rest[0] === 'object' ? rest[0] : Object.fromEntries(names.map((name, i) => [name, rest[i]]))
    const { parentNode, onload, ...options } = given
    conferenceLog.push(['create', domain, options])
    const frame = document.createElement('iframe')
    frame.title = 'Conference'
    frame.srcdoc = ${JSON.stringify(screen('A conference of the stand-in', '<button>Hang up</button>'))}
    frame.style.cssText = 'display:block;width:100%;height:100%;border:0'
    frame.onload = () => {
      frame.contentDocument.querySelector('button').onclick = () => this.dispatchEvent(new Event('readyToClose'))
      onload?.()
    }
    this.holder = document.createElement('div')
    this.holder.id = 'jitsiConference' + conferenceLog.length
    this.holder.style.height = typeof options.height === 'number' ? options.height + 'px' : options.height
    this.holder.append(frame)
    parentNode.append(this.holder)
  }
  executeCommand(...command) {
    conferenceLog.push(command)
  }
  dispose() {
    conferenceLog.push(['dispose'])
    this.holder.remove()
  }
}`

/**
 * The methods only log their names and arguments, so no state changes by itself: a test calls
 * setPlayerState with 1 for playing or 2 for paused, which reaches the client's onStateChange. The
 * frame takes over the id of the element it replaces. The ready callback comes last because it may
 * create a player at once, and the page must have defined it before this script loads.
 */
const playerScript = `
window.playerLog = []
window.YT = {
  PlayerState: { PLAYING: 1, PAUSED: 2 },
  Player: function (id, { width, height, videoId, events }) {
    playerLog.push(['create', videoId])
    const frame = Object.assign(document.createElement('iframe'), { id, width, height, title: 'Video' })
    frame.srcdoc = ${JSON.stringify(screen('A video of the stand-in'))}
    document.getElementById(id).replaceWith(frame)
    for (const name of ['playVideo', 'pauseVideo', 'mute', 'unMute', 'setSize', 'destroy']) {
      this[name] = (...args) => playerLog.push([name, ...args])
    }
    window.setPlayerState = (data) => events.onStateChange({ data })
  },
}
onYouTubePlayerAPIReady()`

export const registerDoubles = (server: Server) => {
  server.route('GET', '/packages/parlonet_videobridge/client/public/external_api.js', () =>
    content('js', conferenceScript),
  )
  // Both Jitsi_Domain in the sample settings and the address from bbbJoin lead here. The name is
  // not read, so each conference shows the same page.
  server.route('GET', '/stand-in/conference/:name', () => html(screen('A conference of the stand-in')))
  // The client asks the video service itself for this one: a test sends the request here.
  server.route('GET', '/stand-in/player_api', () => content('js', playerScript))
}
