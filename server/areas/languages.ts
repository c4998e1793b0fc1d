import ar from '../languages/ar.json'
import de from '../languages/de.json'
import fr from '../languages/fr.json'
import type { Server } from '../server'
import { typed } from '../web'

const catalogues: Record<string, object> = { 'ar.json': ar, 'de.json': de, 'fr.json': fr }

/** Enough texts to try the client in other languages. It brings the English ones itself. */
export const languages = (server: Server) => {
  server.serve('/languages/', (name) => {
    const texts = catalogues[name]
    return texts && typed('.json', JSON.stringify(texts))
  })
}
