/*
 * Delivers the chat widget to the browser: its page, its sound, its configuration, and a shop page
 * that embeds it. The configuration joins the server's settings with the state of the visitor
 * whose token is sent, so a returning visitor gets back their chat, agent and place in the queue
 * in one answer. Pages are built without knowing where the server runs, so its address is written
 * into them on each request. The route without a trailing slash redirects to the one with it and
 * keeps the query.
 */
import type { ConfigAnswer } from '../../../widget/server/records'
import { content, html } from '../../core/replies'
import type { Server } from '../../core/server'
import type { DeclaredSetting } from '../../core/settings'
import { builtFile } from '../../core/web'
import { chime } from '../../sample/chime'
import shopPage from '../../sample/shop.html?raw'
import { agentInfo, findOpenChat, isOnline, queueInfo } from './chats'
import { tables } from './tables'
import { roomFields } from './visitorChats'
import { findVisitor, guestFields } from './visitors'

/** To a browser, the same server under its other name is another site. */
export const shopUrl = ({ url }: Server) => `${url.replace('localhost', '127.0.0.1')}/stand-in/shop`

/**
 * Works without a token too: guest, room, agent and queueInfo are then undefined, and the rest is
 * the same for everybody. Departments without agents are left out, so a visitor cannot choose one
 * where nobody could answer. Triggers and departments are cut down to named fields, which keeps
 * details such as a department's email out of this public answer.
 */
const configuration = (server: Server, token: unknown): ConfigAnswer => {
  // Only a real true switches something on. A missing setting, or text such as "true", counts as
  // off.
  const flag = (id: DeclaredSetting) => server.data.setting(id) === true
  const text = (id: DeclaredSetting) => String(server.data.setting(id))
  const { departments, triggers } = tables(server)
  const visitor = findVisitor(server, token)
  // A closed chat is not found here, so the widget starts afresh after one has ended.
  const room = visitor && findOpenChat(server, visitor)
  return {
    enabled: flag('Livechat_enabled'),
    online: isOnline(server),
    settings: {
      registrationForm: flag('Livechat_registration_form'),
      nameFieldRegistrationForm: flag('Livechat_name_field_registration_form'),
      emailFieldRegistrationForm: flag('Livechat_email_field_registration_form'),
      forceAcceptDataProcessingConsent: flag('Livechat_force_accept_data_processing_consent'),
      displayOfflineForm: flag('Livechat_display_offline_form'),
      fileUpload: flag('Livechat_fileupload_enabled'),
      allowSwitchingDepartments: flag('Livechat_allow_switching_departments'),
      showConnecting: true,
      transcript: flag('Livechat_enable_transcript'),
      agentHiddenInfo: !flag('Livechat_show_agent_info'),
      language: text('Livechat_language'),
    },
    theme: {
      title: text('Livechat_title'),
      color: text('Livechat_title_color'),
      offlineTitle: text('Livechat_offline_title'),
      offlineColor: text('Livechat_offline_title_color'),
    },
    messages: {
      transcriptMessage: text('Livechat_transcript_message'),
      conversationFinishedMessage: text('Livechat_conversation_finished_message'),
      conversationFinishedText: text('Livechat_conversation_finished_text'),
      registrationFormMessage: text('Livechat_registration_form_message'),
      offlineMessage: text('Livechat_offline_message'),
      offlineSuccessMessage: text('Livechat_offline_success_message'),
      offlineUnavailableMessage: text('Livechat_offline_form_unavailable'),
      dataProcessingConsentText: text('Livechat_data_processing_consent_text'),
    },
    triggers: triggers
      .find({ enabled: true })
      .map(({ _id, runOnce, conditions, actions }) => ({ _id, runOnce, conditions, actions })),
    departments: departments
      .find({ enabled: true, numAgents: { $gt: 0 } })
      .map(({ _id, name, showOnRegistration, showOnOfflineForm }) => ({
        _id,
        name,
        showOnRegistration,
        showOnOfflineForm,
      })),
    resources: { sound: `${server.url}/livechat/chime.wav` },
    guest: visitor && guestFields(visitor),
    room: room && roomFields(room),
    agent: room?.servedBy && agentInfo(server, room.servedBy._id),
    queueInfo: room && queueInfo(server, room._id),
  }
}

/** The widget's page and configuration, and a shop that embeds it. */
export const registerWidget = (server: Server) => {
  server.rest('GET', 'livechat/config', ({ query }) => ({ config: configuration(server, query.get('token')) }))

  // As any server of static files does for a folder. The widget's offline cache covers only what is inside it.
  server.route('GET', '/livechat', ({ query }) => ({
    status: 301,
    headers: { location: `livechat/${query.size > 0 ? `?${query}` : ''}` },
  }))

  server.route('GET', '/livechat/', async () => {
    const page = await builtFile(server, '/livechat/index.html')
    // The script stands before the base tag so that SERVER_URL is set before any script further
    // down the page runs. Both the searched text and this one stop before the end of the base tag,
    // so its own ending stays in place and closes the new tag.
    const head = `<script>SERVER_URL = '${server.url}'</script><base href="${server.url}/livechat/"`
    // If there is no built page, the missing value is passed on as the result instead of a broken
    // page.
    return page && { ...page, body: String(page.body).replace('<base href="/livechat/"', head) }
  })

  server.route('GET', '/livechat/chime.wav', () => content('wav', chime()))
  // The shop's source holds SERVER_URL wherever the address belongs, and each occurrence is
  // replaced.
  server.route('GET', '/stand-in/shop', () => html(shopPage.replaceAll('SERVER_URL', server.url)))
}
