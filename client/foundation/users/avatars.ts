import { session } from '../../platform/reactivity'
import { getURL, withoutEndSlash } from '../network/addresses'
import { settings } from '../settings'

/** Lists of the server may hold names that end in half an emoji. */
const encoded = (name: string) => encodeURIComponent(name.toWellFormed())

export const getAvatarURL = ({ username, roomId, cache }: { username?: string; roomId?: string; cache?: number }) => {
  const owner = username ? encoded(username) : roomId && `room/${encoded(roomId)}`
  return owner ? getURL(`/avatar/${owner}${cache ? `?_dc=${cache}` : ''}`) : undefined
}

const external = (mark: string, name: string | undefined) => {
  const address = withoutEndSlash(settings.get('Accounts_AvatarExternalProviderUrl'))
  // The "@" before a room's name is part of the provider's own addresses.
  return address?.replace(mark, () => encoded(name ?? '').replace(/^%40/, '@'))
}

/** Both URLs change with the picture, so that displayed avatars reload. */
export const getUserAvatarURL = (username: string | undefined): string | undefined =>
  external('{username}', username) || getAvatarURL({ username, cache: session.get(`avatar_random_${username}`) })

export const getRoomAvatarURL = (roomId: string | undefined): string | undefined =>
  external('{roomId}', roomId) || getAvatarURL({ roomId, cache: session.get(`room_avatar_random_${roomId}`) })
