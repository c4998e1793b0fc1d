import { after } from '../../client/platform/timing'
import { hostCallback, normalizeAgent } from '../host/bridge'
import { maximize } from '../host/window'
import { api } from '../server/api'
import type { Agent, Trigger, TriggerAction } from '../server/records'
import { route } from '../state/router'
import { onChange, setState, state } from '../state/store'
import { createToken } from '../state/token'
import { toldGuest } from '../state/visitor'
import { addMessage } from './messages'
import { processUnread } from './unread'

const hour = 3_600_000

/** The triggers that may still fire. Unknown until the server has said that an agent is there. */
let armed: Set<Trigger> | undefined
/** Stops the timer of each condition. */
const timers = new Map<object, () => void>()
/** The addresses that the visitor has opened since the triggers were last evaluated. */
const visits: string[] = []
let lookup: Promise<Agent | undefined> | undefined

/** The server is asked at most once an hour, also across page loads. */
const queueAgent = () => {
  const { triggerAgent } = state
  if (triggerAgent && Date.now() - triggerAgent.ts < hour) return triggerAgent.agent
  if (lookup) return lookup
  setTimeout(() => (lookup = undefined), hour)
  lookup = api.nextAgent(toldGuest().department).then((agent) => {
    setState({ triggerAgent: { agent, ts: Date.now() } })
    return agent
  })
  return lookup
}

/** A greeting opens the chat, and would wipe a form that is half filled in. */
const whenNotFilling = () =>
  new Promise<void>((resolve) => {
    const look = () => state.filling || resolve()
    look()
    onChange(look)
  })

const showMessage = async ({ sender, name, msg }: TriggerAction['params']) => {
  if (sender !== 'custom' && sender !== 'queue') return
  const agent: Agent | undefined = sender === 'custom' ? { username: name } : await queueAgent()
  await whenNotFilling()
  if (state.user) return
  setState({ triggered: true })
  maximize()
  route('/')
  addMessage({ _id: createToken(), msg, u: agent, ts: new Date().toISOString() })
  processUnread()
  if (agent?._id) {
    setState({ agent })
    hostCallback('assign-agent', normalizeAgent(agent))
  }
}

const fire = (trigger: Trigger) => {
  if (state.user || !armed?.has(trigger)) return
  for (const { name, params } of trigger.actions) {
    if (name !== 'send-message') continue
    armed.delete(trigger)
    // A greeting that nobody can sign is not shown.
    showMessage(params).catch(() => {})
  }
  if (!trigger.runOnce) return
  armed.delete(trigger)
  setState({ firedTriggers: [...state.firedTriggers, trigger._id] })
}

const matches = (pattern: string, href: string) => {
  try {
    return new RegExp(pattern).test(href)
  } catch {
    return false
  }
}

const processTriggers = () => {
  if (!armed) return
  const hrefs = visits.splice(0)
  for (const trigger of armed) {
    for (const condition of trigger.conditions) {
      const { name, value } = condition
      if (name === 'page-url' && hrefs.some((href) => matches(value, href))) fire(trigger)
      if (name !== 'time-on-site') continue
      // The time counts from the last change of address.
      timers.get(condition)?.()
      const wait = Number.parseInt(value, 10) * 1000 || 0
      timers.set(
        condition,
        after(wait, () => fire(trigger)),
      )
    }
  }
}

/** The host page shows a new address. */
export const processRequest = (href: string) => {
  visits.push(href)
  processTriggers()
}

/** Greets visitors who have not registered, as the managers have set it up. */
export const startTriggers = () => {
  const arm = () => {
    const { online, enabled, triggers } = state.config
    if (armed || !online || !enabled) return
    armed = new Set(triggers.filter(({ _id }) => !state.firedTriggers.includes(_id)))
    processTriggers()
  }
  arm()
  onChange(arm)
}
