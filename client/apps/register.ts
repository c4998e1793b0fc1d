/*
 * Connects the apps to the client: templates and admin pages are registered with imports that run
 * on demand, while the listeners and the check of the engine start at each login. Interactions
 * sent to the user go to the action manager.
 */
import { consumeTrigger } from '../foundation/chat/triggers'
import { CachedCollectionManager } from '../foundation/data/cachedCollections'
import { Notifications } from '../foundation/network/streams'
import { accounts } from '../platform/accounts'
import { templatesFrom } from '../platform/templates'
import { AdminBox } from '../shell/drawer/adminBox'
import type { Interaction } from './blocks/model'
import { checkEngine, listenStreamerEvents, loadAppTexts } from './engine'

const onInteraction = async (interaction: Interaction) => {
  // Before the import, during which the trigger could expire.
  const appId = consumeTrigger(interaction.triggerId)
  // Without an app id for its trigger an interaction is dropped, and the manager is not even
  // loaded.
  if (appId) (await import('./blocks/ActionManager')).handleInteraction(interaction, appId)
}

export const registerApps = () => {
  templatesFrom(() => import('./blocks/Blocks'), ['Blocks'])
  templatesFrom(() => import('./blocks/ModalBlock'), ['ModalBlock'])
  AdminBox.pagesFrom(() => import('./admin/adminPages'))
  accounts.onLogin(() => {
    Notifications.onUser('uiInteraction', onInteraction)
    listenStreamerEvents()
    checkEngine()
  })
  // An app that came during a cut has brought new ones.
  CachedCollectionManager.onReconnect(() => accounts.userId() && loadAppTexts())
}
