import { Show } from 'solid-js'
import { ChatMessage, ChatSubscription, Users } from '../../../foundation/data/collections'
import { t } from '../../../foundation/language/texts'
import { hasAllPermission } from '../../../foundation/users/permissions'
import { presenceOf, userPresence } from '../../../foundation/users/presence'
import { accounts } from '../../../platform/accounts'
import { ReactiveVar } from '../../../platform/reactivity'
import { realtime } from '../../../platform/realtime'
import { template } from '../../../platform/templates'
import { Avatar } from '../../../shell/look/Avatar'
import { isConfidential } from '../../confidential'
import { matching, most } from './matches'
import type { SuggestionList } from './suggestions'

interface Person {
  _id?: string
  username?: string
  name?: string
  /** Stands for several: its name says for whom. */
  isGroup?: boolean
}

const others = () => ({ $ne: accounts.userId() })

/** Who has written in the room, the last one first. */
const authors = (rid: string): Person[] =>
  ChatMessage.find({ rid, t: { $exists: false }, private: { $ne: true }, 'u._id': others() }, { sort: { ts: -1 } }).map(
    ({ u }) => u,
  )

const partners = (): Person[] =>
  ChatSubscription.find({ t: 'd' }).map(({ name, fname }) => ({ username: name, name: fname }))

const groups = (): Person[] => [
  { username: 'all', name: t('Notify_all_in_this_room'), isGroup: true },
  { username: 'here', name: t('Notify_active_in_this_room'), isGroup: true },
]

/** Everybody once, as first named. */
const distinct = (people: Person[]) => {
  const names = new Set<string | undefined>([undefined])
  return people.filter(({ username }) => !names.has(username) && names.add(username))
}

const named = (word: string, people: Person[]) =>
  matching(word, people, ({ username, name, isGroup }) => (isGroup ? [username] : [username, name]))

/** Whom a message can mention. */
export const people = (rid: string): SuggestionList => {
  const found = new ReactiveVar<Person[]>([])

  const known = (word: string) => {
    const users = word && hasAllPermission('view-outside-room') ? Users.find({ _id: others() }).fetch() : []
    // Whose presence alone is known has no name there, so these come last.
    const all = word ? [...authors(rid), ...partners(), ...found.get(), ...users] : authors(rid)
    return named(word, distinct(all)).slice(0, most)
  }

  return {
    title: 'People',
    trigger: '@',
    template: 'messagePopupUser',
    find: (word) =>
      named(word, [...known(word), ...groups()]).map((person) => ({ ...person, text: `@${person.username}` })),
    async search(word) {
      const here = known(word).map(({ username }) => username)
      if (!word || here.length >= most || isConfidential(rid)) return
      const { users = [] } = await realtime.call('spotlight', word, here, { users: true }, rid)
      found.set([...found.get(), ...users])
    },
  }
}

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
      <span class={`pn-bullet pn-bullet--${presenceOf(item.username)}`} ref={userPresence(() => item._id)} />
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
