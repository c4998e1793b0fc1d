import { session } from '../../platform/reactivity'
import { getURL, withoutEndSlash } from '../network/addresses'
import { settings } from '../settings'

export const getAvatarURL = ({ username, roomId, cache }: { username?: string; roomId?: string; cache?: number }) => {
  const owner = username ? encodeURIComponent(username) : roomId && `room/${encodeURIComponent(roomId)}`
  return owner ? getURL(`/avatar/${owner}${cache ? `?_dc=${cache}` : ''}`) : undefined
}

const external = (mark: string, name: string | undefined) => {
  const address = withoutEndSlash(settings.get('Accounts_AvatarExternalProviderUrl'))
  // The "@" before a room's name is part of the provider's own addresses.
  return address?.replace(mark, () => encodeURIComponent(name ?? '').replace(/^%40/, '@'))
}

/** Both URLs change with the picture, so that displayed avatars reload. */
export const getUserAvatarURL = (username: string | undefined): string | undefined =>
  external('{username}', username) || getAvatarURL({ username, cache: session.get(`avatar_random_${username}`) })

export const getRoomAvatarURL = (roomId: string | undefined): string | undefined =>
  external('{roomId}', roomId) || getAvatarURL({ roomId, cache: session.get(`room_avatar_random_${roomId}`) })
