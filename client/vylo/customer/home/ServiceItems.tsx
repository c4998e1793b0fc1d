/*
 * Draws the card of services, where each row is a button that asks the server for the
 * organisation's room with that service and then enters it. The rows share one `opening` id, so at
 * most one of them shows that it is waiting. Unread counts are read from the chat subscriptions
 * and need no request of their own.
 */
import { Key } from '@solid-primitives/keyed'
import { Match, Switch } from 'solid-js'
import { ChatSubscription } from '../../../foundation/data/collections'
import { t } from '../../../foundation/language/texts'
import { ReactiveVar } from '../../../platform/reactivity'
import { realtime } from '../../../platform/realtime'
import { latest } from '../../../platform/requests'
import { handleError } from '../../../shell/errors'
import { Icon } from '../../../shell/look/Icon'
import { Loading } from '../../../shell/widgets/Loading'
import { RT_SERVICE } from '../../consts'
import { currentOrganization } from '../../currentRole'
import type { Service } from '../names'
import { enterFrom } from '../rooms'
import { Unread } from '../Unread'
import { Card } from './Card'

/** Each organisation has a room of its own with a service. */
const unreadOf = ({ _id }: Service) =>
  ChatSubscription.findOne({
    t: RT_SERVICE,
    'cvpService._id': _id,
    'cvpAllowedOrganizations.id': currentOrganization()?.id,
  })?.unread

export const ServiceItems = (props: { services: Service[] }) => {
  // The id of the service whose room is being asked for, or undefined when none is.
  const opening = new ReactiveVar<string | undefined>(undefined)
  // An organisation has one room with each service, however often it is asked for.
  const request = latest((id: string) =>
    realtime
      .apply('createServiceChannel', [id, currentOrganization()!.id], { repeatable: true })
      .catch((error) => void handleError(error)),
  )

  // `row` is read from the event before the first await, since `currentTarget` is gone once the
  // event has been dispatched.
  const open = async ({ _id }: Service, row: Element) => {
    // A second tap on the waiting row does nothing. A tap on another row goes on and moves the
    // waiting sign there.
    if (opening.get() === _id) return
    opening.set(_id)
    const room = await request.run(_id)
    // Comes before the check of `room`: a failed request has gone to `handleError` and yields no
    // room, and the row must become tappable again all the same.
    opening.set(undefined)
    if (room) enterFrom(row, room)
  }

  // The matches at a row's end are tried in order: waiting hides the unread count, and a count of
  // 0 or a missing subscription leaves the send icon.
  return (
    <Card title={t('Services')} text={t('YOU_CAN_REACH_AN_EXPERT_AT_ANY_TIME_IF_YOU_NEED_ASSISTANCE')}>
      <div class="customer-card__rows">
        <Key each={props.services} by="_id">
          {(service) => (
            <button type="button" class="customer-row" onClick={(event) => open(service(), event.currentTarget)}>
              <span class="customer-row__name pn-line">{service().name}</span>
              <span class="customer-row__text" dir="auto">
                {service().description || t('DO_YOU_HAVE_A_QUESTION')}
              </span>
              <span class="customer-row__end">
                <Switch fallback={<Icon name="send" />}>
                  <Match when={opening.get() === service()._id}>
                    <Loading />
                  </Match>
                  <Match when={unreadOf(service())}>{(count) => <Unread count={count()} />}</Match>
                </Switch>
              </span>
            </button>
          )}
        </Key>
      </div>
    </Card>
  )
}
