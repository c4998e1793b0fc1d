/**
 * Measures every figure twice: without the organisation layer and with it. `npm run bench -- stored rooms` measures only
 * those whose names hold these words.
 */
import { readFileSync, statSync } from 'node:fs'
import { buildClient, install, load } from './build.mjs'

const titled = (name, vylo) => (vylo ? `${name}, with the organisation layer` : name)
/**
 * The words are joined into one phrase, which must occur as it stands. Without any, every name is
 * wanted.
 */
const isWanted = (name) => name.includes(process.argv.slice(2).join(' '))

await install()
await buildClient()
// Has to follow buildClient, which sets NODE_ENV back after a build.
process.env.NODE_ENV = 'production'
const { build } = await import('vite')
const { chromium } = await import('playwright')
const browser = await chromium.launch((await load('tools/chromium.ts')).launchOptions)

const results = []
const tell = (name, limit, value) => {
  // The rounded value is what the limit is compared with at the end: 6.004 counts as 6 and passes
  // a limit of 6.
  results.push({ name, limit, value: Number(value.toFixed(2)) })
  console.log(`${value.toFixed(2)} (at most ${limit})  ${name}`)
}

/** How long a user with a stored login waits for the messages of a room on a phone's line, in round trips. */
const measureRoundTrips = async (vylo) => {
  const named = (visit) => titled(`round trips on a phone's line until a room shows, ${visit} visit`, vylo)
  // One wanted name is enough to measure and report both, since a later visit needs a first one
  // before it.
  if (!['first', 'later'].map(named).some(isWanted)) return
  const { url, server, stop } = await (await load('server/server.ts')).startServer({ vylo })
  const { startPhoneLine, roundTrip } = await load('testing/phoneLine.ts')
  const line = await startPhoneLine(url)
  const login = JSON.stringify({ userId: 'id-ann', ...server.credentials.issue('id-ann') })
  const origins = [{ origin: line.url, localStorage: [{ name: 'pn-login', value: login }] }]

  const visit = async (context) => {
    const page = await context.newPage()
    await page.goto(`${line.url}/channel/general`, { waitUntil: 'commit' })
    // The wait ends at the first truthy result, so this is the time in milliseconds from the start
    // of the navigation until a message exists. Divided by a round trip of, say, 100 ms, 850 ms
    // would be 8.5.
    const shown = await page.waitForFunction(() => document.querySelector('.message') && performance.now())
    const time = await shown.jsonValue()
    // The caches are written a second after the last change.
    await page.waitForLoadState('networkidle')
    await page.waitForTimeout(1500)
    await page.close()
    return time / roundTrip
  }

  const [first, later] = [[], []]
  for (let round = 0; round < 5; round++) {
    // A new context has the login but empty caches. The second visit shares the context, and so
    // finds what the first one stored.
    const context = await browser.newContext({ storageState: { cookies: [], origins } })
    first.push(await visit(context))
    later.push(await visit(context))
    await context.close()
  }
  // The middle of five sorted values, so that one slow round doesn't count. The index 2 belongs to
  // the five rounds above and must change with them.
  const median = (values) => values.sort((a, b) => a - b)[2]
  tell(named('first'), 12, median(first))
  tell(named('later'), 6, median(later))
  line.stop()
  await stop()
}

/** Builds the `*.bench.ts(x)` files for production, apart from the client: sharing a file with it would start it. */
const buildFigures = async () => {
  // An entry that exists only in memory: the input "bench" resolves to an id for which load
  // returns the source.
  const entry = {
    name: 'bench',
    resolveId: (id) => (id === 'bench' ? '/bench.js' : undefined),
    load: (id) =>
      id === '/bench.js'
        ? `import.meta.glob(['/**/*.bench.{ts,tsx}', '/../kit/**/*.bench.tsx'], { eager: true })
           export { registerVyloInChat } from '/vylo/inChat.ts'
           export { figures } from '${process.cwd()}/tools/figures.ts'`
        : undefined,
  }
  // Nothing is written to disk. The strict signature keeps the entry's exports, which the page
  // imports by name.
  const { output } = await build({
    logLevel: 'warn',
    plugins: [entry],
    build: {
      write: false,
      rollupOptions: { input: 'bench', preserveEntrySignatures: 'strict' },
    },
  })
  // Scripts have code, other assets a source. The leading slash makes the keys equal to the path
  // names of requests.
  const files = new Map(output.map((file) => [`/${file.fileName}`, file.code ?? file.source]))
  return { files, start: `/${output.find(({ name }) => name === 'bench').fileName}` }
}

/** Runs the figures in a real browser, which is served the client itself as `index.html`. */
const measureRatios = async ({ files, start }, vylo) => {
  const { publicConfig } = await load('server/areas/vylo/platform.ts')
  const config = vylo ? JSON.stringify(publicConfig({ url: 'http://localhost' })) : ''
  // "$&" stands for the matched opening tag, so the configuration lands right behind it. Without
  // the layer the tag stays as it is.
  const client = readFileSync('dist/index.html', 'utf8').replace(/<script id="public-config".*?>/, `$&${config}`)
  const page = await browser.newPage()
  page.on('pageerror', (error) => console.error(error))
  // Answers the page's requests without a server: first the client's page, then files of dist,
  // then the built figures. Any other path gets an empty body.
  await page.route('**/*', (route) => {
    const { pathname } = new URL(route.request().url())
    if (pathname === '/index.html') return route.fulfill({ contentType: 'text/html', body: client })
    const asset = `dist${pathname}`
    if (statSync(asset, { throwIfNoEntry: false })?.isFile()) return route.fulfill({ path: asset })
    const contentType = { js: 'text/javascript', css: 'text/css' }[pathname.split('.').at(-1)] ?? 'text/html'
    route.fulfill({ contentType, body: files.get(pathname) ?? '' })
  })
  // The path "/" is a folder in dist and no built file, so this opens an empty page on the origin
  // from which the figures can be imported.
  await page.goto('http://localhost/')
  const measured = await page.evaluate(
    async ({ start, vylo }) => {
      const { figures, registerVyloInChat } = await import(start)
      if (vylo) registerVyloInChat()
      // Functions can't leave the page. Only names and limits are returned, and the figures stay
      // in a global, where a later call finds them by index.
      globalThis.figures = figures
      return figures.map(({ name, limit }) => ({ name, limit }))
    },
    { start, vylo },
  )
  // The index is that of the whole list, so skipping unwanted figures doesn't shift it. They run
  // one after another and don't compete for the processor.
  for (const [index, figure] of measured.entries()) {
    const name = titled(figure.name, vylo)
    if (isWanted(name)) tell(name, figure.limit, await page.evaluate((index) => figures[index].measure(), index))
  }
  await page.close()
}

try {
  const built = await buildFigures()
  for (const vylo of [false, true]) {
    await measureRoundTrips(vylo)
    await measureRatios(built, vylo)
  }
  // Otherwise a mistyped name would measure nothing and still succeed.
  if (results.length === 0) throw new Error('No figure has such a name')
  console.log(JSON.stringify(results))
  // Written as a negation so that NaN, which compares as false with any limit, fails too.
  if (results.some(({ value, limit }) => !(value <= limit))) process.exitCode = 1
} finally {
  await browser.close()
}
