/*
 * Declares the settings, roles and permissions of the chat area, hooks its handlers into the
 * server, and fills a demo with data. The three constants are plain data, while register hands the
 * same server to one registration function after another. The sample function builds on that data:
 * it turns the feature on, creates two agents, and gives each a department with a membership row
 * that ties the two together. It then adds a custom field, tags and canned answers that the other
 * modules of the area look up in the shared tables.
 */
import type { RoleRecord } from '../../../client/foundation/data/records'
import type { Server } from '../../core/server'
import { privateSettings, publicSettings } from '../../core/settings'
import { addSampleUser, sampleId } from '../../sample/users'
import { registerAgents } from './agents'
import { registerChatDetails } from './chatDetails'
import { registerLookups } from './lookups'
import { registerQueue } from './queue'
import { type AgentRecord, tables } from './tables'
import { registerVisitorChats } from './visitorChats'
import { registerVisitorFiles } from './visitorFiles'
import { registerVisitors } from './visitors'
import { registerWidget, shopUrl } from './widget'

/**
 * Each key is a setting's id and its value the default, either bare or wrapped in an object when
 * the setting also needs a type, several lines or a link to another setting. Livechat_enabled
 * starts as false, and isOnline in chats.ts demands exactly true, so visitors find nobody online
 * until it is switched on.
 */
export const settings = [
  publicSettings('Livechat', {
    Livechat_enabled: false,
    Livechat_enable_inquiry_fetch_by_stream: false,
    Livechat_guest_pool_max_number_incoming_livechats_displayed: 0,
    Livechat_show_queue_list_link: true,
    Livechat_continuous_sound_notification_new_livechat_room: false,
    Livechat_request_comment_when_closing_conversation: true,
  }),
  // An empty text leaves the widget its own, which it translates.
  privateSettings('Livechat', {
    Livechat_title: '',
    Livechat_title_color: { value: '#1a6de8', type: 'color' },
    Livechat_language: { value: '', type: 'language' },
    Livechat_show_agent_info: true,
    Livechat_show_agent_email: true,
    Livechat_registration_form: true,
    Livechat_name_field_registration_form: true,
    Livechat_email_field_registration_form: true,
    Livechat_registration_form_message: '',
    Livechat_force_accept_data_processing_consent: false,
    Livechat_data_processing_consent_text: { value: '', multiline: true },
    Livechat_allow_switching_departments: true,
    Livechat_fileupload_enabled: true,
    Livechat_waiting_queue_message: '',
    Livechat_enable_transcript: false,
    Livechat_transcript_message: { value: '', enabledBy: 'Livechat_enable_transcript' },
    Livechat_conversation_finished_message: '',
    Livechat_conversation_finished_text: '',
    Livechat_display_offline_form: true,
    Livechat_offline_title: '',
    Livechat_offline_title_color: { value: '#666666', type: 'color' },
    Livechat_offline_message: '',
    Livechat_offline_success_message: '',
    Livechat_offline_form_unavailable: '',
    Livechat_offline_email: '',
  }),
]

export const roles: RoleRecord[] = [
  { _id: 'livechat-agent', name: 'livechat-agent', description: 'Livechat Agent', scope: 'Users', protected: true },
  {
    _id: 'livechat-manager',
    name: 'livechat-manager',
    description: 'Livechat Manager',
    scope: 'Users',
    protected: true,
  },
]

/**
 * Agents hold view-l-room, which opens the chat endpoints to them, but not view-livechat-rooms.
 * That second permission is what lets a manager read each open chat without the queue check in the
 * mayReadRoom hook, so granting it to agents would widen what they can read.
 */
export const permissions = {
  'view-l-room': ['admin', 'livechat-agent', 'livechat-manager'],
  'view-livechat-manager': ['admin', 'livechat-manager'],
  'view-livechat-rooms': ['admin', 'livechat-manager'],
  'view-livechat-queue': ['admin', 'livechat-manager'],
  'close-others-livechat-room': ['admin', 'livechat-manager'],
  'save-others-livechat-room-info': ['admin', 'livechat-manager'],
  'transfer-livechat-guest': ['admin', 'livechat-agent', 'livechat-manager'],
}

