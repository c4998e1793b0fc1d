/*
 * Drives sendChunks against a mocked fetch that answers from a prepared list of statuses, with a
 * fake clock so that its pauses take no real time. The helper records the size and the progress of
 * each request and turns the ending into a string, which the tests compare with the expected
 * chunks and outcomes. A last test checks how byte counts are written out.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { formatBytes } from '../formatBytes'
import { sendChunks } from './sendChunks'

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/** Sends a file to a server that gives these answers first (0 for none), and 204 after them. */
const send = async (size: number, answers: number[]) => {
  // The fake clock has to be in place before sendChunks sets its first pause, or runAllTimersAsync
  // would not reach that pause.
  vi.useFakeTimers()
  const chunks: { size: number; progress: number }[] = []
  vi.spyOn(window, 'fetch').mockImplementation(async (url, request) => {
    const progress = Number(new URL(String(url)).searchParams.get('progress'))
    chunks.push({ size: (request!.body as Blob).size, progress })
    // A 0 in the list survives the ?? and becomes a rejected fetch below; an exhausted list gives
    // 204.
    const status = answers.shift() ?? 204
    if (status === 0) throw new TypeError('Failed to fetch')
    // The body is null because a Response with status 204 may not have one.
    return new Response(null, { status })
  })
  const file = new Blob([new Uint8Array(size)])
  // Both handlers are attached before the timers run, so a failed upload is already handled when
  // it rejects.
  const outcome = sendChunks(file, '/ufs?token=t', () => {}, new AbortController().signal).then(
    () => 'sent',
    (error: Error) => error.message,
  )
  await vi.runAllTimersAsync()
  return { outcome: await outcome, chunks }
}

// The chunk size may grow eightfold per step: 16,384, then 131,072, then 1,048,576, then the cap
// of 4,096,000. The last chunk is whatever remains.
test('chunks start small, grow on a quick connection up to a limit, and add up to the file', async () => {
  const { chunks } = await send(12_000_000, [])
  const sizes = chunks.map(({ size }) => size)
  expect(chunks[0]).toEqual({ size: 16_384, progress: 16_384 / 12_000_000 })
  expect(Math.max(...sizes)).toBe(4_096_000)
  expect(sizes.reduce((sum, size) => sum + size)).toBe(12_000_000)
  expect(chunks.at(-1)!.progress).toBe(1)
})

// 20,000 bytes make chunks of 16,384 and 3,616. Retries are counted over the whole file: in the
// first row two failures before the 201 and four after it use up all six, and the eighth request
// succeeds. One more 503 in the second row ends the upload.
test.each([
  { answers: [503, 429, 201, 503, 503, 503, 503], outcome: 'sent', requests: 8 },
  { answers: [503, 429, 201, 503, 503, 503, 503, 503], outcome: 'Upload_interrupted', requests: 8 },
  { answers: [403], outcome: 'Upload_interrupted', requests: 1 },
  // The server may have such a chunk, and would store it twice.
  { answers: [200, 0], outcome: '[connection-lost]', requests: 2 },
  { answers: [502], outcome: '[connection-lost]', requests: 1 },
])('two chunks answered with $answers: $outcome', async ({ answers, outcome, requests }) => {
  // send shifts answers off its array, so it gets a copy and the table row stays whole.
  const result = await send(20_000, [...answers])
  expect([result.outcome, result.chunks.length]).toEqual([outcome, requests])
})

test('sizes read in powers of 1000', () => {
  expect([0, 999, 1536, 2_000_000, 1_234_567].map((size) => formatBytes(size))).toEqual([
    '0 Bytes',
    '999 Bytes',
    '1.536 KB',
    '2 MB',
    '1.235 MB',
  ])
})
