import { execFileSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join, posix } from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress } from 'node:zlib'

process.chdir(join(import.meta.dirname, '..'))

const isMade = (name) => name.startsWith('.') || name === 'node_modules' || name === 'dist'

/** The sources in a folder and all below it. */
export const files = (path) => {
  if (!statSync(path).isDirectory()) return [path]
  return readdirSync(path).flatMap((name) => (isMade(name) ? [] : files(posix.join(path, name))))
}

const isTest = (path) => /\.(test|journey|bench)\.tsx?$/.test(path)

/** Imports a TypeScript module, which Node 20 can't do by itself. */
export const load = async (path) => (await (await import('vite')).runnerImport(`./${path}`)).module

/**
 * Builds a folder unless its sources are unchanged. `work` may build into another folder and return it. That one then
 * replaces the old one in one step, so that a running server or a parallel build never sees half of it.
 */
const make = async (folder, sources, work) => {
  const hash = createHash('sha256')
  for (const file of sources.flatMap(files)) if (!isTest(file)) hash.update(`${file}\0`).update(readFileSync(file))
  const state = hash.digest('hex')
  const stamp = `.build/${folder}.made-of`
  if (existsSync(folder) && existsSync(stamp) && readFileSync(stamp, 'utf8') === state) return
  const made = (await work()) ?? folder
  if (made !== folder) {
    const old = `${made}-old`
    if (existsSync(folder)) renameSync(folder, old)
    renameSync(made, folder)
    rmSync(old, { recursive: true, force: true })
  }
  mkdirSync('.build', { recursive: true })
  writeFileSync(stamp, state)
}

/** The build's tools are development packages, which npm would leave out where NODE_ENV is "production". */
export const install = () =>
  make('node_modules', ['package-lock.json'], () =>
    execFileSync('npm', ['install', '--include=dev', '--no-audit', '--no-fund', '--loglevel=error'], {
      stdio: 'inherit',
    }),
  )

/** Into the folder `livechat` of a build. */
export const buildWidget = async (dist, options) => {
  const { build } = await import('vite')
  await build({
    configFile: 'widget/vite.config.ts',
    logLevel: 'warn',
    build: { outDir: `../${dist}/livechat`, ...options },
  })
}

export const buildClient = () =>
  make('dist', ['client', 'kit', 'widget', 'tools', 'vite.config.ts', 'package-lock.json'], async () => {
    const { build } = await import('vite')
    // Under a test runner this would otherwise be the slow development build, which `npm start` would then serve.
    const { NODE_ENV = '' } = process.env
    process.env.NODE_ENV = 'production'
    const made = `.build/client-${process.pid}`
    await build({ logLevel: 'warn', build: { outDir: `../${made}` } })
    await buildWidget(made)
    process.env.NODE_ENV = NODE_ENV
    return made
  })

/** Writes a packed copy beside each script and style, which nginx sends in its place. */
const pack = (folder) =>
  Promise.all(
    readdirSync(folder)
      .filter((name) => /\.(js|css)$/.test(name))
      .map(async (name) => {
        const file = join(folder, name)
        writeFileSync(`${file}.br`, await promisify(brotliCompress)(readFileSync(file)))
      }),
  )

// The global set-up of the journeys.
export default buildClient

// `npm run build`
if (process.argv[1] === import.meta.filename) {
  await install()
  await buildClient()
  await Promise.all(['dist/assets', 'dist/livechat/assets'].map(pack))
  console.log('dist/ holds the client, and dist/livechat/ the visitor widget.')
}
