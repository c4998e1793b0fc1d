import { statSync } from 'node:fs'
import { install } from './build.mjs'

// Runs every `client/**/*.bench.ts(x)` as the page would run it: built for production, in a real browser. The client
// itself stands there as `index.html`.
await install()
process.env.NODE_ENV = 'production'
const { build, runnerImport } = await import('vite')
const { chromium } = await import('playwright')
const { chromium: findBrowser } = (await runnerImport('./tools/chromium.ts')).module

const entry = {
  name: 'bench',
  resolveId: (id) => (id === 'bench' ? '/bench.js' : undefined),
  load: (id) =>
    id === '/bench.js'
      ? `import.meta.glob('/**/*.bench.{ts,tsx}', { eager: true })
         export { figures } from '${process.cwd()}/tools/figures.ts'`
      : undefined,
}
const { output } = await build({
  logLevel: 'warn',
  plugins: [entry],
  build: { write: false, rollupOptions: { input: ['bench', 'client/index.html'], preserveEntrySignatures: 'strict' } },
})
const files = new Map(output.map((file) => [`/${file.fileName}`, file.code ?? file.source]))
const start = output.find(({ name }) => name === 'bench').fileName

const browser = await chromium.launch({ executablePath: findBrowser() })
try {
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
  const results = []
  for (const [index, { name, limit }] of measured.entries()) {
    const ratio = await page.evaluate((index) => figures[index].measure(), index)
    results.push({ name, limit, ratio: Number(ratio.toFixed(2)) })
    console.log(`${ratio.toFixed(2)} (at most ${limit})  ${name}`)
  }
  console.log(JSON.stringify(results))
  if (results.some(({ ratio, limit }) => !(ratio <= limit))) process.exitCode = 1
} finally {
  await browser.close()
}
