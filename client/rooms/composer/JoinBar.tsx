import { Show } from 'solid-js'
import { roomTypes } from '../../foundation/chat/roomTypes'
import { ChatRoom } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { accounts } from '../../platform/accounts'
import { escapeHTML, Markup } from '../../platform/markup'
import { session } from '../../platform/reactivity'
import { oneAtATime } from '../../platform/requests'
import { Include, isTemplateLoaded, type TemplateName, template } from '../../platform/templates'
import { call } from '../../shell/call'
import { TextField } from '../../shell/forms/TextField'
import { Loading } from '../../shell/widgets/Loading'

/** `call` has already shown the error. */
const joining = () => oneAtATime((rid: string, code?: string) => call('joinRoom', rid, code).catch(() => {}))

const roomOf = (rid: string) =>
  ChatRoom.findOne(rid, { fields: { t: 1, name: 1, fname: 1, prid: 1, joinCodeRequired: 1 } })

/** A room type's own bar, whose template may still be loading. */
const OfRoomType = (props: { name?: TemplateName; data: object }) => (
  <>
    <Include name={props.name} data={props.data} />
    <Show when={!isTemplateLoaded(props.name)}>
      <Loading />
    </Show>
  </>
)

/** Replaces the composer when the user must first sign in or enter the room's password. */
export const NotSubscribed = template('messageBoxNotSubscribed', {
  setup: ({ rid }: { rid: string }) => {
    const join = joining()
    const entering = oneAtATime(async () => {
      const { token } = (await call('registerUser', {})) as { token: string }
      await accounts.loginWithToken(token)
    })
    return {
      isJoining: join.running,
      join(event: SubmitEvent & { currentTarget: HTMLFormElement }) {
        event.preventDefault()
        const code = new FormData(event.currentTarget).get('joinCode')
        join.run(rid, code === null ? undefined : String(code))
      },
      canJoin: () => Boolean(accounts.userId()) && roomTypes.verifyShowJoinLink(rid),
      room: () => roomOf(rid),
      isEntering: entering.running,
      enter: () => entering.run().catch(() => {}),
    }
  },
  view: (bar, data) => (
    <Show
      when={!roomTypes.getNotSubscribedTpl(data.rid)}
      fallback={<OfRoomType name={roomTypes.getNotSubscribedTpl(data.rid)} data={data} />}
    >
      <Show when={bar.canJoin() && bar.room()}>
        {(room) => (
          <form class="pn-message-box__join" onSubmit={bar.join}>
            <Markup
              as="p"
              html={t('you_are_in_preview_mode_of', {
                room_name: escapeHTML(roomTypes.getRoomName(room().t, room()) ?? ''),
              })}
            />
            <Show when={room().joinCodeRequired}>
              <TextField
                class="pn-message-box__join-code"
                type="password"
                name="joinCode"
                autocomplete="off"
                placeholder={t('Password')}
                aria-label={t('Password')}
              />
            </Show>
            <button type="submit" class="pn-button pn-button--primary js-join-code" disabled={bar.isJoining()}>
              {t('join')}
            </button>
          </form>
        )}
      </Show>
      <Show when={!accounts.userId() && settings.get('Accounts_AllowAnonymousRead')}>
        <div class="pn-message-box__join pn-button-group">
          <button
            type="button"
            class="pn-button pn-button--primary js-register"
            onClick={() => session.set('forceLogin', true)}
          >
            {t('Sign_in_to_start_talking')}
          </button>
          <Show when={settings.get('Accounts_AllowAnonymousWrite')}>
            <button
              type="button"
              class="pn-button js-register-anonymous"
              disabled={bar.isEntering()}
              onClick={bar.enter}
            >
              {t('Or_talk_as_anonymous')}
            </button>
          </Show>
        </div>
      </Show>
    </Show>
  ),
})

export const JoinButton = (props: { rid: string }) => {
  const join = joining()
  return (
    <button
      type="button"
      class="pn-button pn-button--primary pn-button--small js-join"
      disabled={join.running()}
      onClick={() => join.run(props.rid)}
    >
      {t('join')}
    </button>
  )
}

/** Replaces the composer when the user can only read. */
export const ReadOnly = template('messageBoxReadOnly', {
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
