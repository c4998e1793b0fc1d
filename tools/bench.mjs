import { statSync } from 'node:fs'
import { gzipSync } from 'node:zlib'
import { buildClient, install, load } from './build.mjs'

await install()
await buildClient()
process.env.NODE_ENV = 'production'
const { build } = await import('vite')
const { chromium } = await import('playwright')
const browser = await chromium.launch((await load('tools/chromium.ts')).launchOptions)

const results = []
const tell = (name, limit, value) => {
  results.push({ name, limit, value: Number(value.toFixed(2)) })
  console.log(`${value.toFixed(2)} (at most ${limit})  ${name}`)
}

/** How many KB of script, gzip, somebody's browser fetches for a page until it is quiet. */
const scriptSize = async ({ url, server }, path, userId) => {
  const page = await browser.newPage()
  const login = userId && JSON.stringify({ userId, ...server.credentials.issue(userId) })
  if (login) await page.addInitScript((login) => localStorage.setItem('pn-login', login), login)
  const sizes = []
  page.on('response', (response) => {
    const isScript = response.request().resourceType() === 'script'
    if (isScript) sizes.push(response.body().then((script) => gzipSync(script).length / 1000))
  })
  await page.goto(url + path, { waitUntil: 'networkidle' })
  return (await Promise.all(sizes)).reduce((sum, size) => sum + size)
}

const measureScripts = async () => {
  const stand = await (await load('server/server.ts')).startServer()
  tell('KB of script, gzip, that the sign-in page loads', 60, await scriptSize(stand, '/'))
  tell('KB of script, gzip, that a first room loads', 130, await scriptSize(stand, '/channel/news', 'id-ann'))
  await stand.stop()
}

/**
 * Runs every figure of the `*.bench.ts(x)` files as the page would run it: built for production, in a real browser. The
 * client itself stands there as `index.html`.
 */
const measureRatios = async () => {
  const entry = {
    name: 'bench',
    resolveId: (id) => (id === 'bench' ? '/bench.js' : undefined),
    load: (id) =>
      id === '/bench.js'
        ? `import.meta.glob(['/**/*.bench.{ts,tsx}', '/../kit/**/*.bench.tsx'], { eager: true })
           export { figures } from '${process.cwd()}/tools/figures.ts'`
        : undefined,
  }
  const { output } = await build({
    logLevel: 'warn',
    plugins: [entry],
    build: {
      write: false,
      rollupOptions: { input: ['bench', 'client/index.html'], preserveEntrySignatures: 'strict' },
    },
  })
  const files = new Map(output.map((file) => [`/${file.fileName}`, file.code ?? file.source]))
  const start = output.find(({ name }) => name === 'bench').fileName

  const page = await browser.newPage()
  page.on('pageerror', (error) => console.error(error))
  await page.route('**/*', (route) => {
    const { pathname } = new URL(route.request().url())
    const asset = `client/public${pathname}`
    if (statSync(asset, { throwIfNoEntry: false })?.isFile()) return route.fulfill({ path: asset })
    const contentType = { js: 'text/javascript', css: 'text/css' }[pathname.split('.').at(-1)] ?? 'text/html'
    route.fulfill({ contentType, body: files.get(pathname) ?? '' })
  })
  await page.goto('http://localhost/')
  const measured = await page.evaluate(async (path) => {
    globalThis.figures = (await import(path)).figures
    return figures.map(({ name, limit }) => ({ name, limit }))
  }, `/${start}`)
  for (const [index, { name, limit }] of measured.entries()) {
    tell(name, limit, await page.evaluate((index) => figures[index].measure(), index))
  }
}

try {
  await measureScripts()
  await measureRatios()
  console.log(JSON.stringify(results))
  if (results.some(({ value, limit }) => !(value <= limit))) process.exitCode = 1
} finally {
  await browser.close()
}
