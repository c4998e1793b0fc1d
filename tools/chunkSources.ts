import { relative } from 'node:path'
import { normalizePath, type Plugin } from 'vite'

/** Writes `.sources.json`: which source files each script of the build holds. The budgets' journey reads it. */
export const chunkSources = (): Plugin => ({
  name: 'chunk-sources',
  generateBundle(_options, bundle) {
    const sources = Object.values(bundle)
      .filter((file) => file.type === 'chunk')
      .map(({ fileName, moduleIds }) => [fileName, moduleIds.map((id) => normalizePath(relative('.', id)))])
    this.emitFile({ type: 'asset', fileName: '.sources.json', source: JSON.stringify(Object.fromEntries(sources)) })
  },
})
