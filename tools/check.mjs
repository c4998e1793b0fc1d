/** The project's own checks: the layers and the texts. */
import { readFileSync } from 'node:fs'
import { files, load } from './build.mjs'

const { layerFaults } = await load('tools/layers.ts')
const { textFaults } = await load('tools/texts/check.ts')

const sources = files('.').filter((path) => /\/.*\.(tsx?|css)$/.test(path) && !path.includes('/public/'))
const faults = new Set([...sources.flatMap((path) => layerFaults(path, readFileSync(path, 'utf8'))), ...textFaults()])
for (const fault of faults) console.error(fault)
if (faults.size > 0) process.exitCode = 1
