import type { Server } from '../server'
import { typed } from '../web'

const colours = ['#8b5cf6', '#0f9d6e', '#d97706', '#db2777', '#2563eb', '#0891b2', '#65a30d', '#dc2626', '#7c3aed']

const draw = (name: string) => {
  const letter = /[\p{L}\p{N}]/u.exec(name)?.[0].toUpperCase() ?? '?'
  const colour = colours[Math.abs(letter.charCodeAt(0) - 65) % colours.length]
  return typed(
    '.svg',
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 200"><rect width="200" height="200" fill="${colour}"/>
<text x="100" y="100" dy=".36em" text-anchor="middle" fill="#fff" font-family="Inter, system-ui, sans-serif"
 font-size="100" font-weight="600">${letter}</text></svg>`,
    { 'cache-control': 'max-age=3600' },
  )
}

/** A letter on a colour for everybody: nobody here has uploaded a picture. */
export const avatars = (server: Server) => {
  server.serve('/avatar/room/', (rid) => {
    const room = server.data.rooms.findOne(rid)
    return draw(room?.fname || room?.name || '')
  })
  server.serve('/avatar/', (username) => draw(server.data.users.findOne({ username })?.name || username))
}
