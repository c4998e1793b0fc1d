import type { Component } from 'solid-js'
import type { Path } from '../state/router'
import ChatFinished from './ChatFinished'
import Chat from './chat/Chat'
import GDPR from './GDPR'
import LeaveMessage from './LeaveMessage'
import Register from './Register'
import SwitchDepartment from './SwitchDepartment'

/** One module, and so one file: a chat that has begun must not miss a screen because a newer build has replaced it. */
export const screens: Record<Path, Component> = {
  '/': Chat,
  '/register': Register,
  '/leave-message': LeaveMessage,
  '/gdpr': GDPR,
  '/chat-finished': ChatFinished,
  '/switch-department': SwitchDepartment,
}
