/*
 * Pins how a raw log line becomes markup, and how queued and live lines merge into one list,
 * without a browser or a server.
 */
import { expect, test } from 'vitest'
import { ansispan } from './ansispan'
import { createLogLines } from './logLines'

const time = '20260102-03:04:05.678'

// Among the cases: text is escaped before styles are added, both spellings of a line break count,
// and only the first time stamp of a line is marked.
test.each([
  ['<b>&lt;', '&lt;b&gt;&amp;lt;'],
  ['a\nb\\nc  d', 'a<br>b<br>c&nbsp;&nbsp;d'],
  ['\x1b[0;32ma\x1b[m\x1b[1mb\x1b[22m', '<span style="color: lime">a</span><strong>b</strong>'],
  [`I${time}(-3) ${time}`, `<span class="terminal-time">I${time}(-3)</span>&nbsp;${time}`],
  [`\x1b[31m${time} a`, `<span style="color: red"><span class="terminal-time">${time}</span>&nbsp;a`],
])('%j is drawn', (line, html) => expect(ansispan(line)).toBe(html))

test('a line that comes both ways shows once, one that was written twice shows twice, all in order', async () => {
  const { lines, addLive, addQueue } = createLogLines()
  const live = (string: string, ts: number) => ({ string, ts: new Date(ts) })
  // The queue's times are JSON text while live ones are dates, so the merge has to compare the
  // moments they stand for.
  const queue = [live('old', 1), live('both', 2), live('late', 4)].map((line) => ({ ...line, ts: line.ts.toJSON() }))
  for (const line of [live('both', 2), live('twice', 3), live('twice', 3)]) addLive(line)
  addQueue(queue)
  // Already held from the queue: its first live count is 1, which doesn't exceed the 1 held, so it
  // is skipped.
  addLive(live('late', 4))
  // Each load of the queue counts from zero, so a repeated one adds nothing.
  addQueue(queue)
  await expect.poll(() => lines().map(({ string }) => string)).toEqual(['old', 'both', 'twice', 'twice', 'late'])
})
