/*
 * Shows a card for each community the user is subscribed to, with its topic, logo, unread count, a
 * link to the conversation and the last messages. The cards follow the subscriptions and are keyed
 * by _id.
 */
import { Key } from '@solid-primitives/keyed'
import { ChatSubscription } from '../../../foundation/data/collections'
import type { SubscriptionRecord } from '../../../foundation/data/records'
import { t } from '../../../foundation/language/texts'
import { platformImage } from '../../config'
import { RT_COMMUNITY } from '../../consts'
import { profileOf } from '../../organizations'
import type { Pictured } from '../../records'
import { topicOf } from '../rooms'
import { Card, RoomButton } from './Card'
import { LastMessageItems } from './LastMessageItems'

const logoOf = ({ cvpCommunity, avatarUrl }: SubscriptionRecord & Pictured) => {
  // If the profile lists a community twice, the last entry wins. Without a profile or a match the
  // path is undefined, and platformImage has only the subscription's avatarUrl to go by.
  const community = profileOf()?.memberOfCommunities?.findLast(({ id }) => id === cvpCommunity?.id)
  return platformImage(avatarUrl, community?.avatarWebPath)
}

export const Communities = () => (
  <Key each={ChatSubscription.find({ t: RT_COMMUNITY }).fetch()} by="_id">
    {(room) => (
      <Card title={room().name} text={topicOf(room())} logo={logoOf(room())} unread={room().unread}>
        <RoomButton room={room()} label={t('VIEW_CONVERSATION')} />
        <LastMessageItems rid={room().rid} />
      </Card>
    )}
  </Key>
)
