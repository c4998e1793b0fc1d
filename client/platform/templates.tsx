import {
  type Context,
  children,
  createContext,
  createRenderEffect,
  createRoot,
  getOwner,
  mergeProps,
  onCleanup,
  Show,
  useContext,
} from 'solid-js'
import type { JSX } from 'solid-js/jsx-runtime'
import { DelegatedEvents, render } from 'solid-js/web'
import { afterFlush, contained, Dependency } from './reactivity'
import { retry } from './retry'
import { traced, traceHook, traceMembers } from './templateLog'

// Every event is native: a handler that stops a delegated event would stop it too late.
DelegatedEvents.clear()

/**
 * Screens and widgets that others include by name, replace or extend. `setup` holds state, values and handlers,
 * `view` the markup.
 */

// biome-ignore-start lint/suspicious/noExplicitAny: data and members are typed where a template is written
type Data = any
type Members = Record<string, any>
// biome-ignore-end lint/suspicious/noExplicitAny: end of the untyped registry

export interface Instance {
  readonly name: string
  /** Reads are reactive: new data reaches the drawn template without building it anew. */
  readonly data: Data
  readonly members: Members
  /** The template around this one; `parent.parent` and so on reach further out. */
  readonly parent: Instance | undefined
  /** Its first element, once drawn. */
  readonly element: HTMLElement | undefined
}

/**
 * The templates that are included, opened or extended by name. Each is declared beside its definition, as
 * `burger: typeof Burger`, or as a `Slot` by the folder that includes it for a higher one to fill.
 */
// biome-ignore lint/suspicious/noEmptyInterface: features extend it
export interface Templates {}

export type TemplateName = keyof Templates

export interface Template<D, M = object, N = string> {
  (data: D): JSX.Element
  /** For options that take a name, where the template itself can be imported. */
  readonly templateName: TemplateName
  /** Never set: they carry the types of the name and of what `setup` returns. */
  readonly registeredAs?: N
  readonly members?: M
}

export type Slot<D = object> = Template<D>

type DataOf<N extends TemplateName> = Parameters<Templates[N]>[0]
type MembersOf<N extends TemplateName> = NonNullable<Templates[N]['members']>

/** The data argument for a name. The data of a name that is chosen at run time can't be checked. */
export type DataFor<N extends TemplateName> = TemplateName extends N
  ? [data?: object]
  : object extends DataOf<N>
    ? [data?: DataOf<N>]
    : [data: DataOf<N>]

/** What another feature may add to a template or put in place of its parts. */
interface Extension<D = Data, M = Members, Replaced = Members, Added = Members> {
  /** Returns replacements for members that the template has. */
  members?: (members: M, data: D, instance: Instance) => Replaced & Record<Exclude<keyof Replaced, keyof M>, never>
  /** Returns new members, for the replaced view. */
  addedMembers?: (members: M, data: D, instance: Instance) => Added
  view?: (members: M & NoInfer<Added>, data: D) => JSX.Element
  created?: (instance: Instance) => void
  drawn?: (instance: Instance) => void
  removed?: (instance: Instance) => void
}

interface Entry {
  setup?: (data: Data, instance: Instance) => Members
  view: (members: Data, data: Data) => JSX.Element
}

const registry = new Map<string, Entry>()
const allExtensions = new Map<string, Extension[]>()
const registrations = new Dependency()
const Enclosing = createContext<Instance>()
const owners = new WeakMap<Node, Instance>()

const entryOf = (name: string | undefined) => {
  registrations.depend()
  return registry.get(name ?? '')
}

interface Definition<D, M> {
  setup?: (data: D, instance: Instance) => M
  view: (members: M, data: D) => JSX.Element
}

/** Registers a template and returns it as a component whose properties are its data. */
export const template = <N extends string, D extends object, M extends object>(
  name: N,
  definition: Definition<D, M>,
): Template<D, M, N> => {
  // Hot reload runs a module again.
  if (registry.has(name) && import.meta.env.MODE !== 'development') {
    throw new Error(`The template "${name}" is registered twice: use extend() to replace it`)
  }
  registry.set(name, definition)
  registrations.changed()
  return Object.assign((data: D) => draw(name, data), { templateName: name as TemplateName })
}

/** Registers the template for a `Slot`, by which its data and its members are typed. */
export const fillSlot: <N extends TemplateName, M extends MembersOf<N>>(
  name: N,
  definition: Definition<DataOf<N>, M>,
) => void = template

/** Adds to a template, or replaces parts of it, wherever it is drawn from now on. It need not have loaded yet. */
export const extend = <N extends TemplateName, Replaced extends Partial<MembersOf<N>>, Added extends object>(
  name: N,
  extension: Extension<DataOf<N>, MembersOf<N>, Replaced, Added>,
) => {
  allExtensions.set(name, [...(allExtensions.get(name) ?? []), extension as Extension])
}

/** Modules that are still to be fetched, by the names of the templates that they bring. */
const modules = new Map<string, () => Promise<unknown>>()

const fetching = new Set<string>()

/** Fetches a module when one of its templates is first drawn, or now if one is being waited for. */
export const templatesFrom = (load: () => Promise<unknown>, names: TemplateName[]) => {
  for (const name of names) modules.set(name, load)
  registrations.changed()
}

