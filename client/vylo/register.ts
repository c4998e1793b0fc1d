import { followProfile } from './currentRole'
import { registerRoutes } from './routes'

/** The organisation layer's way in, and its pages that stand without the main layout. `inChat.ts` holds the rest. */
export const registerVylo = () => {
  followProfile()
  registerRoutes()
}
