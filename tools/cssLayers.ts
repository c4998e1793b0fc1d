import { join, posix } from 'node:path'
import { normalizePath, type Plugin } from 'vite'
import { rows } from './layers.ts'

const client = normalizePath(join(import.meta.dirname, '../client'))

/** The kit and other packages rank above the shell, whose reset would otherwise undo their styles. */
const layers = rows
  .flat()
  .filter((folder) => folder.startsWith('client/'))
  .map((folder) => posix.basename(folder))
  .flatMap((folder) => (folder === 'shell' ? [folder, 'packages', 'kit'] : [folder]))

const layerOf = (path: string) =>
  path.includes('/node_modules/') ? 'packages' : layers.find((folder) => path.startsWith(`${client}/${folder}/`))

/**
 * Puts each style sheet into the CSS layer of its folder: a feature's rule wins over those of the folders that it builds
 * on, whichever was loaded last and whatever their specificity. Any sheet may be the first, so each declares the order.
 */
export const cssLayers = (): Plugin => ({
  name: 'css-layers',
  transform(css, id) {
    const layer = id.endsWith('.css') && layerOf(id)
    if (layer) return { code: `@layer ${layers.join(',')};@layer ${layer}{${css}\n}`, map: null }
  },
})