const fetchModule = (name = '') => {
  registrations.depend()
  const load = modules.get(name)
  if (load && !fetching.has(name)) {
    fetching.add(name)
    retry(load, () => !registry.has(name))
  }
  return load !== undefined
}

export const isTemplateLoaded = (name: TemplateName | undefined) => entryOf(name) !== undefined

export const hasTemplate = (name: TemplateName | undefined) => isTemplateLoaded(name) || modules.has(name ?? '')

interface Included<N = TemplateName> {
  name: N | undefined
  data?: object
  otherwise?: JSX.Element
}

type DataProperty<N extends TemplateName> = [] extends DataFor<N> ? { data?: DataFor<N>[0] } : { data: DataFor<N>[0] }

/** Whether a property is a static value rather than a reactive getter. */
const isFixed = (props: Included, key: keyof Included) => !Object.getOwnPropertyDescriptor(props, key)?.get

/** Draws whatever stands under a name; an unknown name draws `otherwise`, or nothing. */
export const Include = <N extends TemplateName>(props: Omit<Included<N>, 'data'> & DataProperty<NoInfer<N>>) =>
  include(props as Included)

const include = (props: Included) => {
  // In a long list, tracking static data would cost more than the rows.
  const data = isFixed(props, 'data') ? (props.data ?? {}) : mergeProps(() => props.data)
  if (isFixed(props, 'name') && registry.has(props.name!)) return draw(props.name!, data)
  return (
    <Show when={entryOf(props.name) && props.name} keyed fallback={fetchModule(props.name) || props.otherwise}>
      {(name) => draw(name, data)}
    </Show>
  )
}

const draw = (name: string, data: Data): JSX.Element => {
  let remove!: () => void
  const drawn = createRoot((dispose) => {
    remove = dispose
    return build(name, data)
  })
  onCleanup(remove)
  return drawn
}

/**
 * Does what a provider component does for all that the current component draws from now on, without its three
 * computations. Another Solid may keep contexts elsewhere, so package.json stays at 1.9.
 */
export const provide = <T,>(context: Context<T>, value: NoInfer<T>) => {
  const owner = getOwner()!
  owner.context = { ...owner.context, [context.id]: value }
}

const build = (name: string, data: Data): JSX.Element => {
  const entry = registry.get(name)!
  const extensions = allExtensions.get(name) ?? []
  const instance = {
    name,
    data,
    parent: useContext(Enclosing),
    members: {} as Members,
    element: undefined as HTMLElement | undefined,
  }
  provide(Enclosing, instance)

  instance.members = entry.setup?.(data, instance) ?? {}
  for (const { members, addedMembers } of extensions) {
    const own = instance.members
    instance.members = { ...own, ...members?.(own, data, instance), ...addedMembers?.(own, data, instance) }
  }
  if (traced) instance.members = traceMembers(instance)
  if (traced || extensions.length > 0) {
    const run = (hook: 'created' | 'drawn' | 'removed') => {
      if (traced) traceHook(instance, hook)
      for (const extension of extensions) extension[hook]?.(instance)
    }
    run('created')
    whenDrawn(() => run('drawn'))
    onCleanup(() => run('removed'))
  }
  const view = extensions.findLast((extension) => extension.view)?.view ?? entry.view
  return claim(view(instance.members, data), instance)
}

/** Records which template instance owns these elements, including those added later. */
const claim = (drawn: JSX.Element, instance: Instance & { element: HTMLElement | undefined }) => {
  const own = (nodes: unknown[]) => {
    for (const node of nodes) {
      // Elements drawn by an included template already have their owner.
      if (node instanceof Node && !owners.has(node)) owners.set(node, instance)
    }
    instance.element = nodes.find((node) => node instanceof HTMLElement)
  }
  if (drawn instanceof Node) {
    own([drawn])
    return drawn
  }
  const resolved = children(() => drawn)
  createRenderEffect(() => own(resolved.toArray()))
  return resolved as unknown as JSX.Element
}

/** The template that drew an element, or the one around it: from a clicked row to its data. */
export const instanceOf = (element: Node | null | undefined): Instance | undefined => {
  for (let node = element; node; node = node.parentNode) {
    const instance = owners.get(node)
    if (instance) return instance
  }
  return undefined
}

/** Runs `task` once the current screen is in the DOM, unless it has been removed by then. */
export const whenDrawn = (task: () => void) => {
  let gone = false
  onCleanup(() => {
    gone = true
  })
  afterFlush(() => {
    if (!gone) task()
  })
}

/** Draws into an element of the page; returns a function that removes the drawing. */
export const drawIn = (place: Element, view: () => JSX.Element) => render(() => contained(view), place)

/** Draws a template by hand at the end of `parent`; returns a function that removes it. */
export const drawAtEnd = <N extends TemplateName>(name: N, data?: DataFor<N>[0], parent: Element = document.body) => {
  const place = document.createElement('div')
  place.style.display = 'contents'
  parent.append(place)
  const dispose = drawIn(place, () => include({ name, data }))
  return () => {
    dispose()
    place.remove()
  }
}

/** Handles events on whatever stands inside an element and matches `selector`. */
export const within =
  <E extends Event>(selector: string, handler: (event: E, element: HTMLElement) => void) =>
  (event: E & { currentTarget: Element }) => {
    const element = event.target instanceof Element ? event.target.closest<HTMLElement>(selector) : null
    if (element && event.currentTarget.contains(element)) handler(event, element)
  }
