/*
 * Lays out the user's conversations: a strip of partners who are online, then the favorites, then
 * the rest, with a button that opens the search dialog. One query over the subscriptions, newest
 * first, feeds the sections and the dialog; the filters keep its order. A room is listed either as
 * a favorite or under Conversations, and an online partner stands in the strip besides.
 */
import { Key } from '@solid-primitives/keyed'
import { Show } from 'solid-js'
import { ChatSubscription, ownUser } from '../../../foundation/data/collections'
import { t } from '../../../foundation/language/texts'
import { presenceOf, userPresence } from '../../../foundation/users/presence'
import { computed, ReactiveVar } from '../../../platform/reactivity'
import { Icon } from '../../../shell/look/Icon'
import { Person } from '../Person'
import { linkTo, partnerIdOf } from '../rooms'
import { ConversationList } from './ConversationList'
import { SearchDialog } from './SearchDialog'

export const Discussions = () => {
  // The dialog exists only while this is true, so each opening starts with a fresh search.
  const isSearching = new ReactiveVar(false)
  const rooms = computed(() => ChatSubscription.find({}, { sort: { lm: -1 } }).fetch())
  const favorites = () => rooms().filter(({ f }) => f)
  // A direct room that bears the user's own name is left out here, or the users would meet
  // themselves among the online partners. It still appears in the lists below, which filter
  // rooms() instead.
  const direct = computed(() => rooms().filter(({ t, name }) => t === 'd' && name !== ownUser()?.username))
  // The presence read here is brought in by the empty elements rendered below. Those must go
  // through direct(): if they went through online(), a partner would have to be known as online
  // before being asked about.
  const online = computed(() => direct().filter((room) => presenceOf(partnerIdOf(room)) === 'online'))

  return (
    <>
      <div class="customer-search">
        <button type="button" class="customer-field" aria-haspopup="dialog" onClick={() => isSearching.set(true)}>
          <Icon name="magnifier" /> {t('Search')}...
        </button>
      </div>
      {/* "Online" needs the presence of every partner, also of those whose rows are out of view. */}
      <Key each={direct()} by="_id">
        {(room) => <div ref={userPresence(() => partnerIdOf(room()))} />}
      </Key>
      <Show when={online().length > 0}>
        <section aria-label={t('Online')}>
          <h2 class="customer-heading">{t('Online')}</h2>
          <div class="customer-strip">
            <Key each={online()} by="_id">
              {(room) => (
                <a href={linkTo(room())}>
                  <Person username={room().name} userId={partnerIdOf(room())} />
                </a>
              )}
            </Key>
          </div>
        </section>
      </Show>
      <Show when={favorites().length > 0}>
        <ConversationList title={t('Favorites')} rooms={favorites()} />
      </Show>
      <ConversationList title={t('Conversations')} rooms={rooms().filter(({ f }) => !f)} />
      <Show when={isSearching.get()}>
        <SearchDialog all={rooms()} onClosed={() => isSearching.set(false)} />
      </Show>
    </>
  )
}
