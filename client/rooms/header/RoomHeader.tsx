/*
 * Draws the header of a room: the way back, marks, avatar, name, favourite star, topic or status,
 * encryption button and the buttons passed in as children. The setup turns the room and
 * subscription records into small functions, and the view calls these at the place where it draws
 * each part. Two facts are asked of the server during setup instead, token gating and a status
 * text for a direct partner without a user record, and both arrive later through a ReactiveVar.
 * Favourite and encryption changes go through oneAtATime, whose running() disables their buttons.
 */
import { type JSX, Show } from 'solid-js'
import { roomTypes } from '../../foundation/chat/roomTypes'
import { title } from '../../foundation/data/checks'
import { ChatRoom, ChatSubscription, Users } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { partnerIdIn } from '../../foundation/users/people'
import { hasAllPermission } from '../../foundation/users/permissions'
import { presenceOf } from '../../foundation/users/presence'
import { phoneShell } from '../../platform/host'
import { nonreactive, ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { oneAtATime } from '../../platform/requests'
import { Include, type Slot, template } from '../../platform/templates'
import { call } from '../../shell/call'
import { goToRoomById } from '../../shell/goToRoom'
import { Avatar } from '../../shell/look/Avatar'
import { Icon } from '../../shell/look/Icon'
import { toast } from '../../shell/overlays/toasts'
import { Burger } from '../../shell/widgets/Burger'
import { PresenceDot } from '../../shell/widgets/PresenceDot'
import { ToolButton } from '../../shell/widgets/ToolButton'
import { isEncrypted, setEncrypted } from '../confidential'
import { OffTheRecordMark } from '../OffTheRecordMark'

interface RoomHeaderData {
  /**
   * The id of the room, which the view also hands to OffTheRecordMark as rid.
   */
  _id: string
  /** The room's own buttons. */
  children?: JSX.Element
}

export const RoomHeader = template('headerRoom', {
  setup: (data: RoomHeaderData) => {
    // These four fields are cut from the record, so whatever receives it, such as
    // roomTypes.getRoomName, cannot rely on them.
    const room = () => ChatRoom.findOne(data._id, { fields: { lastMessage: 0, lm: 0, msgs: 0, _updatedAt: 0 } })
    const subscription = () =>
      ChatSubscription.findOne({ rid: data._id }, { fields: { f: 1, autoTranslate: 1, autoTranslateLanguage: 1 } })
    // Becomes '' while the room record is absent, so that the comparisons with 'd' and 'l' below
    // are simply false.
    const type = () => room()?.t ?? ''
    // The new value is worked out at the click: f true sends false, and f false or undefined sends
    // true.
    const favorite = oneAtATime(() => call('toggleFavorite', data._id, !subscription()?.f))
    // The toast stands after the await, so a rejected setEncrypted skips it and the rejection goes
    // on to the click handler.
    const encryption = oneAtATime(async () => {
      await setEncrypted(data._id, !room()?.encrypted)
      toast.success(t('Encrypted_setting_changed_successfully'))
    })
    const isTokenGated = new ReactiveVar(false)
    // Read without tracking, so a later change of this setting does not by itself run the setup
    // again. While it is empty no request is sent and the mark stays hidden.
    if (nonreactive(() => settings.get('API_Tokenpass_URL'))) {
      // A reply without tokens counts as an empty list and gives false; one token is enough for
      // true. After a failed call the value stays false.
      const show = ({ tokens = [] }: { tokens?: unknown[] }) => isTokenGated.set(tokens.length > 0)
      realtime.call('getChannelTokenpass', data._id).then(show).catch(console.warn)
    }
    const otherUser = () => partnerIdIn(data._id)
    const status = () => presenceOf(otherUser())
    /** The fallback for a user whose presence is not loaded. */
    const oldStatusText = new ReactiveVar<string | undefined>(undefined)
    // Asks only for a direct room whose partner has no Users record at this moment. If the room
    // record is not there yet, type() is '' and no request goes out.
    if (nonreactive(() => type() === 'd' && !Users.findOne(otherUser()))) {
      realtime.call('getUserStatusText', otherUser()).then((text) => oldStatusText.set(title(text)), console.warn)
    }
    return {
      /** Whether the user has no sidebar to open, which the organisation layer decides. */
      customer: (): boolean => false,
      room,
      // The check before && is what makes the non-null assertion hold; without a room the name is
      // undefined and the heading stays blank.
      name: () => room() && roomTypes.getRoomName(type(), room()!),
      secondaryName: () => room() && roomTypes.getSecondaryRoomName(type(), room()!),
      icon: () => room() && roomTypes.getIcon(room()!),
      isDirect: () => type() === 'd',
      otherUser,
      // False for types other than 'l', which keeps the presence dot out of the title there.
      visitorStatus: () => type() === 'l' && roomTypes.getUserStatus('l', data._id),
      // The first non-empty text wins: the one roomTypes gives, then the fetched one, but only
      // while no presence is known, then the translated name of the status. A partner with status
      // 'busy' and no text of their own thus shows t('busy'), even if an older text was fetched.
      statusText: () =>
        roomTypes.getUserStatusText(type(), data._id) || (!status() && oldStatusText.get()) || t(status() ?? ''),
      // The topic has a single line to itself, so each line break becomes a space: 'a\nb' is drawn
      // as 'a b'.
      topic: () => room()?.topic?.replace(/\n/g, ' '),
      // Needs a subscription, because the flag f is stored there. Rooms with a prid get no star;
      // they get the button back to that parent room instead.
      canBeFavorite: () => Boolean(subscription() && !room()?.prid && settings.get('Favorite_Rooms')),
      isFavorite: () => Boolean(subscription()?.f),
      favorite,
      isTokenGated: () => isTokenGated.get(),
      // The mark needs the server setting, the user's switch for this room and a chosen language,
      // so a switch without a language shows nothing.
      isTranslated: () =>
        Boolean(settings.get('AutoTranslate_Enabled') && subscription()?.autoTranslate) &&
        Boolean(subscription()?.autoTranslateLanguage),
      isEncrypted: () => isEncrypted(data._id),
      // Without this permission the encryption button is still drawn, as a sign that the room is
      // encrypted, but it is disabled.
      mayEdit: () => hasAllPermission('edit-room', data._id),
      encryption,
    }
  },
  // A direct room shows presence and status text where other rooms show their topic, and its
  // avatar falls back from the secondary name to the room's name. The empty catch on the star and
  // the key keeps a rejected run from surfacing as an unhandled rejection.
  view: (header, data) => (
    <header class="pn-header pn-header--room">
      <Show when={header.customer()} fallback={<Burger />}>
        <Include name="customerBackButton" />
      </Show>
      <Show when={header.room()?.prid}>
        {(parent) => (
          <ToolButton
            icon="back"
            label={t('Back_to_room')}
            class="js-open-parent-channel"
            onClick={() => goToRoomById(parent())}
          />
        )}
      </Show>
      <Show when={header.isTokenGated()}>
        <span role="img" aria-label={t('Tokenpass_Channel_Label')} title={t('Tokenpass_Channel_Label')}>
          <Icon name="tokenpass" />
        </span>
      </Show>
      <Show when={header.isDirect()}>
        <Avatar username={header.secondaryName() || header.room()?.name} />
      </Show>
      <div class="pn-header__block">
        <h1 class="pn-header__title">
          <OffTheRecordMark rid={data._id} />
          <Show when={!header.isDirect() && header.icon()}>{(icon) => <Icon name={icon()} />}</Show>
          <span class="pn-line" translate="no">
            {header.name()}
          </span>
          <Show when={header.visitorStatus()}>{(status) => <PresenceDot status={status()} named titled />}</Show>
          <Show when={header.secondaryName()}>
            {(name) => <span class="pn-header__secondary-name">@{name()}</span>}
          </Show>
          <Show when={header.canBeFavorite()}>
            <button
              type="button"
              class="pn-tool pn-tool--small js-favorite"
              classList={{ 'pn-header__toggle-favorite--checked': header.isFavorite() }}
              aria-pressed={header.isFavorite()}
              aria-label={t(header.isFavorite() ? 'Unfavorite' : 'Favorite')}
              disabled={header.favorite.running()}
              onClick={() => header.favorite.run().catch(() => {})}
            >
              <Icon name={header.isFavorite() ? 'star-filled' : 'star'} />
            </button>
          </Show>
        </h1>
        <Show
          when={header.isDirect()}
          fallback={
            <Show when={header.topic()}>
              <div class="pn-header__topic pn-line">
                <Include name="inlineText" data={{ text: header.topic() }} />
              </div>
            </Show>
          }
        >
          <div class="pn-header__topic pn-header__status">
            <PresenceDot userId={header.otherUser()} titled />
            <span class="pn-line">{header.statusText()}</span>
          </div>
        </Show>
      </div>
      <Show when={header.isTranslated()}>
        <span role="img" aria-label={t('Translated')}>
          <Icon name="language" />
        </span>
      </Show>
      <Show when={header.isEncrypted()}>
        <button
          type="button"
          class="pn-tool js-toggle-encryption encrypted"
          aria-label={t('E2E_Enabled')}
          disabled={!header.mayEdit() || header.encryption.running()}
          onClick={() => header.encryption.run().catch(() => {})}
        >
          <Icon name="key" />
        </button>
      </Show>
      <Show when={!phoneShell}>
        <Include name="vyloRoomHeaderCallActions" data={{ _id: data._id }} />
      </Show>
      {data.children}
    </header>
  ),
})

/**
 * Makes the template's name known to the Templates type, together with the two slots the view
 * includes and the data they take.
 */
declare module '../../platform/templates' {
  interface Templates {
    headerRoom: typeof RoomHeader
    customerBackButton: Slot
    vyloRoomHeaderCallActions: Slot<{ _id: string }>
  }
}
