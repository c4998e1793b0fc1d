/*
 * Builds the "@" list of the composer and draws its entries. `find` gathers people from the room's
 * messages, direct conversations, earlier server answers and the user collection, in that order,
 * then ranks them together with the group mentions. `search` asks the server only when these leave
 * room in the list, and stores the answer in `found`, a reactive variable that `find` reads, so
 * late results appear by themselves.
 */
import { Show } from 'solid-js'
import { ChatMessage, ChatSubscription, Users } from '../../../foundation/data/collections'
import { t } from '../../../foundation/language/texts'
import { partnerIdIn } from '../../../foundation/users/people'
import { hasAllPermission } from '../../../foundation/users/permissions'
import { accounts } from '../../../platform/accounts'
import { ReactiveVar } from '../../../platform/reactivity'
import { realtime } from '../../../platform/realtime'
import { template } from '../../../platform/templates'
import { Avatar } from '../../../shell/look/Avatar'
import { PresenceDot } from '../../../shell/widgets/PresenceDot'
import { isConfidential } from '../../confidential'
import { matching, maxSuggestions } from './matches'
import type { SuggestionList } from './suggestions'

interface Person {
  _id?: string
  username?: string
  name?: string
  /** A group mention such as "all". Its name is a description. */
  isGroup?: boolean
}

/**
 * A function, so that each query excludes whoever is logged in at that moment.
 */
const others = () => ({ $ne: accounts.userId() })

/** Whoever writes while the list is open does not change it. */
const reactive = false

/** The users who have written in the room, most recent first. */
const authors = (rid: string): Person[] =>
  ChatMessage.find(
    { rid, t: { $exists: false }, private: { $ne: true }, 'u._id': others() },
    { sort: { ts: -1 }, reactive },
  ).map(({ u }) => u)

/**
 * In a direct conversation, the subscription's `name` serves as the partner's username and `fname`
 * as the display name.
 */
const partners = (): Person[] =>
  ChatSubscription.find({ t: 'd' }, { reactive }).map(({ rid, name, fname }) => ({
    _id: partnerIdIn(rid),
    username: name,
    name: fname,
  }))

const groups = (): Person[] => [
  { username: 'all', name: t('Notify_all_in_this_room'), isGroup: true },
  { username: 'here', name: t('Notify_active_in_this_room'), isGroup: true },
]

/** Removes duplicates, keeping the first. */
const distinct = (people: Person[]) => {
  // Starting with undefined drops people without a username, who could not be mentioned. `add`
  // returns the set, which is truthy, so the filter keeps a first occurrence.
  const names = new Set<string | undefined>([undefined])
  return people.filter(({ username }) => !names.has(username) && names.add(username))
}

/**
 * Groups match by username only, otherwise a word from their translated description would find
 * them.
 */
const named = (word: string, people: Person[]) =>
  matching(word, people, ({ username, name, isGroup }) => (isGroup ? [username] : [username, name]))

/** Suggests users to mention. */
export const people = (rid: string): SuggestionList => {
  // Lives as long as this list and collects the answers for all words searched.
  const found = new ReactiveVar<Person[]>([])

  const known = (word: string) => {
    const users =
      word && hasAllPermission('view-outside-room') ? Users.find({ _id: others() }, { reactive }).fetch() : []
    // Users known only through presence have no name, so they come last.
    const all = word ? [...authors(rid), ...partners(), ...found.get(), ...users] : authors(rid)
    // The cut comes after ranking, so an exact match from the last source still beats five
    // substring matches from the first.
    return named(word, distinct(all)).slice(0, maxSuggestions)
  }

  return {
    title: 'People',
    trigger: '@',
    template: 'messagePopupUser',
    // Ranks again to merge the groups: for "al", "all" (prefix) goes before a person called
    // "sally" (substring). On a tie people stay ahead. Groups are added after the cut, so up to
    // seven entries can appear.
    find: (word) =>
      named(word, [...known(word), ...groups()]).map((person) => ({ ...person, text: `@${person.username}` })),
    async search(word) {
      // The names already offered go along with the request. In a confidential room the typed word
      // must not leave the client, so no request is made.
      const here = known(word).map(({ username }) => username)
      if (!word || here.length >= maxSuggestions || isConfidential(rid)) return
      const answer = await realtime.call('spotlight', word, here, { users: true }, rid)
      // Appends to what is stored when the answer arrives, so overlapping searches don't overwrite
      // each other. `distinct` later removes repeats.
      found.set([...found.get(), ...(answer.users ?? [])])
    },
  }
}

/**
 * Without a display name, the username takes the bold place and the note stays empty, so it isn't
 * shown twice.
 */
const UserSuggestion = template('messagePopupUser', {
  view: (_, { item }: { item: Person }) => (
    <Show
      when={!item.isGroup}
      fallback={
        <>
          <b>{item.username}</b> <span class="pn-line">{item.name}</span>
        </>
      }
    >
      <Avatar username={item.username} />
      <PresenceDot userId={item._id} />
      <b class="pn-line">{item.name || item.username}</b>
      <span class="message-popup__note pn-line">{item.name && `@${item.username}`}</span>
    </Show>
  ),
})

declare module '../../../platform/templates' {
  interface Templates {
    messagePopupUser: typeof UserSuggestion
  }
}
