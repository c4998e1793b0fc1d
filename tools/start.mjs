/*
 * Installs, builds the client, and only then starts the server.
 */
import { buildClient, install, load } from './build.mjs'

await install()
await buildClient()
await (await load('server/main.ts')).main()
