/*
 * Teaches the message list to word the system messages of livechat, and gives the two buttons of a
 * video call request their actions. Each type pairs an id with a text key and, where the text has
 * gaps, a function that fills them from the message. The fields read by these functions are added
 * to `MessageRecord` here, and they are optional, so the functions must cope with their absence.
 */
import { MessageTypes } from '../../foundation/chat/messageTypes'
import type { MessageRecord, UserRef } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { actionLinks } from '../../messages/actionLinks/actionLinks'
import { TabBar } from '../../shell/TabBar'

declare module '../../foundation/data/records' {
  interface MessageRecord {
    /** A page that the visitor has opened. The visitor's browser wrote all of it. */
    navigation?: { page?: { title?: string; location?: { href?: string } } }
    transferData?: {
      scope: string
      transferredBy?: UserRef
      transferredTo?: UserRef
      nextDepartment?: { name?: string }
    }
  }
}

const nameOf = (user?: UserRef) => user?.name || user?.username || ''

/**
 * Words a transfer by its scope. For the scope `agent`, the text names both sides; for `queue`,
 * just the sender. An unknown scope or missing data gives an empty string.
 */
const transferText = ({ transferData }: MessageRecord) => {
  const { scope, transferredBy, transferredTo, nextDepartment } = transferData ?? {}
  const from = nameOf(transferredBy)
  if (scope === 'agent') return t('Livechat_transfer_to_agent', { from, to: nameOf(transferredTo) })
  if (scope === 'department') return t('Livechat_transfer_to_department', { from, to: nextDepartment?.name ?? '' })
  return scope === 'queue' ? t('Livechat_transfer_return_to_the_queue', { from }) : ''
}

/**
 * Joins title and address with a dash. If one is missing, the other stands alone without the dash.
 */
const pageText = ({ navigation }: MessageRecord) =>
  [navigation?.page?.title, navigation?.page?.location?.href].filter(Boolean).join(' - ')

/** The values are plain text: `MessageTypes` escapes them. */
export const registerMessageTypes = () => {
  const add = (id: string, message: string, data?: (message: MessageRecord) => Record<string, string>) =>
    MessageTypes.registerType({ id, system: true, message, data })
  add('livechat_navigation_history', 'New_visitor_navigation', (message) => ({ history: pageText(message) }))
  add('livechat_transfer_history', 'New_chat_transfer', (message) => ({ transfer: transferText(message) }))
  add('livechat_video_call', 'New_videocall_request')
  // The message's own text is the comment that was given on closing.
  add('livechat-close', 'Conversation_closed', ({ msg }) => ({ comment: msg }))

  // Without a view the click does nothing.
  actionLinks.register('createLivechatCall', (_message, _params, view) =>
    view?.members.tabBar.show(TabBar.getButton('video')),
  )
  // Declining is all the server's work.
  actionLinks.register('denyLivechatCall', () => {})
}
