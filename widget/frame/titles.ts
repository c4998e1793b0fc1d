import { type LiveText, t } from '../languages/translate'
import type { Path } from '../state/router'
import { state } from '../state/store'

export const mainTitle = () => state.config.theme.title || t('Need help?')

/** They stand here and not in the screens: the closed widget needs one for its button, and loads no screen. */
export const titles: Record<Path, LiveText> = {
  '/': mainTitle,
  '/register': mainTitle,
  '/leave-message': () => state.config.theme.offlineTitle || t('Leave a message'),
  '/gdpr': () => t('GDPR'),
  '/chat-finished': () => t('Chat Finished'),
  '/switch-department': () => t('Change Department'),
}
