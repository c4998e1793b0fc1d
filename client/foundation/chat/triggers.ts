import { randomId } from '../../platform/random'

/** How long an app has to respond to a user action, in ms. */
export const triggerLifetime = 5000

const addressedApps = new Map<string, string | undefined>()

/** An app may act on the page only in response to the user: its response must carry the id returned here. */
export const generateTriggerId = (appId: string | undefined) => {
  const triggerId = randomId()
  addressedApps.set(triggerId, appId)
  setTimeout(() => addressedApps.delete(triggerId), triggerLifetime)
  return triggerId
}

/** Returns the app that a live trigger was made for. A trigger works once. */
export const consumeTrigger = (triggerId = '') => {
  const appId = addressedApps.get(triggerId)
  addressedApps.delete(triggerId)
  return appId
}
