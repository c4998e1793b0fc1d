/*
 * Connects the app's hooks, router and login state to the functions that report events, and loads
 * the services once their settings allow it. The listeners are added at once, whether or not a
 * service is in use, because reporting does nothing while no queue is on the page. What happens
 * before a service has loaded is therefore not made up for later, apart from the first page view
 * and user id, which loading queues itself.
 */
import { ChatRoom } from '../../foundation/data/collections'
import type { RoomRecord } from '../../foundation/data/records'
import { callbacks } from '../../foundation/hooks'
import { settings } from '../../foundation/settings'
import { accounts } from '../../platform/accounts'
import { autorun, nonreactive, until } from '../../platform/reactivity'
import { router } from '../../platform/router'
import { addressHoldsToken, piwik, trackEvent, trackPageView, usesGoogle, usesPiwik } from './report'

const roomActions = [
  ['roomAvatarChanged', 'Changed Avatar'],
  ['roomNameChanged', 'Changed Name'],
  ['roomTopicChanged', 'Changed Topic'],
  ['roomAnnouncementChanged', 'Changed Announcement'],
  ['roomTypeChanged', 'Changed Room Type'],
  ['archiveRoom', 'Archived'],
  ['unarchiveRoom', 'Unarchived'],
] as const

const userActions = [
  ['userRegistered', 'Registered'],
  ['usernameSet', 'Username Set'],
  ['userPasswordReset', 'Reset Password'],
  ['userConfirmationEmailRequested', 'Confirmation Email Requested'],
  ['userForgotPasswordEmailRequested', 'Forgot Password Email Requested'],
  ['userStatusManuallySet', 'Status Manually Changed'],
  ['userAvatarSet', 'Avatar Changed'],
] as const

type Room = Pick<RoomRecord, '_id' | 'name'>

/**
 * Read without a dependency, since `trackLogins` asks from inside an `autorun` that would
 * otherwise run again whenever the switch changes.
 */
const isReported = (group: 'messages' | 'rooms' | 'users') =>
  nonreactive(() => settings.get(`Analytics_features_${group}`))

/**
 * The room `general` with the id `id-general` gives `general (id-general)`.
 */
const labelOf = ({ name, _id }: Room) => `${name} (${_id})`

/**
 * Hooks may run without a room, and then nothing is reported.
 */
const trackRoom = (action: string, room?: Room) => {
  if (room && isReported('rooms')) trackEvent('Room', action, labelOf(room))
}

const trackUser = (action: string, label?: unknown) => {
  if (isReported('users')) trackEvent('User', action, label)
}

const trackEvents = () => {
  callbacks.add('loginPageStateChange', (state) => trackEvent('Navigation', 'Login Page State Change', state))
  callbacks.add('afterCreateChannel', (_, room) => trackRoom('Create', room))
  for (const [hook, action] of roomActions) callbacks.add(hook, (room?: Room) => trackRoom(action, room))
  for (const [hook, action] of userActions) callbacks.add(hook, (label?: unknown) => trackUser(action, label))
  callbacks.add(
    'afterSaveMessage',
    ({ rid }) => {
      // A room that is not in the local collection leaves the message uncounted.
      const room = isReported('messages') && ChatRoom.findOne(rid, { reactive: false })
      if (room) trackEvent('Message', 'Send', labelOf(room))
    },
    2000,
  )
}

/**
 * Compares the user id with that of the run before. From null to `id-ann` queues a login and then
 * `setUserId`; from `id-ann` to null queues a logout, labelled with the old id because the current
 * one is gone.
 */
const trackLogins = () => {
  let previous: string | null = null
  autorun(() => {
    const userId = accounts.userId()
    const queue = piwik()
    if (queue && isReported('users')) {
      if (previous && !userId) trackUser('Logout', previous)
      if (userId && !previous) {
        trackUser('Login', userId)
        queue.push(['setUserId', userId])
      }
    }
    // Kept up to date even when nothing is reported, so that a queue appearing later does not turn
    // an old login into a new one.
    previous = userId
  })
}

/**
 * Imported on demand, so the loading code is fetched only when a service is switched on.
 */
const services = () => import('./loadServices')

/** Reports to Piwik or Google Analytics, whichever is on the page. Without them it does nothing. */
export const registerAnalytics = () => {
  let reported: string | undefined
  router.onEnter(({ path }) => {
    // A path is entered again when its route is registered late.
    if (path !== reported) trackPageView(path)
    reported = path
  })
  trackEvents()
  trackLogins()
  // A promise settles once, so the services are loaded a single time. Switching one on after that
  // has no effect until the page is loaded again.
  until(() => usesPiwik() || usesGoogle()).then(async () => (await services()).loadServices())
  // The tag manager gets no shortened address from us, so it has to wait until the user has left a
  // page such as `/invite/secret-2`.
  until(() => settings.get('GoogleTagManager_id')?.trim() && !addressHoldsToken()).then(async () =>
    (await services()).loadTagManager(),
  )
}
