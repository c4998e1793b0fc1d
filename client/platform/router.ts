import { createRoot, runWithOwner } from 'solid-js'
import { Emitter } from './emitter'
import { absoluteURL, baseURI } from './host'
import { ReactiveDict } from './reactivity'
import { retry } from './retry'

/** The names of pages. Each folder adds its own. */
// biome-ignore lint/suspicious/noEmptyInterface: features extend it
export interface Routes {}

export type RouteName = keyof Routes
export type Path = `/${string}`

type Texts = Record<string, string>
/** Values for a URL. Missing ones are left out. */
type Values = Record<string, string | number | boolean | null | undefined>

type Param<Name extends string> = Name extends `${infer Optional}?`
  ? { [key in Optional]?: string }
  : { [key in Name]: string }
/** The parameters of a pattern: "/channel/:name/:tab?" has a `name` and an optional `tab`. */
export type Params<Pattern extends string> = string extends Pattern
  ? Texts
  : Pattern extends `${string}:${infer Name}/${infer Rest}`
    ? Param<Name> & Params<`/${Rest}`>
    : Pattern extends `${string}:${infer Name}`
      ? Param<Name>
      : unknown

interface Visit {
  /** Name and pattern of the route; an unknown path has none. */
  readonly name: RouteName | undefined
  readonly pattern: string | undefined
  /** As in the URL, prefix included. */
  readonly path: string
  readonly params: Texts
  readonly query: Texts
}

type Hook = (visit: Visit) => void

interface Hooks {
  enter?: Hook
  exit?: Hook
}

interface Named {
  name?: RouteName
  /** Serves a path only where no other route fits, whichever was registered first. */
  fallback?: boolean
}

interface Page<P> {
  /** Loads what the page needs. The action waits for it, and is skipped if the user has navigated away by then. */
  load?: () => Promise<unknown>
  /**
   * Shows the page; runs again when only the query has changed, or when the same link is clicked. What it starts ends
   * when it runs again or the user leaves.
   */
  action?: (params: P, query: Texts) => void
}

interface Route extends Page<Texts>, Named {
  pattern?: string
  hooks: Hooks[]
}

interface Current extends Visit {
  readonly route: Route
}

const split = (path: string) => path.split('/').filter(Boolean)

const nameOf = (part: string) => /^:(\w+)/.exec(part)?.[1]

