/*
 * Holds the build to budgets of size and to rules about what loads when. Some tests open a page in
 * a browser and use measure, which gathers the files fetched, sums their gzipped sizes and looks
 * up the sources they were built from; others read the build's list of sources alone. Both need a
 * finished build, with its output in `dist` and the list in `.build/sources.json`.
 */
import { readFileSync } from 'node:fs'
import { gzipSync } from 'node:zlib'
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { startJourney } from '../testing/journey'

/** Panels, the administration and the kit load when they are opened. */
const loadsLater = /^kit\/|^client\/(admin|customer-service\/console)\/.*\.tsx$|Panel\.tsx$/

const isOfLayer = (source: string) => source.startsWith('client/vylo/')
const sourcesByFile = (): Record<string, string[]> => JSON.parse(readFileSync('.build/sources.json', 'utf8'))

/** What a page fetches of the build until it is quiet: script, style, texts and icons. */
const measure = async (page: Page, isDrawn: () => Promise<void>) => {
  const files = new Set<string>()
  const notes: string[] = []
  // Listens before the reload, so that the first requests count too. A set keeps a file fetched
  // twice from being counted twice, and without its leading slash a path such as /assets/a.js fits
  // both the pattern below and the folder `dist`.
  page.on('request', (request) => files.add(new URL(request.url()).pathname.slice(1)))
  page.on('console', (message) => message.text().startsWith('Loading all texts') && notes.push(message.text()))
  await page.reload()
  await isDrawn()
  await page.waitForLoadState('networkidle')
  const built = [...files].filter((file) => /^(assets\/.*\.(js|css)|languages\/en\.json|icons\.svg)$/.test(file))
  // Sizes are in units of 1000 bytes, not 1024: a file of 12,500 bytes after gzip counts as 12.5
  // KB.
  const sizes = built.map((file) => ({ file, size: gzipSync(readFileSync(`dist/${file}`)).length / 1000 }))
  const sources = sourcesByFile()
  return {
    size: sizes.reduce((sum, { size }) => sum + size, 0),
    report: [...sizes.map(({ file, size }) => `${size.toFixed(1)} KB ${file}`), ...notes].join('\n'),
    sources: built.flatMap((file) => sources[file] ?? []),
    notes,
  }
}

// A room of plain talk: code colours and formulas load with the first message that has them.
test.each([
  ['the sign-in page', 80, undefined, '/', 'input[type=password]'],
  ['a first room', 185, 'ann', '/channel/news', '.message'],
])('%s loads at most %i KB, gzip', async (_, budget, username, path, selector) => {
  const { open } = await startJourney()
  const page = await open(username, path)
  const { size, report, sources, notes } = await measure(page, () => page.locator(selector).first().waitFor())
  console.info(`${size.toFixed(1)} KB in all\n${report}`)
  expect(notes, 'Add the text to an en.json, or name its key in the module that shows it').toEqual([])
  // Shows that sources were found at all; with an empty list the next check would pass without
  // having looked at anything.
  expect(sources).toContain('client/main.ts')
  expect(sources.filter((source) => loadsLater.test(source))).toEqual([])
  expect(size, report).toBeLessThanOrEqual(budget)
})

// Needs no browser: it takes the files that contain either entry module and counts them whole,
// along with whatever else was bundled into them.
test('a first room waits for at most 119.5 KB of scripts', () => {
  const files = Object.entries(sourcesByFile()).filter(([, sources]) =>
    ['client/main.ts', 'client/chat.ts'].some((source) => sources.includes(source)),
  )
  const size = files.reduce((sum, [file]) => sum + gzipSync(readFileSync(`dist/${file}`)).length / 1000, 0)
  expect(size, 'Register in client/afterRoom.ts what can follow behind the room').toBeLessThanOrEqual(119.5)
})

test('the organisation layer adds at most 12 KB to a first room, and nothing where it is off', async () => {
  const firstRoom = async (vylo: boolean) => {
    const page = await (await startJourney({ vylo })).open('ann', '/channel/news')
    return measure(page, () => page.locator('.message').first().waitFor())
  }
  const [plain, layered] = await Promise.all([firstRoom(false), firstRoom(true)])
  console.info(`${plain.size.toFixed(1)} KB without, ${layered.size.toFixed(1)} KB with the layer`)
  expect(plain.sources.filter(isOfLayer)).toEqual([])
  expect(layered.notes).toEqual([])
  // The budget is for the difference: 180 KB without and 191 KB with the layer pass at 11, while
  // 193 KB would fail at 13.
  expect(layered.size - plain.size, layered.report).toBeLessThanOrEqual(12)
})

test("the organisation layer's files hold nothing that other screens would load it for, and need nothing later", () => {
  const sources = sourcesByFile()
  // The file behind the room must not be named in index.html, or the browser could fetch it with
  // the first page.
  const later = Object.keys(sources).find((file) => sources[file].includes('client/afterRoom.ts'))
  expect(readFileSync('dist/index.html', 'utf8'), 'See tools/chunks.ts').not.toContain(later)
  // Takes the files that hold a source of the layer and lists what else from client/ is in them.
  // Sources outside client/ aren't counted as mixed in.
  const mixed = Object.values(sources)
    .filter((sources) => sources.some(isOfLayer))
    .flatMap((sources) => sources.filter((source) => source.startsWith('client/') && !isOfLayer(source)))
  expect(mixed, 'See tools/chunks.ts').toEqual([])
})

test.each([
  ['the page of a reset link', false, '/reset-password/token'],
  ["the organisation layer's sign-in page", true, '/'],
])('%s does without the chat', async (_, vylo, path) => {
  const page = await (await startJourney({ vylo })).open(undefined, path)
  // The primary button marks the page as drawn; measure then waits for the network to be quiet, so
  // a chat module fetched late would be noticed too.
  const { sources } = await measure(page, () => page.locator('.pn-button--primary').first().waitFor())
  expect(sources, 'See tools/chunks.ts').not.toContain('client/chat.ts')
})
