/** Format, lint, types, and the project's own checks of layers and texts: side by side, so that one run tells all. */
import { spawn } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { files, load } from './build.mjs'

const fail = () => {
  process.exitCode = 1
}

const run = (command, ...words) =>
  spawn(command, words, { stdio: 'inherit' }).on('close', (status) => status === 0 || fail())

run('biome', 'check', '.')
run('tsc')

const { layerFaults } = await load('tools/layers.ts')
const { textFaults } = await load('tools/texts/check.ts')

const sources = files('.').filter((path) => /\/.*\.(tsx?|css)$/.test(path) && !path.includes('/public/'))
const faults = new Set([...sources.flatMap((path) => layerFaults(path, readFileSync(path, 'utf8'))), ...textFaults()])
for (const fault of faults) console.error(fault)
if (faults.size > 0) fail()
