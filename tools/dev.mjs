import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { createServer as createHttpServer } from 'node:http'
import { posix } from 'node:path'
import { parseArgs } from 'node:util'
import { buildWidget, install, load } from './build.mjs'

await install()
const { createServer } = await import('vite')
const { prefix } = parseArgs({ options: { prefix: { type: 'string', default: '' } }, strict: false }).values

// Hot reload has a free port of its own, so that the stand-in's faults don't cut it.
const reloads = createHttpServer()
await new Promise((resolve) => reloads.listen(0, '127.0.0.1', resolve).unref())
const vite = await createServer({
  appType: 'custom',
  base: posix.join('/', prefix, '/'),
  server: { middlewareMode: true, hmr: { server: reloads, clientPort: reloads.address().port } },
})

// Vite serves the sources, and the stand-in all the rest, this page included.
const dist = '.build/dev'
mkdirSync(dist, { recursive: true })
const page = await vite.transformIndexHtml('/index.html', readFileSync('client/index.html', 'utf8'))
writeFileSync(`${dist}/index.html`, page)

const middleware = (request, response, next) => {
  const { url } = request
  vite.middlewares(request, response, () => {
    // Vite has cut off the prefix.
    request.url = url
    next()
  })
}

await (await load('server/main.ts')).main({ dist, middleware })
if (process.exitCode) await vite.close()
// The widget has no hot reload: it is built again after every change, and shows that once its page is reloaded.
else await buildWidget(dist, { watch: {} })
