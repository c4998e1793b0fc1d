import { buildClient, buildServer, install } from './build.mjs'

await install()
await buildClient()
await buildServer()
await import('../.build/server/main.js')
