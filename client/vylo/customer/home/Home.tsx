/*
 * Puts together the home page from cards, depending on whether there is a current organization.
 * With one, the cards for its team room, help desk and services appear as far as their data
 * exists; without one, the user's communities take their place. The latest news closes the page in
 * both cases.
 */
import { Show } from 'solid-js'
import { paragraph, passing, record } from '../../../foundation/data/checks'
import { ChatSubscription } from '../../../foundation/data/collections'
import { realtime } from '../../../platform/realtime'
import { getDuoRoomId, getHelpdeskRoomId } from '../../consts'
import { currentOrganization } from '../../currentRole'
import { fetched } from '../fetched'
import type { Service } from '../names'
import { Communities } from './Communities'
import { DuoRoom } from './DuoRoom'
import { HelpDeskRoom } from './HelpDeskRoom'
import { LatestNews } from './LatestNews'
import { ServiceItems } from './ServiceItems'
import './home.css'

const checkService = record<Service>([[paragraph, 'description']], ['_id'])

/**
 * A missing answer counts as an empty list, so the services card stays away.
 */
const fetchServices = async (ownerId: number) =>
  passing(checkService, (await realtime.call('getMyFiduciaryServices', ownerId)) ?? [])

/**
 * Takes the function that makes the room id, so both room cards share one lookup. The result is
 * undefined without an organization or a subscription to that room, and the card isn't rendered
 * then.
 */
const subscriptionTo = (roomIdOf: (organizationId: number) => string) => {
  const organization = currentOrganization()
  return organization && ChatSubscription.findOne({ rid: roomIdOf(organization.id) })
}

export const Home = (props: { displayAllNews: () => void }) => {
  // Without an organization or an owner the key is undefined: fetched then sends no request and
  // yields undefined. Another owner's id starts a new request.
  const services = fetched(() => currentOrganization()?.owner?.id, fetchServices)

  return (
    <div class="customer-cards">
      <Show when={subscriptionTo(getDuoRoomId)}>{(room) => <DuoRoom room={room()} />}</Show>
      <Show when={subscriptionTo(getHelpdeskRoomId)}>{(room) => <HelpDeskRoom room={room()} />}</Show>
      <Show when={services()?.length}>
        <ServiceItems services={services() ?? []} />
      </Show>
      <Show when={!currentOrganization()}>
        <Communities />
      </Show>
      <LatestNews displayAllNews={props.displayAllNews} />
    </div>
  )
}
