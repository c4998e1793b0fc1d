import { Users } from '../../foundation/data/collections'
import { getUserAvatarURL } from '../../foundation/users/avatars'
import { template } from '../../platform/templates'

interface Whose {
  /** A ready address, such as that of a picture to choose. */
  url?: string
  username?: string
  userId?: string
  /** The username is a room's name, and its picture is wanted. */
  roomIcon?: boolean
  /** Of the picture, in place of the usual frame. */
  className?: string
}

/** Somebody's picture. It follows when they choose another one. */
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

/** The picture as a data address, for what shows outside of the page; the empty text if there is none. */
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
