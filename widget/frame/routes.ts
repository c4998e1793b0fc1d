import type { Component } from 'solid-js'
import { type LiveText, t } from '../languages/translate'
import type { Path } from '../state/router'
import { state } from '../state/store'

export const mainTitle = () => state.config.theme.title || t('Need help?')

/** The titles stand here and not in the screens: the closed widget needs one for its button, and loads no screen. */
export const routes: Record<Path, { title: LiveText; load: () => Promise<{ default: Component }> }> = {
  '/': { title: mainTitle, load: () => import('../screens/chat/Chat') },
  '/register': { title: mainTitle, load: () => import('../screens/Register') },
  '/leave-message': {
    title: () => state.config.theme.offlineTitle || t('Leave a message'),
    load: () => import('../screens/LeaveMessage'),
  },
  '/gdpr': { title: () => t('GDPR'), load: () => import('../screens/GDPR') },
  '/chat-finished': { title: () => t('Chat Finished'), load: () => import('../screens/ChatFinished') },
  '/switch-department': { title: () => t('Change Department'), load: () => import('../screens/SwitchDepartment') },
}
