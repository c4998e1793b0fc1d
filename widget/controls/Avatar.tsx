import { createSignal, Show } from 'solid-js'
import { avatarUrlFor } from '../server/address'

/** Without a picture, or if it fails to load, a plain circle stays. */
export const Avatar = (props: { username?: string; status?: string }) => {
  const [failed, setFailed] = createSignal<string>()
  return (
    <div class="avatar" role="img" aria-label="User picture">
      <Show when={props.username && props.username !== failed()}>
        <img src={avatarUrlFor(props.username)} alt={props.username} onError={() => setFailed(props.username)} />
      </Show>
      <Show when={props.status}>
        <span class="avatar__status" data-status={props.status} />
      </Show>
    </div>
  )
}
