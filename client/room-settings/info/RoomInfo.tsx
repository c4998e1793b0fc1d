/*
 * Presents a room for reading, with its portrait, facts, pruning warning, registered options and a
 * footer of actions. Setup wraps what it derives from the room in functions, so the view reads
 * current values when the room changes. Editing does not happen here: the button calls onEdit, and
 * the owner decides what to show instead. Direct conversations go without the portrait, the
 * description and the button for leaving.
 */
import { Key } from '@solid-primitives/keyed'
import { Show } from 'solid-js'
import { roomTypes } from '../../foundation/chat/roomTypes'
import { paragraph } from '../../foundation/data/checks'
import type { RoomRecord } from '../../foundation/data/records'
import type { IconName } from '../../foundation/icons'
import { t } from '../../foundation/language/texts'
import { hasPermission } from '../../foundation/users/permissions'
import { MarkdownText } from '../../messages/text/markdown/MarkdownText'
import { unescapeHTML } from '../../platform/markup'
import { Include, template } from '../../platform/templates'
import { ChannelSettings } from '../../rooms/ChannelSettings'
import { retentionWarning } from '../../rooms/retention'
import { hide, leave } from '../../rooms/roomActions'
import type { RoomPanelData } from '../../rooms/roomPanel'
import { Avatar } from '../../shell/look/Avatar'
import { Icon } from '../../shell/look/Icon'
import { Fact, Facts, Portrait } from '../../shell/widgets/Facts'
import { Notice } from '../../shell/widgets/Notice'
import { Panel, PanelBody, PanelFooter } from '../../shell/widgets/Panel'
import { EditButton } from '../../shell/widgets/RecordButtons'
import { DeleteRoom } from './DeleteRoom'

export const RoomInfo = template('channelSettingsInfo', {
  setup: (data: { room: RoomRecord; panel: RoomPanelData; onEdit: () => void }) => {
    // Prepares a click handler without running the action. Type, id and name are read at the
    // click, so they belong to the room shown then. The operator || also skips an empty fname, so
    // { fname: '', name: 'a' } gives 'a'.
    const ask = (action: typeof hide) => () =>
      action(data.room.t, data.room._id, data.room.fname || data.room.name || '')
    return {
      isDirect: () => data.room.t === 'd',
      // A missing name becomes an empty text, since the heading unescapes it and needs a string.
      name: () => roomTypes.getRoomName(data.room.t, data.room) ?? '',
      // Gives false for a room with a prid and undefined for a type without a configuration. Show
      // draws no picture for either, and otherwise passes the path on to Avatar.
      avatar: () => !data.room.prid && roomTypes.getConfig(data.room.t)?.getAvatarPath(data.room),
      // Works from the stored policy, whereas the editor's fields feed the same function with
      // unsaved values.
      warning: () => retentionWarning(data.room),
      // The view keys these by id, so an option that stays in the list keeps its mounted template
      // and receives the new data, even when the list is made of new objects.
      options: () => ChannelSettings.getOptions(data.panel, 'room'),
      // Asked for this room's id, so a permission that is held in one room need not show the
      // button in another.
      mayEdit: () => hasPermission('edit-room', data.room._id),
      hide: ask(hide),
      leave: ask(leave),
    }
  },
  // The comparison with false is deliberate in its effect: a room whose cl is undefined still
  // offers Leave, and just an explicit false takes the button away.
  view: (info, data) => (
    <Panel>
      <PanelBody class={`room-info ${data.room.archived ? 'archived' : ''}`}>
        <Show when={!info.isDirect()}>
          <Portrait picture={<Show when={info.avatar()}>{(url) => <Avatar url={url()} />}</Show>}>
            <h3 class="room-info__name" title={info.name()}>
              <Show when={roomTypes.getIcon(data.room)}>{(icon) => <Icon name={icon()} />}</Show>
              <bdi>{unescapeHTML(info.name())}</bdi>
            </h3>
            <Show when={data.room.archived}>
              <span class="pn-label">{t('Room_archived')}</span>
            </Show>
          </Portrait>
        </Show>
        <Facts>
          <Show when={!info.isDirect()}>
            <TextFact label={t('Description')} text={data.room.description} />
          </Show>
          <TextFact label={t('Announcement')} text={data.room.announcement} markdown />
          <TextFact label={t('Topic')} text={data.room.topic} markdown />
        </Facts>
        <Show when={data.room.broadcast}>
          <p>
            <b>{t('Broadcast_channel')}:</b> {t('Broadcast_channel_Description')}
          </p>
        </Show>
        <Show when={info.warning()}>{(warning) => <Notice>{warning()}</Notice>}</Show>
        <Key each={info.options()} by="id">
          {(option) => <Include name={option().template} data={option().data} />}
        </Key>
      </PanelBody>
      <PanelFooter class="room-info__actions">
        <Show when={info.mayEdit()}>
          <EditButton onClick={data.onEdit} />
        </Show>
        <Action icon="eye-off" text={t('Hide')} onClick={info.hide} />
        <Show when={!info.isDirect() && data.room.cl !== false}>
          <Action icon="sign-out" text={t('Leave')} onClick={info.leave} />
        </Show>
        <DeleteRoom room={data.room} />
      </PanelFooter>
    </Panel>
  ),
})

/**
 * A missing or empty text keeps its row and reads as None, with a class of its own. Markdown is
 * rendered when it is asked for and there is text; otherwise the text goes through paragraph. The
 * direction is left to the text itself, while None follows the interface.
 */
const TextFact = (props: { label: string; text?: string; markdown?: boolean }) => (
  <Fact label={props.label}>
    <div class="room-info__text" dir={props.text ? 'auto' : undefined} classList={{ 'room-info__none': !props.text }}>
      <Show when={props.markdown && props.text} fallback={paragraph(props.text) || t('None')}>
        <MarkdownText text={props.text} />
      </Show>
    </div>
  </Fact>
)

/**
 * Looks onClick up at the moment of the click, so a handler replaced later still takes effect, and
 * does not hand the event on to it.
 */
const Action = (props: { icon: IconName; text: string; onClick: () => void }) => (
  <button type="button" class="pn-button" onClick={() => props.onClick()}>
    <Icon name={props.icon} />
    {props.text}
  </button>
)
