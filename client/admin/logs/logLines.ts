import { ReactiveVar } from '../../platform/reactivity'
import { throttle } from '../../platform/timing'

/** Its time is a date on the stream, and a text in the queue. */
export interface LogRecord {
  string: string
  ts: Date | string
}

type Counts = Map<string, number>

/** The server's queue and its live lines as one list in the order of time, which grows in batches. */
export const createLogLines = () => {
  const lines: { string: string; time: number }[] = []
  const shown = new ReactiveVar([...lines])
  const held: Counts = new Map()
  const live: Counts = new Map()
  const show = throttle(() => shown.set([...lines.sort((a, b) => a.time - b.time)]), 50)

  /** A line that comes both ways is one line. One that comes twice the same way was written twice. */
  const add = (records: LogRecord[], seen: Counts) => {
    const before = lines.length
    for (const { string, ts } of records) {
      const time = new Date(ts).getTime()
      const key = `${time} ${string}`
      const count = (seen.get(key) ?? 0) + 1
      seen.set(key, count)
      if (count <= (held.get(key) ?? 0)) continue
      held.set(key, count)
      lines.push({ string, time })
    }
    if (lines.length > before) show()
  }

  return {
    lines: () => shown.get(),
    addLive: (record: LogRecord) => add([record], live),
    addQueue: (queue: LogRecord[]) => add(queue, new Map()),
  }
}
