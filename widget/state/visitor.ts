import type { Guest } from '../host/protocol'
import { type State, setState, state } from './store'
import { createToken } from './token'

export const noRoom = { room: undefined, agent: undefined, queueInfo: undefined }

/** What goes with its visitor. */
const noVisitor = {
  ...noRoom,
  endedRoom: undefined,
  user: undefined,
  department: undefined,
  defaultDepartment: undefined,
  lastReadMessageId: undefined,
  unfinished: [],
  presence: undefined,
}

/** By the server or by the host page. Anybody else who gets a token is the same person still, and only named now. */
const isKnown = ({ user, person }: State) => Boolean(user || person)

/** Makes the widget ready for whoever comes next. What the host page has told of the last one is none of theirs. */
export const nextVisitor = (token = state.token) =>
  setState({
    ...(isKnown(state) && noVisitor),
    person: createToken(),
    token,
    iframe: { ...state.iframe, guest: { department: state.iframe.guest.department } },
  })

/** The one sign of another visitor, in this window or elsewhere: the server may change a visitor's token and record. */
export const isNextVisitor = (previous: State) => isKnown(previous) && state.person !== previous.person

export const departmentId = (idOrName?: string) =>
  state.config.departments.find(({ _id, name }) => _id === idOrName || name === idOrName)?._id

/** What the host page has told of its guest. It may have named a department before the widget knew any. */
export const toldGuest = (): Guest => {
  const { guest } = state.iframe
  return { ...guest, department: departmentId(guest.department) }
}
