/*
 * Draws the bar for someone who is not yet in the room. A room type's own template comes first;
 * otherwise a signed-in user who may join gets a form, with a password field if the room needs a
 * code, and a signed-out visitor gets sign-in buttons if anonymous reading is allowed. Setup holds
 * two separate runners, one for joining and one for entering anonymously, and each disables its
 * own button while it runs.
 */
import { Show } from 'solid-js'
import { roomTypes } from '../../foundation/chat/roomTypes'
import { ChatRoom } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { accounts } from '../../platform/accounts'
import { escapeHTML, Markup } from '../../platform/markup'
import { oneAtATime } from '../../platform/requests'
import { template } from '../../platform/templates'
import { call } from '../../shell/call'
import { TextField } from '../../shell/forms/TextField'
import { SignInButton } from '../../shell/login/SignInButton'
import { joining, OfRoomType } from './JoinBar'

/**
 * Limits the query to the fields used for the room's name and its password field.
 */
const roomOf = (rid: string) =>
  ChatRoom.findOne(rid, { fields: { t: 1, name: 1, fname: 1, prid: 1, joinCodeRequired: 1 } })

/** Replaces the composer when the user must first sign in or enter the room's password. */
const NotSubscribed = template('messageBoxNotSubscribed', {
  setup: ({ rid }: { rid: string }) => {
    const join = joining()
    // Entering takes two steps in order: registerUser returns a token, and that token then signs
    // the user in. If the first fails, the second never runs.
    const entering = oneAtATime(async () => {
      const { token } = (await call('registerUser', {})) as { token: string }
      await accounts.loginWithToken(token)
    })
    return {
      isJoining: join.running,
      // Without preventDefault the browser would submit the form itself and load a new page.
      join(event: SubmitEvent & { currentTarget: HTMLFormElement }) {
        event.preventDefault()
        // The value is null when the room needs no code, as the form then has no such field, and
        // undefined is sent. A field left blank sends an empty string.
        const code = new FormData(event.currentTarget).get('joinCode')
        join.run(rid, code === null ? undefined : String(code))
      },
      canJoin: () => Boolean(accounts.userId()) && roomTypes.verifyShowJoinLink(rid),
      room: () => roomOf(rid),
      isEntering: entering.running,
      // The catch keeps a failed attempt from becoming an unhandled rejection.
      enter: () => entering.run().catch(() => {}),
    }
  },
  // The room name is escaped because it is placed inside a translated text that is rendered as
  // HTML; unescaped, markup in a name would become part of the page.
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
          <SignInButton />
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

declare module '../../platform/templates' {
  interface Templates {
    messageBoxNotSubscribed: typeof NotSubscribed
  }
}
