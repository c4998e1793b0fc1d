import { mkdirSync, writeFileSync } from 'node:fs'
import { relative } from 'node:path'
import { normalizePath, type Plugin } from 'vite'

/** Writes `.build/sources.json`: which source files each script of the build holds. The budgets' journey reads it. */
export const chunkSources = (): Plugin => ({
  name: 'chunk-sources',
  writeBundle(_options, bundle) {
    const sources = Object.values(bundle)
      .filter((file) => file.type === 'chunk')
      .map(({ fileName, moduleIds }) => [fileName, moduleIds.map((id) => normalizePath(relative('.', id)))])
    mkdirSync('.build', { recursive: true })
    writeFileSync('.build/sources.json', JSON.stringify(Object.fromEntries(sources)))
  },
})
