/*
 * Draws the running call of the open room: one main picture, a row of tiles to choose it from, and
 * the call's buttons. The slot can be filled in two places, and `shownEngine` compares the
 * engine's `overlayEnabled` with the slot's own `overlay`, so that one of them stays empty. Tiles
 * write the choice into `mainVideo`, and `mainItem` turns it into a participant. The engine's
 * `views` is kept in step with what is on the page.
 */
import { Key } from '@solid-primitives/keyed'
import { type JSX, onCleanup, Show } from 'solid-js'
import { Users } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'
import { userPresence } from '../../foundation/users/presence'
import { autorun, computed, nonreactive, ReactiveVar, session } from '../../platform/reactivity'
import { fillSlot } from '../../platform/templates'
import { Icon } from '../../shell/look/Icon'
import { stayWithin } from '../../shell/overlays/focus'
import { CallButtons, toggleOverlay } from './CallButtons'
import './call.css'
import { Video } from './Video'
import { WebRTC } from './WebRTC'
import type { WebRTCClass } from './WebRTCClass'

/**
 * A state without an entry here, such as `new`, gets the veil without a text.
 */
const stateTexts: Partial<Record<RTCIceConnectionState, string>> = {
  checking: 'Connecting...',
  disconnected: 'Disconnected',
  failed: 'Failed',
  closed: 'Closed',
}

/**
 * Runs untracked, because the calling `autorun` would otherwise depend on the very number it
 * changes and run again after its own write.
 */
const count = ({ views }: WebRTCClass, change: number) => nonreactive(() => views.set(views.get() + change))

/** The call of the open room: in the members panel, or with `overlay` over the page. Only one of the two shows it. */
fillSlot('videoCall', {
  setup: (data, instance) => {
    const engine = () => WebRTC.getInstanceByRoomId(session.get('openedRoom'))
    const remoteVideoItems = () => engine()?.remoteItems.get() ?? []
    /** "$auto", "$self" or a user id. */
    const mainVideo = new ReactiveVar('$auto')
    /** Nothing while the user's own video is the main one. */
    const mainItem = () =>
      remoteVideoItems().find(({ id, url }) => (mainVideo.get() === '$auto' ? url : id === mainVideo.get()))

    // A chosen participant who leaves has no item any more, so the choice falls back to the first
    // one with a stream. `$self` is exempt: it never has an item.
    autorun(() => {
      if (mainVideo.get() !== '$self' && !mainItem()) mainVideo.set('$auto')
    })

    // `Boolean` matters where the slot gets no `overlay`: a plain `undefined` would never equal
    // the engine's `false`.
    const shownEngine = computed(() => {
      const own = engine()
      return own?.active.get() && own.overlayEnabled.get() === Boolean(data.overlay) ? own : undefined
    })
    // The cleanup holds on to the engine that was counted, so the one is taken back from the right
    // engine even when another room has been opened meanwhile.
    autorun(() => {
      const shown = shownEngine()
      if (!shown) return
      count(shown, 1)
      onCleanup(() => count(shown, -1))
    })

    return {
      mainVideo,
      mainItem,
      remoteVideoItems,
      shownEngine,
      onKeyDown(event: KeyboardEvent & { currentTarget: HTMLElement }) {
        // In the panel, Tab and Escape keep their usual effect on the page.
        if (!data.overlay) return
        if (event.key === 'Tab') stayWithin(event.currentTarget, event)
        if (event.key !== 'Escape') return
        event.preventDefault()
        // The engine exists here, because the section that hears the key is drawn only while
        // `shownEngine` has a value.
        toggleOverlay(engine()!)
      },
      usernameByUserId: (id: string) => Users.findOne(id)?.username,
      mainVideoUsername(): string | undefined {
        // The view shows the user's own stream whenever there is no main item, so the name follows
        // the same condition.
        const item = mainItem()
        // Through the instance, so that whoever replaces the one member renames both.
        return item ? instance.members.usernameByUserId(item.id) : t('you')
      },
    }
  },
  view: (call, data) => (
    <Show when={call.shownEngine()} keyed>
      {(engine) => (
        <section
          class="pn-call"
          classList={{ 'pn-call--overlay': data.overlay }}
          aria-label={t('Running_call')}
          tabIndex={-1}
          onKeyDown={call.onKeyDown}
        >
          <div class="pn-call__main">
            <Icon name="phone" class="pn-call__no-picture" />
            <Video
              src={(call.mainItem() ?? { url: engine.localUrl.get() }).url}
              me={!call.mainItem()}
              screen={engine.screenShareEnabled.get()}
              muted
            />
            <span class="pn-call__name pn-line">{call.mainVideoUsername()}</span>
          </div>
          <div class="pn-call__tiles">
            <Show when={engine.localUrl.get()}>
              <Tile name={t('you')} chosen={!call.mainItem()} onChoose={() => call.mainVideo.set('$self')}>
                <Video src={engine.localUrl.get()} me screen={engine.screenShareEnabled.get()} muted />
                <Show when={!engine.audioEnabled.get() || !engine.videoEnabled.get()}>
                  <span class="pn-call__veil">
                    {!engine.audioEnabled.get() && <Icon name="mute" />}
                    {!engine.videoEnabled.get() && <Icon name="eye-off" />}
                  </span>
                </Show>
              </Tile>
            </Show>
            <Key each={call.remoteVideoItems()} by="id">
              {(item) => (
                <Tile
                  // Brings the name of somebody who is invisible.
                  ref={userPresence(() => item().id)}
                  name={call.usernameByUserId(item().id)}
                  chosen={call.mainItem()?.id === item().id}
                  onChoose={() => call.mainVideo.set(item().id)}
                >
                  <Icon name="phone" class="pn-call__no-picture" />
                  <Video src={item().url} muted />
                  <Show when={!item().connected}>
                    <span class="pn-call__veil">{stateTexts[item().state]}</span>
                  </Show>
                </Tile>
              )}
            </Key>
          </div>
          <Show when={!engine.localUrl.get()}>
            <p class="pn-call__notice" role="status">
              {t('Call_without_devices')}
            </p>
          </Show>
          <CallButtons engine={engine} />
        </section>
      )}
    </Show>
  ),
})

interface TileProps {
  /**
   * Missing as long as the user's record is not in the collection.
   */
  name?: string
  chosen: boolean
  onChoose(): void
  children: JSX.Element
  ref?: (element: Element) => void
}

/**
 * A toggle button, so that `aria-pressed` tells screen readers which tile is the main picture. The
 * props are read in place, since taking them apart in the parameter would lose Solid's updates.
 */
const Tile = (props: TileProps) => (
  <button
    ref={props.ref}
    type="button"
    class="pn-call__tile"
    aria-pressed={props.chosen}
    onClick={() => props.onChoose()}
  >
    {props.children}
    <span class="pn-call__name pn-line">{props.name}</span>
  </button>
)