const decode = (text: string) => {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** Matches segment by segment. An optional segment counts as present if the rest then matches, else as missing. */
const match = ([part, ...parts]: string[], pieces: string[]): Texts | undefined => {
  if (part === undefined) return pieces.length === 0 ? {} : undefined
  const [piece, ...rest] = pieces
  const name = nameOf(part)
  if (!name) return part === piece ? match(parts, rest) : undefined
  const found = piece === undefined ? undefined : match(parts, rest)
  if (found) return { [name]: decode(piece!), ...found }
  return part.endsWith('?') ? match(parts, pieces) : undefined
}

const fill = (pattern: string, params: Values) =>
  split(pattern)
    .map((part) => {
      const name = nameOf(part)
      return name ? encodeURIComponent(String(params[name] ?? '').toWellFormed()) : part
    })
    .filter(Boolean)
    .join('/')

/** The path under which the page is served, without the slash at its end. */
const prefix = new URL('.', baseURI).pathname.slice(0, -1)
const inside = (path: string) => path === prefix || path.startsWith(`${prefix}/`)

/** The parts of a page's path, however many slashes stand between them. A path outside the client has none. */
export const partsOf = (path: string) => (inside(path) ? split(path.slice(prefix.length)) : undefined)

/** The present page's address within the server. */
export const here = () => (location.pathname + location.search) as Path

class Router {
  readonly #routes: Route[] = []
  readonly #hooks: Hooks[] = []
  readonly #events = new Emitter()
  #unknown: Route = { hooks: [] }
  #kept: Values = {}
  /** One reactive entry per value: parameters under ":name", query values under "?name". */
  readonly #facts = new ReactiveDict<Record<string, string>>()
  #visit: Current | undefined
  #address = ''
  #turn = 0
  #arriving = false
  #endAction = () => {}

  /** Of several routes that fit a path, the first one registered serves it. */
  route<const P extends string>(pattern: P, options: Page<Params<P>> & Hooks & Named) {
    this.#routes.push({ ...(options as Page<Texts> & Named), pattern, hooks: [options] })
  }

  /** Routes that share a path prefix and hooks. */
  group(group: Hooks & { prefix: string }): Pick<Router, 'route'> {
    return {
      route: (pattern, options) => {
        this.route(group.prefix + pattern, options as Page<Texts>)
        this.#routes.at(-1)!.hooks.unshift(group)
      },
    }
  }

  /** Serves every path that no route fits. */
  notFound(page: Page<unknown>) {
    this.#unknown = { ...page, hooks: [] }
  }

  /** A hook that redirects cancels the rest of the navigation. */
  onEnter(enter: Hook) {
    this.#hooks.push({ enter })
  }

  /** Calls `listener` when the browser's Back or Forward has changed the address, before the page follows. */
  onBackOrForward(listener: () => void) {
    return this.#events.on('history', listener)
  }

  /** Calls `listener` whenever the user goes somewhere, with a promise that the page's code is there. */
  onArrival(listener: (ready: Promise<unknown>) => void) {
    return this.#events.on('arrival', listener)
  }

  name() {
    return this.#facts.get('name') as RouteName | undefined
  }

  pattern() {
    return this.#facts.get('pattern')
  }

  param(name: string) {
    return this.#facts.get(`:${name}`)
  }

  params(): Texts {
    this.#facts.get('path')
    return this.#visit?.params ?? {}
  }

  query(name: string) {
    return this.#facts.get(`?${name}`)
  }

  queryParams(): Texts {
    this.#facts.get('search')
    return this.#visit?.query ?? {}
  }

  /** Whether there is a page of that name: some come with features that may be left out. */
  has(name: RouteName) {
    return this.#routes.some((route) => route.name === name)
  }

  /** Returns a page's path for links, from a route name or from a path with or without the prefix. */
  path(nameOrPath: RouteName | Path, params: Values = {}, query: Values = {}) {
    const pattern = this.#routes.find(({ name }) => name === nameOrPath)?.pattern
    const url = new URL(`http://site/${pattern === undefined ? nameOrPath : fill(pattern, params)}`)
    for (const [name, value] of Object.entries(query)) {
      if (value === undefined || value === null) url.searchParams.delete(name)
      else url.searchParams.set(name, String(value))
    }
    // Two slashes at the start would name another site.
    const path = url.pathname.replace(/^\/+/, '/')
    return ((inside(path) ? path : prefix + path) + url.search + url.hash) as Path
  }

  /** The full URL of a page, to be shared with others. */
  url(nameOrPath: RouteName | Path, params?: Values, query?: Values) {
    return absoluteURL(`.${this.path(nameOrPath, params, query).slice(prefix.length)}`)
  }

  /** Keeps values in the query wherever the user goes. */
  keepInQuery(values: Values) {
    this.#kept = values
  }

  go(nameOrPath: RouteName | Path, params?: Values, query?: Values, { replace = false } = {}) {
    const address = this.path(nameOrPath, params, { ...query, ...this.#kept })
    // A page that only redirects must not stay in the history.
    if (replace || this.#arriving || address === here()) history.replaceState(null, '', address)
    else history.pushState(null, '', address)
    if (location.pathname !== this.#visit?.path) scrollTo(0, 0)
    this.#follow()
  }

  /** Goes where a link leads. How the client is framed is for the address of a new window to say, not for a link in it. */
  follow(path: Path, query: Values = {}) {
    this.go(path, {}, { ...query, layout: this.queryParams().layout })
  }

  /** Changes the given values of the query, and keeps the page and all others. */
  setQuery(changes: Values, options?: { replace?: boolean }) {
    this.go(here(), {}, changes, options)
  }

  /** Returns a test whether the user is still on the page that is shown now. Only then may a late answer lead away. */
  stays() {
    const { pathname } = location
    return () => location.pathname === pathname
  }

  /** Runs the action of the current page once more. */
  repeat() {
    this.#follow()
  }

  /** Shows the page for the current URL, and handles links and history navigation from now on. */
  start() {
    addEventListener('popstate', () => {
      if (here() === this.#address) return
      this.#events.emit('history')
      this.#follow()
    })
    addEventListener('click', (event) => this.#click(event))
    this.#follow()
  }

  #find(path: string): [Route, Texts] {
    const pieces = partsOf(path)
    const routes = this.#routes.toSorted((a, b) => Number(a.fallback ?? false) - Number(b.fallback ?? false))
    for (const route of pieces ? routes : []) {
      const params = match(split(route.pattern!), pieces!)
      if (params) return [route, params]
    }
    return [this.#unknown, {}]
  }

  #follow() {
    const turn = ++this.#turn
    /** Whether a hook or the user has navigated elsewhere meanwhile. */
    const passed = () => turn !== this.#turn
    const [route, params] = this.#find(location.pathname)
    const { name, pattern } = route
    const query = Object.fromEntries(new URLSearchParams(location.search))
    const visit = { route, name, pattern, path: location.pathname, params, query }
    // A route that has been registered since may now serve the same path.
    const arrived = visit.path !== this.#visit?.path || route !== this.#visit.route
    const act = () =>
      createRoot((end) => {
        this.#endAction = end
        route.action?.(params, query)
      })
    this.#address = here()
    this.#arrive(() => {
      if (arrived) this.#runHooks('exit', passed)
      if (passed()) return
      this.#show(visit)
      if (arrived) this.#runHooks('enter', passed)
      if (passed()) return
      const loading = route.load && retry(route.load, () => !passed())
      this.#events.emit('arrival', Promise.resolve(loading))
      if (loading) loading.then(() => passed() || this.#arrive(act))
      else act()
    })
  }

  /** Detached from the calling computation, which must neither track the page's reads nor own what it starts. */
  #arrive(work: () => void) {
    this.#arriving = true
    try {
      runWithOwner(null, work)
    } finally {
      this.#arriving = false
    }
  }

  #runHooks(moment: keyof Hooks, passed: () => boolean) {
    const visit = this.#visit
    if (!visit) return
    for (const hooks of [...this.#hooks, ...visit.route.hooks]) {
      if (passed()) return
      try {
        hooks[moment]?.(visit)
      } catch (error) {
        // One failing hook must not block navigation.
        reportError(error)
      }
    }
  }

  #show(visit: Current) {
    this.#endAction()
    this.#visit = visit
    const { name, pattern, path } = visit
    const facts: Record<string, string | undefined> = { name, pattern, path, search: location.search }
    for (const key in visit.params) facts[`:${key}`] = visit.params[key]
    for (const key in visit.query) facts[`?${key}`] = visit.query[key]
    for (const key of new Set([...this.#facts.keys(), ...Object.keys(facts)])) this.#facts.set(key, facts[key])
  }

  #click(event: MouseEvent) {
    const link = event.target instanceof Element && event.target.closest('a')
    const special = event.button !== 0 || event.ctrlKey || event.metaKey || event.shiftKey || event.altKey
    if (!link || special || event.defaultPrevented || link.hasAttribute('download')) return
    if ((link.target && link.target !== '_self') || link.origin !== location.origin) return
    const place = /^#(.*)/.exec(link.getAttribute('href') ?? '')?.[1]
    if (place !== undefined) {
      // Because of the <base> element, the browser would go to the start page.
      event.preventDefault()
      document.getElementById(decode(place))?.scrollIntoView()
    } else if (this.#find(link.pathname)[0] !== this.#unknown) {
      // Paths without a route are left to the server, which may serve a file or a page of its own.
      event.preventDefault()
      this.follow((link.pathname + link.search + link.hash) as Path)
    }
  }
}

export const router = new Router()
