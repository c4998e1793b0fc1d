import { batch, createSignal, untrack } from 'solid-js'
import type { Guest, Theme } from '../host/protocol'
import { isOwnServer, isPopout, serverUrl } from '../server/address'
import type { Agent, Config, Message, QueueInfo, Room, Visitor } from '../server/records'
import { createToken } from './token'

/** A text or a file that the visitor has sent off, until it is answered or seen. */
export interface Sent {
  /** The name of a file. */
  text: string
  isFile?: boolean
  /**
   * A "draft" has yet to be sent, and is "out" from then on. If that fails, it is "back" in the box, from where the
   * visitor sends it "out" again. What is "out" or "back" may have arrived, even if the answer was an error.
   */
  status: 'draft' | 'out' | 'back'
  /** The id of the newest message when it was sent, as far as the page knew. */
  after?: string
}

/** Survives a reload, and is the same in all tabs of a site. */
export interface StoredState {
  token: string
  /** Stands for whoever uses the widget, and changes with them. */
  person: string
  config: Config
  user?: Visitor
  room?: Room
  /** The id of the last chat's room, until the visitor is done with its end. */
  endedRoom?: string
  agent?: Agent
  queueInfo?: QueueInfo
  /** The department that the visitor, or their chat, belongs to. Empty if they have left it. */
  department?: string
  /** The department that the visitor was given without having chosen any. */
  defaultDepartment?: string
  lastReadMessageId?: string
  /** What stood in the composer, or was on its way, when the visitor went on to another page or window. */
  unfinished: Sent[]
  /** What the server was told last, by whichever tab. */
  presence?: 'online' | 'away'
  sound: { src?: string; enabled: boolean }
  /** What the host page has set. */
  iframe: { guest: Guest; theme: Theme; visible: boolean; language?: string }
  gdpr: { accepted: boolean }
  minimized: boolean
  /** The chat is open in a window of its own. */
  undocked: boolean
  /** A trigger has greeted the visitor. */
  triggered: boolean
  firedTriggers: string[]
  triggerAgent?: { agent?: Agent; ts: number }
}

/** Belongs to this page alone. */
interface PageState {
  /** Oldest first. */
  messages: Message[]
  noMoreMessages: boolean
  typing: string[]
  unread: number
  loading: boolean
  /** The visitor has begun to fill in the registration form, or the one for a message while nobody is online. */
  filling: boolean
  /** False while the tab is in the background. */
  visible: boolean
  /** The host page is on a small screen, which the open widget fills. */
  expanded: boolean
}

export type State = StoredState & PageState

const storageKey = isOwnServer ? 'store' : `store ${serverUrl}`
/** Has a place of its own, or a tab that has yet to hear of another's text would undo it with any change. */
const unfinishedKey = `${storageKey} unfinished`

export const emptyConfig: Config = { settings: {}, theme: {}, messages: {}, triggers: [], departments: [] }

const storedDefaults: StoredState = {
  token: createToken(),
  person: '',
  config: emptyConfig,
  user: undefined,
  room: undefined,
  endedRoom: undefined,
  agent: undefined,
  queueInfo: undefined,
  department: undefined,
  defaultDepartment: undefined,
  lastReadMessageId: undefined,
  unfinished: [],
  presence: undefined,
  sound: { enabled: true },
  iframe: { guest: {}, theme: {}, visible: true },
  gdpr: { accepted: false },
  minimized: true,
  undocked: false,
  triggered: false,
  firedTriggers: [],
  triggerAgent: undefined,
}

const pageDefaults: PageState = {
  messages: [],
  noMoreMessages: false,
  typing: [],
  unread: 0,
  loading: false,
  filling: false,
  visible: true,
  expanded: false,
}

const storedKeys = Object.keys(storedDefaults) as (keyof StoredState)[]

const storedPart = (source: Partial<StoredState> | null) =>
  Object.fromEntries(storedKeys.map((key) => [key, source?.[key] ?? storedDefaults[key]])) as unknown as StoredState

let storage = () => localStorage

/** Any site can have framed the widget and chosen its visitor's token, so what a frame hands over ends with the window. */
export const keepInWindow = () => {
  storage = () => sessionStorage
}

/** Browsers that block third-party data throw at every touch of the storage; the widget then lives in memory. */
const read = () => {
  try {
    if (isPopout && sessionStorage.getItem(storageKey)) keepInWindow()
    const [stored, unfinished] = [storageKey, unfinishedKey].map((key) => JSON.parse(storage().getItem(key)!))
    // An earlier widget has kept apart what stood in the composer.
    const unsent = stored?.unsent && [{ text: stored.unsent.draft, status: 'draft' }, ...stored.unsent.sent]
    return storedPart({ ...stored, unfinished: [...(unfinished ?? []), ...(stored?.unfinished ?? unsent ?? [])] })
  } catch {
    return storedDefaults
  }
}

let persist = (changes: Partial<State>) => {
  try {
    storage().setItem(storageKey, JSON.stringify({ ...storedState(), unfinished: undefined }))
    if (changes.unfinished) storage().setItem(unfinishedKey, JSON.stringify(changes.unfinished))
  } catch {}
}

let current: State = { ...pageDefaults, ...read() }

/** Reactive, key by key. Change it with `setState`. */
export const state = {} as Readonly<State>

const wakers = new Map<string, () => void>()
for (const key of Object.keys(current) as (keyof State)[]) {
  const [track, wake] = createSignal(undefined, { equals: false })
  wakers.set(key, wake)
  Object.defineProperty(state, key, { get: () => track() ?? current[key] })
}

/** `adopted` is true for a change that another tab has made. */
type Listener = (previous: State, adopted: boolean) => void
const listeners: Listener[] = []

export const onChange = (listener: Listener) => void listeners.push(listener)

const apply = (changes: Partial<State>, adopted: boolean) =>
  batch(() => {
    const previous = current
    current = { ...current, ...changes }
    const changed = (Object.keys(changes) as (keyof State)[]).filter((key) => current[key] !== previous[key])
    for (const key of changed) wakers.get(key)?.()
    // An adopted state is not written back, or it would bounce between the tabs.
    if (!adopted && changed.some((key) => key in storedDefaults)) persist(changes)
    for (const listener of listeners) untrack(() => listener(previous, adopted))
  })

/** Lays the changes over the state. A nested record is replaced as a whole. */
export const setState = (changes: Partial<State>) => apply(changes, false)

export const storedState = () => storedPart(current)

const beginAnew = () => {
  // What the page keeps as it goes would bring the old state back.
  persist = () => {}
  location.reload()
}

// A page that the browser has brought back as it was knows nothing of what other pages have changed since. Without a
// storage, though, it alone still has the chat.
addEventListener('pageshow', ({ persisted }) => persisted && read() !== storedDefaults && beginAnew())

addEventListener('storage', ({ key, newValue, storageArea }) => {
  // No key: the whole storage was cleared.
  if (storageArea !== storage() || ![storageKey, unfinishedKey, null].includes(key)) return
  if (!newValue) return beginAnew()
  const differing = Object.entries(read()).filter(
    ([name, value]) => JSON.stringify(value) !== JSON.stringify(current[name as keyof State]),
  )
  apply(Object.fromEntries(differing), true)
})

let running = 0

/** Keeps `loading` set until all work that was started this way has ended, however it ends. */
export const whileLoading = async <T>(work: () => Promise<T>) => {
  running++
  setState({ loading: true })
  try {
    return await work()
  } finally {
    setState({ loading: --running > 0 })
  }
}
