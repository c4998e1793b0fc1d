import { session } from '../../platform/reactivity'
import { getURL } from '../network/addresses'
import { settings } from '../settings'

const palette = [
  '#F44336',
  '#E91E63',
  '#9C27B0',
  '#673AB7',
  '#3F51B5',
  '#2196F3',
  '#03A9F4',
  '#00BCD4',
  '#009688',
  '#4CAF50',
  '#8BC34A',
  '#CDDC39',
  '#FFC107',
  '#FF9800',
  '#FF5722',
  '#795548',
  '#9E9E9E',
  '#607D8B',
]

export const getAvatarColor = (name: string) => palette[name.length % palette.length]!

export const getAvatarURL = ({ username, roomId, cache }: { username?: string; roomId?: string; cache?: number }) => {
  const owner = username ? encodeURIComponent(username) : roomId && `room/${encodeURIComponent(roomId)}`
  return owner ? getURL(`/avatar/${owner}${cache ? `?_dc=${cache}` : ''}`) : undefined
}

const external = (mark: string, name: string | undefined) => {
  const address = (settings.get('Accounts_AvatarExternalProviderUrl') ?? '').trim().replace(/\/$/, '')
  return address?.replace(mark, () => encodeURIComponent(name ?? ''))
}

/** Both addresses change with the picture, so that whoever shows it shows the new one. */
export const getUserAvatarURL = (username: string | undefined): string | undefined =>
  external('{username}', username) || getAvatarURL({ username, cache: session.get(`avatar_random_${username}`) })

export const getRoomAvatarURL = (roomId: string | undefined): string | undefined =>
  external('{roomId}', roomId) || getAvatarURL({ roomId, cache: session.get(`room_avatar_random_${roomId}`) })
