/*
 * Draws the floating window around whatever template its config names. Buttons and content meet
 * only in the shared `WindowState`: a press calls one of its methods, which changes reactive
 * fields and, where the content has set one, drives the player or broadcaster. Position is kept
 * apart from that, in the dragging helper, and reaches the style sheet as custom properties.
 */
import { onCleanup, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { autorun } from '../../platform/reactivity'
import { Include, template, within } from '../../platform/templates'
import { holdReload } from '../../platform/upgrades'
import { ToolButton } from '../widgets/ToolButton'
import { createDragging } from './dragging'
import './popout.css'
import type { WindowState } from './windowState'

/**
 * In ms: time to read the last status before the window closes by itself.
 */
const FINISHED_SHOWN_FOR = 2000

/**
 * The labels name what a press will do, not the present state: while playing, the button says
 * pause. The state flips even if the content has set no player.
 */
const VideoControls = (props: { state: WindowState }) => {
  const playing = () => props.state.playing.get()
  const muted = () => props.state.muted.get()
  return (
    <div class="pn-popout__controls">
      <ToolButton
        class={playing() ? 'pn-popout__controls--pause' : 'pn-popout__controls--play'}
        icon={playing() ? 'pause' : 'play'}
        label={t(playing() ? 'Popout_pause' : 'Popout_play')}
        onClick={() => props.state.togglePlaying()}
      />
      <ToolButton
        class={muted() ? 'pn-popout__controls--unmute' : 'pn-popout__controls--mute'}
        icon={muted() ? 'volume-mute' : 'volume'}
        label={t(muted() ? 'Popout_unmute' : 'Popout_mute')}
        onClick={() => props.state.toggleMuted()}
      />
    </div>
  )
}

/**
 * The button works in two states only: "ready" starts the broadcast and "broadcasting" ends it. In
 * between it is disabled, so a second press can't start the stream twice. The status is also a
 * class and part of a translation key, so a new one needs a text.
 */
const StreamControls = (props: { state: WindowState }) => {
  const status = () => props.state.streamStatus.get()
  return (
    <div class="pn-popout__controls">
      <ToolButton
        class={`pn-popout__controls--record ${status()}`}
        icon="circle"
        label={t(status() === 'broadcasting' ? 'Popout_stop_broadcast' : 'Popout_go_live')}
        disabled={status() !== 'ready' && status() !== 'broadcasting'}
        onClick={() => props.state.record()}
      />
      <span role="status">{t(`Popout_status_${status()}`)}</span>
    </div>
  )
}

const Window = template('popout', {
  setup: (data: { state: WindowState }) => {
    // `close` can be taken off the state because it is a field with a plain function that doesn't
    // use `this`.
    const { config, streamStatus, minimised, close } = data.state
    holdReload()
    // The cleanup matters when another window opens within the two seconds: `close` shuts
    // whichever window is open, so a timer left over from this one would take the new one away.
    autorun(() => {
      if (streamStatus.get() !== 'finished') return
      const timer = setTimeout(close, FINISHED_SHOWN_FOR)
      onCleanup(() => clearTimeout(timer))
    })
    return {
      dragging: createDragging(() => config.data?.streamingSource || '.pn-popout-wrapper'),
      minimised: () => minimised.get(),
      stateClass: () => (minimised.get() ? 'pn-popout--closed' : 'pn-popout--open'),
    }
  },
  // The close button has no handler of its own; the click is caught further out, by the one for
  // `.js-close`. `data-moved` is absent until the first move, as `place()` is undefined till then.
  // Minimised content stays drawn and merely becomes inert, so it keeps its state.
  view: ({ dragging, minimised, stateClass }, { state }) => (
    <section
      class={`pn-popout-wrapper pn-popout--${state.config.type ?? ''}`}
      aria-label={t('Popout_window')}
      draggable="true"
      data-moved={dragging.place() && ''}
      style={{
        '--x': `${dragging.place()?.x ?? 0}px`,
        '--y': `${dragging.place()?.y ?? 0}px`,
        visibility: dragging.lifted() ? 'hidden' : undefined,
      }}
      onDragStart={dragging.start}
      onDragEnd={dragging.end}
    >
      <div class={`pn-popout ${stateClass()}`} data-modal="modal" onClick={within('.js-close', state.close)}>
        <header class="pn-popout__header">
          <ToolButton class="pn-popout__title" icon="podcast" label={t('Popout_move')} onKeyDown={dragging.nudge} />
          <Show when={state.controls.showVideoControls}>
            <VideoControls state={state} />
          </Show>
          <Show when={state.controls.showStreamControls}>
            <StreamControls state={state} />
          </Show>
          <div class="pn-popout__tools">
            <Show when={!state.controls.isAudioOnly}>
              <ToolButton
                class="js-minimize"
                icon={minimised() ? 'sort-up' : 'arrow-down'}
                label={t(minimised() ? 'Popout_restore' : 'Popout_minimize')}
                onClick={() => state.toggleMinimised()}
              />
            </Show>
            <ToolButton class="js-close" icon="cross" label={t('Close')} />
          </div>
        </header>
        <div class={`pn-popout__content ${stateClass()}`} inert={minimised()}>
          <Include name={state.config.content} data={state.config.data} />
        </div>
      </div>
    </section>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    popout: typeof Window
  }
}
