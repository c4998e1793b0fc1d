/*
 * Draws the panel row for a room's default flag, and draws nothing unless the room is a channel,
 * type c.
 */
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { template } from '../../platform/templates'
import { RoomField, trueOrFalse } from './RoomField'
import { type ChosenRoom, setDefault } from './roomChanges'

/** Whether new users join the channel by themselves. */
export const ChannelSettingsDefault = template('channelSettingsDefault', {
  // No onSaved is passed, so the panel stays open after a save. The room is missing until one is
  // chosen, hence the optional access.
  view: (_, data: ChosenRoom) => (
    <Show when={data.room?.t === 'c'}>
      <RoomField
        of={data}
        name="default"
        label={t('Default')}
        value={Boolean(data.room.default)}
        options={trueOrFalse()}
        editable
        change={setDefault}
      />
    </Show>
  ),
})
