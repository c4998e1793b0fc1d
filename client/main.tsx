import { For, Show } from 'solid-js'
import { CachedCollectionManager } from './foundation/cachedCollections'
import { ChatSubscription, registerCollections } from './foundation/collections'
import { registerOwnUser, syncUserdata } from './foundation/ownUser'
import { startPeople } from './foundation/people'
import { startRoles } from './foundation/permissions'
import { startTexts } from './foundation/texts'
import { accounts } from './platform/accounts'
import { autorun } from './platform/reactivity'
import { realtime } from './platform/realtime'
import { drawAtEnd, template } from './platform/templates'
import './shell/look.css'

registerCollections()
registerOwnUser()
startPeople()
startRoles()
startTexts()
CachedCollectionManager.start()
accounts.start()
realtime.connect()
autorun(() => {
  const user = accounts.userId()
  realtime.status().connected
  syncUserdata(user).catch(console.warn)
})

template('main', {
  view: () => (
    <Show
      when={accounts.userId()}
      fallback={
        <form
          onSubmit={(event) => {
            event.preventDefault()
            const form = new FormData(event.currentTarget)
            accounts.loginWithPassword(String(form.get('user')), String(form.get('pass'))).catch(alert)
          }}
        >
          <input name="user" aria-label="User" />
          <input name="pass" type="password" aria-label="Password" />
          <button type="submit">Login</button>
        </form>
      }
    >
      <p>{realtime.status().status}</p>
      <ul>
        <For each={ChatSubscription.find({ open: true }, { sort: { name: 1 } }).fetch()}>
          {(room) => (
            <li>
              {room.fname ?? room.name} {room.unread}
            </li>
          )}
        </For>
      </ul>
      <button type="button" onClick={() => accounts.logout()}>
        Logout
      </button>
    </Show>
  ),
})
drawAtEnd('main')
