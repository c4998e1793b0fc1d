import type { NotificationEvent } from './desktop'

declare module '../foundation/users/preferences' {
  interface Preferences {
    desktopNotificationDuration: number
    desktopNotificationRequireInteraction: boolean
    muteFocusedConversations: boolean
    newMessageNotification: string
    newRoomNotification: string
    notificationsSoundVolume: number
  }
}

declare module '../platform/reactivity' {
  interface Session {
    /** The ids of the new rooms to which the user has not turned yet. */
    newRoomSound: string[]
  }
}

declare module '../foundation/data/records' {
  interface MessageRecord {
    /** Not a message, but the text of a desktop notification on its way through the receive hooks. */
    notification?: boolean
  }
}

declare module '../foundation/network/streams' {
  interface UserEvents {
    audioNotification(event: { payload: { rid: string } }): void
    notification(event: NotificationEvent): void
  }
}
