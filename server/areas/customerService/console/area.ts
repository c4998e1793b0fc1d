/*
 * Sets up the managers' side of the chat area: its settings, its permissions, the registration of
 * its modules, and a sample manager. The office hour settings are kept in one object because both
 * the declaration and the sample need their ids. The sample gives the manager role the rights to
 * change those two settings and stores a trigger in the tables shared with the rest of the area.
 */
import type { Server } from '../../../core/server'
import { privateSettings, publicSettings } from '../../../core/settings'
import { addSampleUser } from '../../../sample/users'
import { tables } from '../tables'
import { registerAnalytics } from './analytics'
import { registerChatList } from './chatList'
import { registerCustomFields } from './customFields'
import { registerDepartments } from './departments'
import { registerFacebook } from './facebook'
import { registerMonitoring } from './monitoring'
import { registerOfficeHours } from './officeHours'
import { registerSettingPages, webhookSettings } from './settingPages'
import { registerStaff } from './staff'
import { registerTriggers } from './triggers'

/**
 * The keys also name the permissions that sample hands to the managers, so a setting added here is
 * covered there without further change.
 */
const officeSettings = { Livechat_enable_office_hours: false, Livechat_allow_online_agents_outside_office_hours: false }

export const settings = [
  publicSettings('Livechat', officeSettings),
  privateSettings('Livechat > Webhooks', webhookSettings),
  privateSettings('Livechat > Facebook', { Livechat_Facebook_API_Key: { value: '', type: 'password' } }),
]

/**
 * Every permission below refers to this same array, so changing it in place would change them all.
 * Give an entry its own list if its roles should differ.
 */
const managers = ['admin', 'livechat-manager']

/**
 * The names are checked as plain strings in the modules, for example 'view-livechat-analytics' in
 * analytics.ts, so a renamed key has to be changed there too. Agents are absent from all of them.
 */
export const permissions = {
  'add-livechat-department-agents': managers,
  'manage-livechat-agents': managers,
  'manage-livechat-departments': managers,
  'manage-livechat-managers': managers,
  'remove-closed-livechat-rooms': managers,
  'view-livechat-analytics': managers,
  'view-livechat-appearance': managers,
  'view-livechat-current-chats': managers,
  'view-livechat-customfields': managers,
  'view-livechat-departments': managers,
  'view-livechat-facebook': managers,
  'view-livechat-installation': managers,
  'view-livechat-officeHours': managers,
  'view-livechat-real-time-monitoring': managers,
  'view-livechat-triggers': managers,
  'view-livechat-webhooks': managers,
}

export const register = (server: Server) => {
  registerStaff(server)
  registerDepartments(server)
  registerTriggers(server)
  registerCustomFields(server)
  registerOfficeHours(server)
  registerSettingPages(server)
  registerFacebook(server)
  registerChatList(server)
  registerAnalytics(server)
  registerMonitoring(server)
}

export const sample = (server: Server) => {
  addSampleUser(server, 'mia', 'Mia Marsh', { roles: ['user', 'livechat-manager'] })
  // The page of the office hours saves these two like any other setting.
  const needed = ['manage-selected-settings', ...Object.keys(officeSettings).map((id) => `change-setting-${id}`)]
  // The ids are built from the settings, such as 'change-setting-Livechat_enable_office_hours'.
  // Adding to a set keeps the roles that are already there and does not list the manager twice.
  server.data.permissions.update({ _id: { $in: needed } }, { $addToSet: { roles: 'livechat-manager' } })
  // Stored switched off, so it serves as an example to edit and enable. The condition's value is a
  // text, '60' for the minute in the description.
  tables(server).triggers.insert({
    name: 'Offer help',
    description: 'Greets visitors who have stayed for a minute',
    enabled: false,
    runOnce: true,
    conditions: [{ name: 'time-on-site', value: '60' }],
    actions: [
      { name: 'send-message', params: { sender: 'custom', name: 'Sam', msg: 'Can I help you find anything?' } },
    ],
  })
}

/**
 * The leading spaces line the text up under the customer service hint of the parent area.
 */
export const hints = () => ['                   mia is their manager: choose Options > Livechat in the sidebar']
