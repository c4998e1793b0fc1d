/*
 * Shows the camera in a dialog by the message box, records a take and offers it for upload.
 * `recordVideoMessage` draws the dialog and keeps the function that removes it in `erase`, the
 * state by which the next call knows to close instead. Accepting stops the recorder, closes the
 * dialog and then passes the take to `offer`. Where `deviceCapture` exists, no dialog is drawn and
 * the clip goes straight to `offer`.
 */
import { onCleanup, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { accounts } from '../../platform/accounts'
import { afterFlush, autorun, ReactiveVar } from '../../platform/reactivity'
import { drawAtEnd, template } from '../../platform/templates'
import { holdPage } from '../../platform/upgrades'
import { accessTo } from '../../rooms/composer/access'
import type { ActionContext } from '../../rooms/composer/composerActions'
import type { UploadTarget } from '../../rooms/composer/fileUpload'
import { whenMembershipEnds } from '../../rooms/whenMembershipEnds'
import { Icon } from '../../shell/look/Icon'
import { borrowFocus } from '../../shell/overlays/focus'
import { offerFiles } from '../upload/offerFiles'
import { captureOnDevice } from './captureOnDevice'
import './recording.css'
import { deviceCapture } from './support'
import { VideoRecorder } from './videoRecorder'

let erase: (() => void) | undefined

/**
 * Cancel, Escape, a logout and the end of membership all lead here. Clearing `erase` makes a
 * repeated call do nothing and lets the dialog open again.
 */
const close = () => {
  erase?.()
  erase = undefined
}

/**
 * Without an argument the warning stands until released. The dialog passes a test instead, so that
 * a mere preview holds nothing.
 */
const hold = (isUnderWay = () => true) => holdPage(() => isUnderWay() && t('Recording_will_be_lost'))

/**
 * Does nothing without a file, as when the user leaves the phone's own screen. The hold covers the
 * time after the dialog has gone, and `finally` ends it also when the offer fails.
 */
const offer = async (file: Blob | undefined, target: UploadTarget) => {
  if (!file) return
  const release = hold()
  await offerFiles([{ file, name: `${t('Video record')}.webm` }], target).finally(release)
}

/** Above the end of the message box, and inside the window. */
const place = (dialog: HTMLElement, messageBox: HTMLElement) => {
  const { top, left, right } = messageBox.getBoundingClientRect()
  // The distance from the window's edge at which lines end: the right one, or the left one in
  // right-to-left text.
  const end = getComputedStyle(dialog).direction === 'rtl' ? left : innerWidth - right
  dialog.style.setProperty('--top', `${Math.max(10, top - dialog.offsetHeight - 5)}px`)
  // In a window 1000 wide, a box ending at 900 and a dialog of 340 give 125, below the limit of
  // 650. If the window is narrower than the dialog, the limit turns negative and the outer `max`
  // leaves 10.
  dialog.style.setProperty('--end', `${Math.max(10, Math.min(end + 25, innerWidth - dialog.offsetWidth - 10))}px`)
}

const VideoDialog = template('vrecDialog', {
  setup: ({ rid, tmid, messageBox }: ActionContext, instance) => {
    const recorder = new VideoRecorder()
    const hasFailed = new ReactiveVar(false)
    const arrange = () => place(instance.element!, messageBox)
    borrowFocus(
      () => instance.element,
      () => {
        arrange()
        instance.element!.focus()
        // If the camera can't be opened, `cameraStarted` stays false, so the record button remains
        // disabled beside the alert.
        recorder.start(instance.element!.querySelector('video')!).catch(() => hasFailed.set(true))
      },
    )
    // A finished take that nobody has accepted yet counts as much as a running one.
    hold(() => recorder.recording.get() || recorder.recordingAvailable.get())
    addEventListener('resize', arrange)
    onCleanup(accounts.onLogout(close))
    // The camera must not stay on for a room that can no longer take the video.
    whenMembershipEnds(rid, close)
    // Closing takes down this autorun too, so it waits until the flush is over.
    autorun(() => {
      if (accessTo(rid).isReadOnly) afterFlush(close)
    })
    // Turns the camera off whichever way the dialog goes. After `accept` it is the second stop,
    // which finds the recorder already ended.
    onCleanup(() => {
      removeEventListener('resize', arrange)
      recorder.stop()
    })

    return {
      recorder,
      hasFailed,
      toggle: () => (recorder.recording.get() ? recorder.stopRecording() : recorder.record()),
      async accept() {
        // Not awaited here: the film is complete only after the recorder's stop event, and the
        // dialog should not stay open for that.
        const take = recorder.stop()
        close()
        offer(await take, { rid, tmid })
      },
    }
  },
  view: ({ recorder, hasFailed, toggle, accept }) => (
    <div
      class="vrec-dialog"
      role="dialog"
      aria-label={t('Video_message')}
      tabIndex={-1}
      onKeyDown={({ key }) => key === 'Escape' && close()}
    >
      <div class="vrec-dialog__picture">
        <video width={320} height={240} autoplay muted playsinline />
        <Show when={hasFailed.get()}>
          <p role="alert">{t('Camera_not_available')}</p>
        </Show>
      </div>
      <div class="vrec-dialog__buttons">
        <button
          type="button"
          class="pn-button pn-button--secondary record"
          classList={{ recording: recorder.recording.get() }}
          aria-label={t(recorder.recording.get() ? 'Stop_recording' : 'Start_recording')}
          disabled={!recorder.cameraStarted.get()}
          onClick={toggle}
        >
          <Icon name={recorder.recording.get() ? 'stop' : 'circle'} />
        </button>
        <button type="button" class="pn-button pn-button--secondary cancel" onClick={close}>
          {t('Cancel')}
        </button>
        <button
          type="button"
          class="pn-button pn-button--primary ok"
          disabled={!recorder.recordingAvailable.get()}
          onClick={accept}
        >
          {t('Ok')}
        </button>
      </div>
    </div>
  ),
})

/** Opens the camera's dialog, or closes it if it is open. */
export const recordVideoMessage = async (context: ActionContext) => {
  const { rid, tmid } = context
  if (deviceCapture) offer(await captureOnDevice('captureVideo', 'video/webm'), { rid, tmid, msg: '' })
  else if (erase) close()
  else erase = drawAtEnd(VideoDialog.templateName, context)
}
