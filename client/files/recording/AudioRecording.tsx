/*
 * Runs one voice recording in place of the microphone button, from the request for the microphone
 * to the posted file. Setup starts at once and keeps in finish the function that yields the sound.
 * Cancel and send both call end, which takes this template off the page, and the cleanup then
 * aborts the signal and stops the clock. Sending posts the file directly, or hands it to
 * offerFiles when the room calls for a warning or no place was found.
 */
import { onCleanup, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { roomViewOf } from '../../messages/roomView'
import { afterFlush, autorun, ReactiveVar } from '../../platform/reactivity'
import { template, whenDrawn } from '../../platform/templates'
import { composerFor } from '../../rooms/composer/composers'
import { findPlace } from '../../rooms/composer/send'
import { RoomManager } from '../../rooms/RoomManager'
import { handleError } from '../../shell/errors'
import { Icon } from '../../shell/look/Icon'
import { toast } from '../../shell/overlays/toasts'
import { showRunning } from '../../shell/widgets/RunningBar'
import { warningOfOpenness } from '../openness'
import { offerFiles } from '../upload/offerFiles'
import { postFile } from '../upload/postFile'
import { recordAudio } from './audioRecorder'
import { captureOnDevice } from './captureOnDevice'
import './recording.css'
import { audioType, deviceCapture } from './support'

interface AudioRecordingData {
  rid: string
  tmid?: string
  /**
   * With true, the message box also hides its microphone button from then on.
   */
  end(hasFailed?: boolean): void
}

/**
 * Returns undefined, so after a catch a failure reads as "no sound" or "no place".
 */
const tell = (error: unknown) => void handleError(error)

const twoDigits = (count: number) => String(Math.floor(count)).padStart(2, '0')

/** Records from the moment it is drawn. However it leaves the page, the microphone goes off. */
const AudioRecording = template('audioRecording', {
  setup: ({ rid, tmid, end }: AudioRecordingData, instance) => {
    const state = new ReactiveVar<'loading' | 'recording'>('loading')
    const seconds = new ReactiveVar(0)
    const leaving = new AbortController()
    let timer: ReturnType<typeof setInterval>
    // Unset until there is a recorder or a clip. The autorun below relies on that to tell waiting
    // from recording.
    let finish: () => Promise<Blob | undefined>
    const isInSight = () => RoomManager.shownRoom() === rid
    const loss = t('Recording_will_be_lost')
    const label = t('Audio_message')
    onCleanup(showRunning({ rid, icon: 'mic', label, isInSight, stop: end, stopLabel: t('Cancel'), loss }))
    // A permission that comes when the user has gone on starts nothing.
    autorun(() => {
      if (!isInSight() && !finish) afterFlush(end)
    })
    RoomManager.getOpenedRoomByRid(rid)?.uses.push(leaving.signal)
    const tabBar = tmid ? roomViewOf(instance)?.members.tabBar : undefined
    if (tabBar) {
      // Only a tab of the same thread raises no question. Having no next tab counts as leaving.
      tabBar.questionBeforeLeaving = (next) => (next?.mid === tmid ? undefined : loss)
    }
    onCleanup(() => {
      // The tab bar outlives the recording and would go on asking.
      if (tabBar) tabBar.questionBeforeLeaving = undefined
      leaving.abort()
      clearInterval(timer)
    })
    const focusBox = () => instance.element?.closest('label')?.control?.focus()
    // The button that had the focus has gone.
    whenDrawn(focusBox)

    const start = async () => {
      if (deviceCapture) {
        const clip = await captureOnDevice('captureAudio', 'audio/mp3')
        // The user gave no clip, which is no failure: the button stays available.
        if (!clip) return end()
        finish = async () => clip
      } else {
        finish = await recordAudio(leaving.signal)
        // The microphone may be granted after the user has left. Without this check the interval
        // would start after the cleanup that clears it.
        leaving.signal.throwIfAborted()
        const started = performance.now()
        // Measured from the start rather than counted, so late ticks add no error.
        timer = setInterval(() => seconds.set((performance.now() - started) / 1000), 250)
      }
      state.set('recording')
    }
    start().catch((error) => {
      // After leaving, the rejection is expected and end has nothing more to do.
      if (leaving.signal.aborted) return
      console.warn(error)
      toast.error(t('Microphone_not_available'))
      end(true)
    })

    return {
      state,
      // 75.4 seconds read "01:15": 75.4 / 60 is cut to 1, and the remainder 15.4 to 15.
      time: () => `${twoDigits(seconds.get() / 60)}:${twoDigits(seconds.get() % 60)}`,

      cancel() {
        focusBox()
        end()
      },

      async send() {
        // Has to precede end, which removes the element from the label that focusBox searches for.
        focusBox()
        state.set('loading')
        clearInterval(timer)
        const composer = composerFor(rid, tmid)
        const reply = composer.reply.get()
        // Reply and mention are read before the first await, so later changes in the composer
        // don't redirect this recording. The catch is attached at once because the result is
        // awaited much later, or not at all.
        const finding = findPlace(composer, reply, composer.mentionUser.get()).catch(tell)
        const audio = await finish().catch(tell)
        // Follows finish, since the cleanup aborts the signal that the recorder was given. It also
        // runs when finish failed, which frees the microphone button for the next recording.
        end()
        if (!audio) return
        const name = `${t('Audio record')}.mp3`
        if (warningOfOpenness(rid)) return void offerFiles([{ file: audio, name }], { rid, tmid })
        const place = await finding
        // It must not go to the whole room unasked.
        if (!place) return void offerFiles([{ file: audio, name }], { rid, tmid, msg: '' })
        composer.dropReplies(reply)
        const meta = { name, type: audioType() ?? 'audio/mpeg', rid, description: '' }
        postFile(audio, meta, { msg: place.quotes, tmid: place.tmid })
      },
    }
  },
  view: ({ state, time, cancel, send }) => (
    <span class={`pn-message-box__audio-message pn-message-box__audio-message--${state.get()}`}>
      <button type="button" class="pn-tool js-audio-message-cancel" aria-label={t('Cancel')} onClick={cancel}>
        <Icon name="circle-cross" />
      </button>
      <span class="recording-time" role="timer" translate="no">
        {time()}
      </span>
      <button
        type="button"
        class="pn-tool js-audio-message-done"
        aria-label={t('DONE')}
        disabled={state.get() === 'loading'}
        onClick={send}
      >
        <Show when={state.get() === 'recording'} fallback={<Icon name="loading" />}>
          <Icon name="checkmark-circled" />
        </Show>
      </button>
    </span>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    audioRecording: typeof AudioRecording
  }
}
