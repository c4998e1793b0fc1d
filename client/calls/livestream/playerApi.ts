import { PLAYER_SIZE, type Player } from '../../shell/popout/windowState'
import { loadScript } from '../loadScript'

interface PlayerApi {
  Player: new (elementId: string, options: object) => Partial<Player> & { destroy?(): void }
  PlayerState: { PLAYING: number; PAUSED: number }
}

declare global {
  interface Window {
    YT?: Partial<PlayerApi>
    onYouTubePlayerAPIReady?: () => void
  }
}

let loading: Promise<void> | undefined

/** Fetches the video service's script unless the page has it. After a failure, the next call tries again. */
export const loadPlayerApi = async () => {
  if (!window.YT?.Player) {
    loading ??= new Promise<void>((resolve, reject) => {
      window.onYouTubePlayerAPIReady = resolve
      loadScript('https://www.youtube.com/player_api').catch(reject)
    }).finally(() => {
      loading = undefined
    })
    await loading
  }
  return window.YT as PlayerApi
}

/** Plays a video in place of an element. The player gets its methods only when its frame has loaded. */
export const createPlayer = (
  { Player, PlayerState }: PlayerApi,
  elementId: string,
  videoId: string,
  onPlaying: (playing: boolean) => void,
) =>
  new Player(elementId, {
    width: String(PLAYER_SIZE.width),
    height: String(PLAYER_SIZE.height),
    videoId,
    playerVars: { autoplay: 1, controls: 0, showinfo: 0, enablejsapi: 1, fs: 0, modestbranding: 1, rel: 0 },
    events: {
      onStateChange({ data }: { data: number }) {
        if (data === PlayerState.PLAYING || data === PlayerState.PAUSED) onPlaying(data === PlayerState.PLAYING)
      },
    },
  })
