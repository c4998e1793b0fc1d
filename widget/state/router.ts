import { createSignal } from 'solid-js'
import { hostCallback } from '../host/bridge'
import { onChange, state } from './store'

export type Path = '/' | '/register' | '/leave-message' | '/gdpr' | '/chat-finished' | '/switch-department'

const guardDelay = 100

/** In memory only: the browser's history belongs to the host page. */
const history: Path[] = ['/']
const here = () => history.at(-1)!

const [path, setPath] = createSignal(here())

/** The screen to draw. */
export { path }

/** The screen that the visitor has to pass first, if there is one. */
const detour = (): Path | undefined => {
  const { settings, online, departments } = state.config
  if (settings.forceAcceptDataProcessingConsent && !state.gdpr.accepted) return '/gdpr'
  if (!state.room && state.endedRoom) return '/chat-finished'
  // An agent who takes no new chats goes on with this one.
  if (online === false && !state.room) return '/leave-message'
  const hasFields =
    settings.nameFieldRegistrationForm ||
    settings.emailFieldRegistrationForm ||
    departments.some((department) => department.showOnRegistration)
  if (settings.registrationForm && hasFields && !state.triggered && !state.user?.token) return '/register'
}

const guard = () => {
  const target = detour()
  if (target === '/leave-message') hostCallback('no-agent-online')
  if (target) route(target)
  setPath(here())
}

const arrive = () => {
  // Drawing the detour at once keeps the wrong screen from flashing until the guard has run.
  setPath(detour() ?? here())
  setTimeout(guard, guardDelay)
}

export const route = (to: Path) => {
  if (to === here()) return
  history.push(to)
  arrive()
}

export const goBack = () => {
  if (history.length > 1) history.pop()
  arrive()
}

export const startRouter = () => {
  arrive()
  onChange((previous) => {
    const registered = state.user && !previous.user && here() === '/register'
    // Another tab may have got the consent.
    const agreed = state.gdpr.accepted && !previous.gdpr.accepted
    if (registered || agreed || (state.room && !previous.room)) route('/')
    // An agent is back. What has been begun for none stays.
    else if (here() === '/leave-message' && state.config.online && !state.filling) route('/')
    // The server could not be reached at the start, and has answered only now.
    else if (previous.config.online === undefined && state.config.online !== undefined) arrive()
  })
}
