import { json } from '../core/replies'
import type { Server } from '../core/server'
import ar from '../languages/ar.json'
import de from '../languages/de.json'
import fr from '../languages/fr.json'

const catalogues: Record<string, object> = { 'ar.json': ar, 'de.json': de, 'fr.json': fr }

/** Enough texts to try the client in other languages. The English ones are part of the client. */
export const register = (server: Server) => {
  server.route('GET', '/languages/:file', ({ params }) => {
    const texts = catalogues[params.file]
    return texts && json(texts)
  })
}
