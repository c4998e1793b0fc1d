import { getOwner, onCleanup } from 'solid-js'
import { accounts } from './accounts'
import { autorun, nonreactive, ReactiveVar } from './reactivity'
import { realtime } from './realtime'
import { Collection } from './store/collection'

/**
 * Wraps a request so that only the newest call settles, and only while its screen and its login last. Code after the
 * `await` of a stale call never runs. With a `pause`, calls are also debounced, as for search while typing.
 */
export const latest = <A extends unknown[], R>(request: (...args: A) => Promise<R>, pause = 0) => {
  const running = new ReactiveVar(false)
  let newest = 0

  const run = (...args: A): Promise<R> =>
    accounts.duringLogin(async (ended) => {
      const turn = ++newest
      const wanted = () => turn === newest && !ended.aborted
      running.set(true)
      try {
        if (pause > 0) await new Promise((resolve) => setTimeout(resolve, pause))
        if (wanted()) {
          const answer = await request(...args)
          if (wanted()) return answer
        }
      } catch (error) {
        if (wanted()) throw error
      } finally {
        if (turn === newest) running.set(false)
      }
      return new Promise<never>(() => {})
    })

  /** Cancels the last request, for example when the search field is cleared. */
  const drop = () => {
    newest++
    running.set(false)
  }
  if (getOwner()) onCleanup(drop)

  return { run, drop, running: () => running.get() }
}

/** Wraps an action so that calls are ignored while it is running, such as a second click. */
export const oneAtATime = <A extends unknown[], R>(action: (...args: A) => Promise<R>) => {
  const running = new ReactiveVar(false)

  const run = async (...args: A): Promise<R | undefined> => {
    if (nonreactive(() => running.get())) return undefined
    running.set(true)
    try {
      return await action(...args)
    } finally {
      running.set(false)
    }
  }

  return { run, running: () => running.get() }
}

/**
 * A list that is loaded page by page: the first one now, and anew whenever what `query` reads has changed, or the answer
 * to some call was lost. The old rows stay until the new ones are there. A screen may change `rows` itself, to follow the
 * server's events.
 */
export const pager = <Row extends { _id: string }, Query = undefined>(
  load: (offset: number, query: Query) => Promise<{ rows: Row[]; total?: number }>,
  query: () => Query = () => undefined as Query,
) => {
  const rows = new Collection<Row>()
  const total = new ReactiveVar<number | undefined>(undefined)
  const ended = new ReactiveVar(false)
  const error = new ReactiveVar<unknown>(undefined)
  const request = latest(load)
  /** Which rows came in pages: those that the screen has added don't count for the next offset. */
  const paged = new Set<string>()
  let first = true

  const held = (selector = {}) => rows.find(selector, { reactive: false })
  const offset = () => held({ _id: { $in: [...paged] } }).count()

  const next = async () => {
    error.set(undefined)
    try {
      const page = await request.run(first ? 0 : offset(), nonreactive(query))
      // One bad record must not cost the whole list.
      const received = page.rows.filter(Boolean)
      const kept = held(first ? { _id: { $nin: [...paged] } } : {}).fetch()
      if (first) {
        paged.clear()
        // A row that stayed in the collection would keep its place in the old order.
        rows.replaceAll(kept)
      }
      first = false
      const before = paged.size
      for (const row of received) paged.add(row._id)
      rows.replaceAll([...new Map([...kept, ...received].map((row) => [row._id, row])).values()])
      total.set(page.total)
      ended.set(paged.size === before || offset() === page.total)
    } catch (reason) {
      error.set(reason)
    }
  }

  const reload = () => {
    first = true
    return next()
  }

  autorun(() => {
    query()
    realtime.unseenChanges.depend()
    nonreactive(reload)
  })

  return {
    rows,
    /** Loads the next page, unless one is loading or there is none; after an error, tries again. */
    more: () =>
      nonreactive(async () => {
        if (!request.running() && (first || !ended.get())) await next()
      }),
    reload,
    query,
    loading: request.running,
    error: () => error.get(),
    ended: () => ended.get(),
    /** The total number of rows, if the server reports it. */
    total: () => total.get(),
  }
}

export type Pager<Row extends { _id: string }> = ReturnType<typeof pager<Row, unknown>>
