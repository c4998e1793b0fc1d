import { Users } from '../../foundation/data/collections'
import { getUserAvatarURL } from '../../foundation/users/avatars'
import { template } from '../../platform/templates'

interface Whose {
  /** An explicit URL, such as that of a picture to choose. */
  url?: string
  username?: string
  userId?: string
  /** Treats `username` as a room name and shows the room's avatar. */
  roomIcon?: boolean
  /** A class for the image, in place of the usual frame. */
  className?: string
}

/** A user's avatar. Updates when they change it. */
export const Avatar = template('avatar', {
  setup: (data: Whose) => {
    const username = () => data.username ?? Users.findOne(data.userId ?? '', { fields: { username: 1 } })?.username
    return {
      username,
      source: () => data.url ?? (username() && getUserAvatarURL(data.roomIcon ? `@${username()}` : username())),
    }
  },
  view: (avatar, data) => (
    <div class={data.className ? '' : 'avatar'}>
      <img
        class={data.className || 'avatar-image'}
        src={avatar.source()}
        alt={avatar.username() ?? ''}
        loading="lazy"
      />
    </div>
  ),
})

/** Returns the avatar as a data URL, for use outside the page, or an empty string if there is none. */
export const getAvatarAsPng = async (username: string) => {
  try {
    const image = new Image()
    image.src = getUserAvatarURL(username) ?? ''
    await image.decode()
    const canvas = document.createElement('canvas')
    canvas.width = image.naturalWidth
    canvas.height = image.naturalHeight
    canvas.getContext('2d')!.drawImage(image, 0, 0)
    return canvas.toDataURL()
  } catch {
    return ''
  }
}
