import { extname } from 'node:path'
import cleaningPlan from '../files/cleaning-plan.svg?raw'
import releaseNotes from '../files/release-notes.txt?raw'
import type { Server } from '../server'
import { typed } from '../web'

const sent = new Map([
  ['cleaning-plan.svg', cleaningPlan],
  ['release-notes.txt', releaseNotes],
])

/** What people have sent besides words. */
export const files = (server: Server) => {
  server.serve('/file-upload/', (name) => {
    const file = sent.get(name)
    return file === undefined ? undefined : typed(extname(name), file)
  })
}