export const register = (server: Server) => {
  registerWidget(server)
  registerVisitors(server)
  registerVisitorChats(server)
  registerVisitorFiles(server)
  registerAgents(server)
  registerQueue(server)
  registerChatDetails(server)
  registerLookups(server)
}

export const sample = (server: Server) => {
  const { data } = server
  const { departments, departmentAgents, customFields, tags, answers } = tables(server)
  // Needed because the default is false: without it the sample agents would be at work and
  // isOnline would still answer false.
  data.setSetting('Livechat_enabled', true)
  data.setSetting('Livechat_force_accept_data_processing_consent', true)
  data.setSetting(
    'Livechat_data_processing_consent_text',
    'Kettle & Leaf keeps your name, your email address and this chat to answer your questions, and gives them to nobody else. Do you agree?',
  )
  data.setSetting('Livechat_enable_transcript', true)
  data.setSetting('Livechat_transcript_message', 'Would you like a copy of this chat by email?')
  data.setSetting('Livechat_offline_email', 'help@parlonet.example')

  // These three values are what availableAgents filters on: the agent role, an available livechat
  // status, and a status other than offline. If one were dropped, neither sample agent would count
  // as available, and transferToDepartment would refuse both departments.
  const atWork: Partial<AgentRecord> = {
    roles: ['user', 'livechat-agent'],
    status: 'online',
    statusLivechat: 'available',
  }
  for (const [department, description, username, name] of [
    ['Orders', 'Deliveries and payments', 'sam', 'Sam Sato'],
    ['Returns', 'Exchanges and refunds', 'uma', 'Uma Voss'],
  ]) {
    // The agent comes first because the membership row at the end of the loop needs the new user's
    // id.
    const agent = addSampleUser(server, username, name, atWork)
    // The id is derived from the lower-case name, so 'Orders' gets sampleId('orders'). The tags
    // below compute the same ids again by hand, so renaming a department here means changing them
    // too.
    const { _id: departmentId } = departments.insert({
      _id: sampleId(department.toLowerCase()),
      name: department,
      description,
      email: `${department.toLowerCase()}@parlonet.example`,
      enabled: true,
      showOnRegistration: true,
      showOnOfflineForm: true,
      requestTagBeforeClosingChat: false,
      numAgents: 1,
    })
    // One row per department, which agrees with the numAgents of 1 stored just above.
    departmentAgents.insert({ agentId: agent._id, departmentId, username, count: 0, order: 0 })
  }
  customFields.insert({ _id: 'basket', label: 'Basket', scope: 'visitor', visibility: 'visible' })
  tags.insert({ name: 'complaint', departments: [] })
  tags.insert({ name: 'delivery', departments: [sampleId('orders')] })
  tags.insert({ name: 'refund', departments: [sampleId('returns')] })
  // The messages.external endpoint lowers the visitor's text but not the keyword, so keywords have
  // to be written in lower case. A keyword may repeat: a visitor who writes "My Order is late" is
  // matched by both 'order' rows, and both answers are offered.
  for (const [keyword, msg] of [
    ['', 'Thank you for writing to us. Let me look into that for you.'],
    ['order', 'Could you give me your order number? It is at the top of the confirmation email.'],
    ['order', 'Orders leave our warehouse within two working days.'],
    ['return', 'You can return anything within 30 days. The label is in the parcel.'],
  ]) {
    answers.insert({ keyword, msg })
  }
}

/**
 * The usernames repeat those created in sample, so a renamed sample agent has to be renamed in
 * this text as well.
 */
export const hints = (server: Server) => [
  `Customer service   write as a visitor at ${shopUrl(server)}, and answer as sam or uma`,
]
