/*
 * Connects token-restricted rooms to the sidebar and to the room settings. Both templates are
 * imported lazily, and each name given to `templatesFrom` must match the one used in the
 * registration below it.
 */
import { roomTypes } from '../../foundation/chat/roomTypes'
import { ChatRoom, ownUser } from '../../foundation/data/collections'
import { templatesFrom } from '../../platform/templates'
import { ChannelSettings } from '../../rooms/ChannelSettings'

/** Rooms that only the holders of certain tokens may join. */
export const registerTokenpass = () => {
  templatesFrom(() => import('./TokenChannelsList'), ['tokenChannelsList'])
  templatesFrom(() => import('./TokenSettings'), ['channelSettings__tokenpass'])
  roomTypes.add({
    identifier: 'tokenpass',
    order: 1,
    customTemplate: 'tokenChannelsList',
    condition: () => Boolean(ownUser()?.services?.tokenpass),
  })
  ChannelSettings.addOption({
    id: 'tokenpass',
    group: ['room'],
    template: 'channelSettings__tokenpass',
    // Gives the requirement itself, which counts as true, or a falsy value if there is no room id,
    // record or requirement.
    validation: ({ rid }) => rid && ChatRoom.findOne(rid, { fields: { tokenpass: 1 } })?.tokenpass,
  })
}
