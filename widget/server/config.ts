import type { Guest } from '../host/protocol'
import { emptyConfig, setState, state } from '../state/store'
import { departmentId } from '../state/visitor'
import { api, isRefusal } from './api'

let newest: Promise<void>

/** Asks the server for its settings and for the visitor's record, room and agent. A late answer never wins. */
export const loadConfig = (): Promise<void> => {
  const { token, room: held } = state
  const load: Promise<void> = api.config().then(({ agent, room, guest, resources, queueInfo, ...config }) => {
    if (load !== newest) return newest
    if (state.token !== token) return loadConfig()
    // A room was opened meanwhile, which this answer may not know yet.
    if (state.room && state.room._id !== held?._id && state.room._id !== room?._id) return loadConfig()
    setState({
      config: { ...emptyConfig, ...config },
      agent,
      room,
      endedRoom: state.room?._id ?? state.endedRoom,
      user: guest,
      queueInfo,
      // An agent may have forwarded the chat.
      department: room?.departmentId ?? state.department,
      // A visitor who has switched the sound off wants it off on the next page too, for as long as the chat lasts.
      sound: { src: resources?.sound, enabled: state.sound.enabled || room?._id !== state.room?._id },
    })
  })
  newest = load
  return load
}

/**
 * Registers the visitor, or changes their record. From then on the widget uses the token that the server returns.
 * What was only `told` of them goes along, but may be refused: then the server gets what it takes of it.
 */
export const grantVisitor = async (fields: Guest, told: Guest = {}) => {
  let { token } = state
  const grant = async (guest: Guest) => {
    const { token: granted = token } = await api.grantVisitor({ ...guest, token })
    const { department = state.department } = guest
    if (state.token === token) setState({ token: granted, department: departmentId(department) ?? department })
    token = granted
  }
  try {
    await grant({ ...told, ...fields })
  } catch (failure) {
    const extras = Object.entries(told).filter(([name, value]) => value !== undefined && !(name in fields))
    if (!isRefusal(failure) || extras.length === 0) throw failure
    await grant(fields)
    for (const [name, value] of extras) {
      await grant({ [name]: value }).catch((refusal) => console.warn(`Parlonet: refused the guest's ${name}`, refusal))
    }
  }
}

/** The last change of visitor or registration, until the server has told of it. */
let identifying: Promise<unknown> = Promise.resolve()

export const whenIdentified = () => identifying

/** Makes the token's owner the visitor. With `told`, they are registered too. */
export const identify = (told?: Guest) => {
  const load = told ? grantVisitor({}, told).then(loadConfig) : loadConfig()
  identifying = load.catch(() => {})
  return load
}
