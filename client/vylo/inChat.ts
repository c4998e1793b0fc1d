/*
 * Connects the organisation layer to the chat: it registers the layer's features, adds members to
 * three existing templates and hooks into the sending of messages. The ready flag is set at the
 * very end.
 */
import { ChatSubscription, Users } from '../foundation/data/collections'
import { promises } from '../foundation/hooks'
import { extend } from '../platform/templates'
import { startBanners } from './banners'
import { registerCalls } from './calls/register'
import './CustomerBack'
import { isChatReady } from './chatReady'
import { isCustomerView } from './currentRole'
import { registerHelpdesk } from './helpdesk/register'
import { primaryLanguage } from './language'
import { registerPages } from './pages/register'
import { registerPolls } from './polls/register'
import { registerOrganizationRooms } from './roomTypes'
import { registerServices } from './services/register'
import './sidebar/Footer'
import { extendRows } from './sidebar/rows'

/**
 * Returns a copy with the language added and leaves the given message unchanged.
 */
const addLanguage = <Message extends object>(message: Message) => ({ ...message, language: primaryLanguage() })

/**
 * Tries the user's own name, then the display name from the direct chat with them, then the
 * username. An unknown user gives undefined.
 */
const nameOf = (userId: string) => {
  const { name, username } = Users.findOne(userId) ?? {}
  // The record may have no name yet.
  return name || (username && ChatSubscription.findOne({ t: 'd', name: username })?.fname) || username
}

/** What the organisation layer adds to the chat, after every other feature has registered. */
export const registerVyloInChat = () => {
  registerOrganizationRooms()
  registerCalls()
  registerPolls()
  registerServices()
  registerHelpdesk()
  registerPages()
  extendRows()
  extend('message', { members: (_, data) => ({ showUsername: () => Boolean(data.msg.alias) }) })
  extend('headerRoom', { members: () => ({ customer: isCustomerView }) })
  extend('videoCall', { members: () => ({ usernameByUserId: nameOf }) })
  promises.add('onClientBeforeSendMessage', addLanguage, promises.priority.LOW, 'VyloAddLang')
  startBanners()
  // Comes last, so that whatever waits for the flag finds everything above registered.
  isChatReady.set(true)
}
