import { execFileSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

process.chdir(join(import.meta.dirname, '..'))

const files = (path) =>
  statSync(path).isDirectory() ? readdirSync(path).flatMap((name) => files(join(path, name))) : [path]

/** Fills a folder unless it holds what came of the very same sources. */
const make = async (folder, sources, work) => {
  const hash = createHash('sha256')
  for (const file of sources.flatMap(files)) hash.update(`${file}\0`).update(readFileSync(file))
  const state = hash.digest('hex')
  const stamp = join(folder, '.made-of')
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === state) return
  await work()
  mkdirSync(folder, { recursive: true })
  writeFileSync(stamp, state)
}

export const install = () =>
  make('node_modules', ['package-lock.json'], () =>
    execFileSync('npm', ['install', '--no-audit', '--no-fund', '--loglevel=error'], { stdio: 'inherit' }),
  )

export const buildClient = () =>
  make('dist', ['client', 'tools', 'vite.config.ts', 'package-lock.json'], async () => {
    const { build } = await import('vite')
    // A test would otherwise make the slow build for developers, and `npm start` serve it on.
    const { NODE_ENV = '' } = process.env
    process.env.NODE_ENV = 'production'
    // Aside, so that a server which runs goes on serving the last one.
    await build({ logLevel: 'warn', build: { outDir: '../.build/client' } })
    process.env.NODE_ENV = NODE_ENV
    rmSync('dist', { recursive: true, force: true })
    renameSync('.build/client', 'dist')
  })

export const buildServer = () =>
  make('.build/server', ['client', 'server', 'package-lock.json'], async () => {
    const { build } = await import('vite')
    await build({ configFile: false, logLevel: 'warn', build: { ssr: 'server/main.ts', outDir: '.build/server' } })
  })

// What the journeys wait for.
export default buildClient

// `npm run build`
if (process.argv[1] === import.meta.filename) {
  await install()
  await buildClient()
  console.log('dist/ holds the client.')
}
