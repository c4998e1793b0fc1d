import { onCleanup, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { ReactiveVar } from '../../platform/reactivity'
import { fillSlot, Include } from '../../platform/templates'
import { Icon } from '../../shell/look/Icon'
import { canRecordAudio, deviceCapture } from './support'

const isMicrophoneDenied = new ReactiveVar(false)
/** The control that is recording. There is one microphone for the whole page. */
const recording = new ReactiveVar<object | undefined>(undefined)
let isChecked = false

const checkMicrophone = async () => {
  isChecked = true
  try {
    const permission = await navigator.permissions.query({ name: 'microphone' })
    permission.onchange = () => isMicrophoneDenied.set(permission.state === 'denied')
    isMicrophoneDenied.set(permission.state === 'denied')
  } catch {
    const devices = await navigator.mediaDevices?.enumerateDevices()
    isMicrophoneDenied.set(!devices?.some(({ kind }) => kind === 'audioinput'))
  }
}

/** The microphone button of the message box, and in its place the running recording. */
fillSlot('messageBoxAudioMessage', {
  setup: (_, control) => {
    if (!isChecked && !deviceCapture) checkMicrophone().catch(console.warn)
    const isRecording = () => recording.get() === control
    // Only here: the microphone may just have been busy, and other rooms may try again.
    const hasFailed = new ReactiveVar(false)
    const end = (failed = false) => {
      if (failed) hasFailed.set(true)
      if (isRecording()) recording.set(undefined)
    }
    onCleanup(end)
    const isAllowed = () => !isMicrophoneDenied.get() && !hasFailed.get() && canRecordAudio()
    return { isAllowed, isRecording, end, start: () => recording.set(control) }
  },
  view: ({ isAllowed, isRecording, start, end }, data) => (
    <Show
      when={!isRecording()}
      fallback={<Include name="audioRecording" data={{ rid: data.rid, tmid: data.tmid, end }} />}
    >
      <button
        type="button"
        class="pn-tool js-audio-message-record"
        aria-label={t('Audio_message')}
        hidden={data.hasText || !isAllowed()}
        disabled={recording.get() !== undefined}
        onClick={start}
      >
        <Icon name="mic" />
      </button>
    </Show>
  ),
})
