/*
 * Shows two tabs, a search box and the list of rooms that match both. The chosen tab and the typed
 * text live in two reactive variables, which createGroups reads through getters, so a change of
 * either one gives a new list. Switching tabs leaves the text alone, so the same words are then
 * looked for in the other kind. An empty list gives way to a spinner while the server is being
 * asked, and to a message otherwise.
 */
import { Key } from '@solid-primitives/keyed'
import { For, Show } from 'solid-js'
import { t } from '../../../foundation/language/texts'
import { ReactiveVar } from '../../../platform/reactivity'
import { Avatar } from '../../../shell/look/Avatar'
import { Icon } from '../../../shell/look/Icon'
import { Loading } from '../../../shell/widgets/Loading'
import { NoResults } from '../NoResults'
import { avatarOf, linkTo, topicOf } from '../rooms'
import { SearchBox } from '../SearchBox'
import { createGroups, findCommunities, type Kind } from './groups'

const kinds = [
  { id: 'Community', label: 'COMMUNITIES', icon: 'team' },
  { id: 'Forums', label: 'FORUMS', icon: 'discussion' },
] as const

export const Discover = () => {
  const kind = new ReactiveVar<Kind>('Community')
  const text = new ReactiveVar('')
  const groups = createGroups(
    () => kind.get(),
    () => text.get(),
  )

  // Under Communities, "not found" is only said where there was something to search. With no
  // community subscribed, typing "abc" still gives NO_COMMUNITY_YET; with one or more that don't
  // match, it gives Room_not_found. Calling findCommunities with an empty text skips the filter,
  // so it counts them all.
  const emptyText = () => {
    const isSearch = text.get() && (kind.get() === 'Forums' || findCommunities('').length > 0)
    return isSearch ? t('Room_not_found') : t('NO_COMMUNITY_YET')
  }

  return (
    <>
      <div class="tabs">
        <For each={kinds}>
          {({ id, label, icon }) => (
            <button
              type="button"
              class="tab"
              classList={{ active: kind.get() === id }}
              aria-pressed={kind.get() === id}
              onClick={() => kind.set(id)}
            >
              <Icon name={icon} /> {t(label)}
            </button>
          )}
        </For>
      </div>
      <div class="customer-search">
        <SearchBox onInput={(typed) => text.set(typed)} />
      </div>
      <Key
        each={groups.rooms()}
        by="_id"
        fallback={
          <Show when={!groups.loading()} fallback={<Loading />}>
            <NoResults text={emptyText()} />
          </Show>
        }
      >
        {(room) => (
          <a class="customer-row" href={linkTo(room())}>
            <Avatar url={avatarOf(room())} />
            <span class="customer-row__name pn-line">{room().fname || room().name}</span>
            <span class="customer-row__text">
              <span class="pn-line">{topicOf(room())}</span>
            </span>
            <span class="customer-row__end">
              <Icon name="right-dir" />
            </span>
          </a>
        )}
      </Key>
    </>
  )
}
