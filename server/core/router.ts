import { Registry } from './registry'

interface Route<T> {
  verb: string
  segments: string[]
  handler: T
}

/** Users type addresses too, such as "/channel/100%". */
export const decodePath = (path: string) => {
  try {
    return decodeURIComponent(path)
  } catch {
    return path
  }
}

const matchSegments = (pattern: string[], path: string[]) => {
  const params: Record<string, string> = {}
  for (const [index, segment] of pattern.entries()) {
    if (index >= path.length) return
    if (segment.startsWith('*')) return { ...params, [segment.slice(1)]: path.slice(index).join('/') }
    if (segment.startsWith(':')) params[segment.slice(1)] = path[index]
    else if (segment !== path[index]) return
  }
  return pattern.length === path.length ? params : undefined
}

/** Sorts fixed segments before ":name", and that before "*name". */
const rank = ({ segments }: Route<unknown>) => segments.map((segment) => ':*'.indexOf(segment[0]) + 1).join('')

/** In a pattern, ":name" matches one segment and "*name" all the rest. The most specific pattern wins. */
export class Router<T> {
  readonly #routes = new Registry<Route<T>>('route')

  add(verb: string, pattern: string, handler: T) {
    const shape = pattern.replace(/\/([:*])\w+/g, '/$1')
    this.#routes.add(`${verb} ${shape}`, { verb, segments: pattern.split('/'), handler })
  }

  /** `path` is still percent-encoded, so that a parameter may contain a slash. */
  match(verb: string, path: string) {
    const segments = path.split('/').map(decodePath)
    const matches = [...this.#routes.values()].flatMap((route) => {
      const params = route.verb === verb && matchSegments(route.segments, segments)
      return params ? [{ rank: rank(route), handler: route.handler, params }] : []
    })
    return matches.sort((a, b) => a.rank.localeCompare(b.rank)).at(0)
  }
}
