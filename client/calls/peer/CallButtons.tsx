/*
 * Draws the controls of a call and passes clicks on to the engine or its `call`. No state is kept
 * here: labels, icons and the next value of a toggle are read from the engine's reactive
 * variables, so a control changes only once the engine has changed its variable, for example after
 * a capture has succeeded.
 */
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { afterFlush } from '../../platform/reactivity'
import { Icon } from '../../shell/look/Icon'
import { ToolButton } from '../../shell/widgets/ToolButton'
import { screenShareAvailable } from './screenCapture'
import type { WebRTCClass } from './WebRTCClass'

/** Enlarges or shrinks the call. It is drawn anew in the other place, so the focus has to follow. */
export const toggleOverlay = ({ overlayEnabled }: WebRTCClass) => {
  overlayEnabled.set(!overlayEnabled.get())
  // The new button exists only after the flush, so it can't be looked up before. If none matches,
  // the focus is left alone.
  afterFlush(() => document.querySelector<HTMLElement>(':is(.pn-call--overlay, .shown) .js-call-size')?.focus())
}

/** The controls of a running call. */
export const CallButtons = (props: { engine: WebRTCClass }) => {
  // These are functions, not values, so that the markup calling them follows each change of the
  // engine.
  const audio = () => props.engine.audioEnabled.get()
  const video = () => props.engine.videoEnabled.get()
  const screen = () => props.engine.screenShareEnabled.get()
  const overlay = () => props.engine.overlayEnabled.get()
  // Without a local stream the three setters on `call` return at once, so their buttons are
  // disabled. Stopping and resizing still work.
  const sendsNothing = () => !props.engine.localUrl.get()
  return (
    <div class="pn-call__buttons">
      <button type="button" class="pn-button pn-button--danger pn-button--small" onClick={() => props.engine.stop()}>
        <Icon name="stop" />
        {t('Stop')}
      </button>
      <ToolButton
        label={audio() ? t('Mute') : t('Unmute')}
        icon={audio() ? 'mute' : 'mic'}
        disabled={sendsNothing()}
        onClick={() => props.engine.call?.setAudioEnabled(!audio())}
      />
      <ToolButton
        label={video() ? t('Turn_camera_off') : t('Turn_camera_on')}
        icon={video() ? 'eye-off' : 'eye'}
        disabled={sendsNothing()}
        onClick={() => props.engine.call?.setVideoEnabled(!video())}
      />
      <Show when={screenShareAvailable()}>
        <ToolButton
          label={screen() ? t('Stop_sharing_screen') : t('Share_screen')}
          icon="desktop"
          class={screen() ? 'active' : ''}
          disabled={sendsNothing()}
          onClick={() => props.engine.call?.setScreenShareEnabled(!screen())}
        />
      </Show>
      <ToolButton
        label={overlay() ? t('Shrink_call') : t('Enlarge_call')}
        icon={overlay() ? 'resize-small' : 'resize-full-alt'}
        class="js-call-size"
        onClick={() => toggleOverlay(props.engine)}
      />
    </div>
  )
}
