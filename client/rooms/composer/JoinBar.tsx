/*
 * Supplies the bars for users who can't write or haven't joined: a join button, a read-only
 * notice, and a wrapper that draws a room type's own template. Join requests go through joining,
 * which makes a new runner around the joinRoom call for each caller, so every bar tracks its own
 * running state.
 */
import { Show } from 'solid-js'
import { roomTypes } from '../../foundation/chat/roomTypes'
import { t } from '../../foundation/language/texts'
import { oneAtATime } from '../../platform/requests'
import { Include, isTemplateLoaded, type TemplateName, template } from '../../platform/templates'
import { call } from '../../shell/call'
import { Loading } from '../../shell/widgets/Loading'

/** `call` has already shown the error. */
export const joining = () => oneAtATime((rid: string, code?: string) => call('joinRoom', rid, code).catch(() => {}))

/** A room type's own bar, whose template may still be loading. */
export const OfRoomType = (props: { name?: TemplateName; data: object }) => (
  <>
    <Include name={props.name} data={props.data} />
    <Show when={!isTemplateLoaded(props.name)}>
      <Loading />
    </Show>
  </>
)

/**
 * Joins without a code, so joinRoom gets undefined as its last argument.
 */
const JoinButton = template('messageBoxJoin', {
  setup: (_: { rid: string }) => joining(),
  view: (join, { rid }) => (
    <button
      type="button"
      class="pn-button pn-button--primary pn-button--small js-join"
      disabled={join.running()}
      onClick={() => join.run(rid)}
    >
      {t('join')}
    </button>
  ),
})

/** Replaces the composer when the user can only read. */
const ReadOnly = template('messageBoxReadOnly', {
  // A room type's own template wins over the plain notice and gets the same data. The join button
  // belongs to the plain notice only.
  view: (_, data: { rid: string; isSubscribed: boolean }) => (
    <Show
      when={!roomTypes.getReadOnlyTpl(data.rid)}
      fallback={<OfRoomType name={roomTypes.getReadOnlyTpl(data.rid)} data={data} />}
    >
      {t('room_is_read_only')}
      <Show when={!data.isSubscribed}>
        <JoinButton rid={data.rid} />
      </Show>
    </Show>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    messageBoxJoin: typeof JoinButton
    messageBoxReadOnly: typeof ReadOnly
  }
}
