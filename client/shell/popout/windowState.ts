import { ReactiveVar } from '../../platform/reactivity'
import type { TemplateName } from '../../platform/templates'

export interface Controls {
  /** The window stays minimised. */
  isAudioOnly?: boolean
  showVideoControls?: boolean
  showStreamControls?: boolean
}

export interface PopoutConfig {
  /** The template in the window's body. */
  content?: TemplateName
  /** For style sheets: the window gets the class "pn-popout--<type>". */
  type?: string
  data?: Controls & { streamingSource?: string; [field: string]: unknown }
  onCloseCallback?: () => void
}

export interface Player {
  playVideo(): void
  pauseVideo(): void
  mute(): void
  unMute(): void
  setSize(width: number, height: number): void
}

interface Broadcaster {
  startStreaming(): void
  stopStreaming(): void
}

type StreamStatus = 'preparing' | 'ready' | 'starting' | 'broadcasting' | 'finished'

export const PLAYER_SIZE = { width: 380, height: 214 }

/** What the window's controls and its content share. The content finds it as `popout.context`. */
export class WindowState {
  readonly config: PopoutConfig
  readonly controls: Controls
  readonly close: () => void
  readonly minimised: ReactiveVar<boolean>
  readonly playing = new ReactiveVar(true)
  readonly muted = new ReactiveVar(false)
  readonly streamStatus = new ReactiveVar<StreamStatus>('preparing')
  /** Set by content that the video controls operate. */
  liveStreamPlayer?: Partial<Player>
  /** Set by content that the record button controls. */
  broadcaster?: Broadcaster

  constructor(config: PopoutConfig, controls: Controls, close: () => void) {
    this.config = config
    this.controls = controls
    this.close = close
    this.minimised = new ReactiveVar(Boolean(controls.isAudioOnly))
  }

  toggleMinimised() {
    const restoring = this.minimised.get()
    this.minimised.set(!restoring)
    const { width, height } = restoring ? PLAYER_SIZE : { width: 0, height: 0 }
    this.liveStreamPlayer?.setSize?.(width, height)
  }

  togglePlaying() {
    this.liveStreamPlayer?.[this.playing.get() ? 'pauseVideo' : 'playVideo']?.()
    this.playing.set(!this.playing.get())
  }

  toggleMuted() {
    this.liveStreamPlayer?.[this.muted.get() ? 'unMute' : 'mute']?.()
    this.muted.set(!this.muted.get())
  }

  record() {
    if (this.streamStatus.get() === 'ready') {
      this.streamStatus.set('starting')
      this.broadcaster?.startStreaming()
    } else if (this.streamStatus.get() === 'broadcasting') {
      this.streamStatus.set('finished')
      this.broadcaster?.stopStreaming()
    }
  }
}
