import type { CallEngine } from './callEngine'

/** The two call actions of a room. Each joins a running call or starts a new one. Reactive. */
export const callChoices = (engine: CallEngine) => {
  const joins = engine.callInProgress.get()
  const choice = (video: boolean, label: string) => {
    const media = { audio: true, video }
    return { video, label, action: () => (joins ? engine.joinCall({ media }) : engine.startCall(media)) }
  }
  return [
    choice(true, joins ? 'Join_video_call' : 'Start_video_call'),
    choice(false, joins ? 'Join_audio_call' : 'Start_audio_call'),
  ]
}
