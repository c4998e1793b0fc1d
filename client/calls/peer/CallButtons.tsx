import { Show } from 'solid-js'
import type { IconName } from '../../foundation/icons'
import { t } from '../../foundation/language/texts'
import { Icon } from '../../shell/look/Icon'
import { screenShareAvailable } from './screenCapture'
import type { WebRTCClass } from './WebRTCClass'

const Switch = (props: { label: string; icon: IconName; lit?: boolean; disabled?: boolean; onClick(): void }) => (
  <button
    type="button"
    class="pn-tool"
    classList={{ active: props.lit }}
    title={props.label}
    aria-label={props.label}
    disabled={props.disabled}
    onClick={() => props.onClick()}
  >
    <Icon name={props.icon} />
  </button>
)

/** The controls of a running call. */
export const CallButtons = (props: { engine: WebRTCClass }) => {
  const audio = () => props.engine.audioEnabled.get()
  const video = () => props.engine.videoEnabled.get()
  const screen = () => props.engine.screenShareEnabled.get()
  const overlay = () => props.engine.overlayEnabled.get()
  const sendsNothing = () => !props.engine.localUrl.get()
  return (
    <div class="pn-call__buttons">
      <button type="button" class="pn-button pn-button--danger pn-button--small" onClick={() => props.engine.stop()}>
        <Icon name="stop" />
        {t('Stop')}
      </button>
      <Switch
        label={audio() ? t('Mute') : t('Unmute')}
        icon={audio() ? 'mute' : 'mic'}
        disabled={sendsNothing()}
        onClick={() => props.engine.call?.setAudioEnabled(!audio())}
      />
      <Switch
        label={video() ? t('Turn_camera_off') : t('Turn_camera_on')}
        icon={video() ? 'eye-off' : 'eye'}
        disabled={sendsNothing()}
        onClick={() => props.engine.call?.setVideoEnabled(!video())}
      />
      <Show when={screenShareAvailable()}>
        <Switch
          label={screen() ? t('Stop_sharing_screen') : t('Share_screen')}
          icon="desktop"
          lit={screen()}
          disabled={sendsNothing()}
          onClick={() => props.engine.call?.setScreenShareEnabled(!screen())}
        />
      </Show>
      <Switch
        label={overlay() ? t('Shrink_call') : t('Enlarge_call')}
        icon={overlay() ? 'resize-small' : 'resize-full-alt'}
        onClick={() => props.engine.overlayEnabled.set(!overlay())}
      />
    </div>
  )
}
