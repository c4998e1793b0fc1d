/*
 * Draws the client's icon table as one SVG, with each icon a symbol under the id `icon-` plus its
 * name. The dev server draws it anew for each request and a build emits it as an asset, both
 * through `draw`, so an edit of the table shows without a restart of the drawing code.
 */
import { readFileSync } from 'node:fs'
import type { Plugin } from 'vite'
import { filled, icons } from '../client/foundation/icons.ts'

const drawings = new URL('../node_modules/lucide-static/icons/', import.meta.url)

/** Nobody sees a thousandth of a pixel, and the sprite loads with the first page. */
const compact = (shapes: string) =>
  shapes
    .replace(/\s+/g, ' ')
    .replace(/(\.\d\d)\d+/g, '$1')
    .replace(/ (?=<|\/>)/g, '')

const symbol = ([name, drawing]: [string, string]) => {
  const svg = readFileSync(new URL(`${drawing}.svg`, drawings), 'utf8')
  // The first `>` after `<svg` ends the opening tag, so whatever precedes the shapes, including
  // that tag's own attributes, is left out.
  const shapes = compact(svg.slice(svg.indexOf('>', svg.indexOf('<svg')) + 1, svg.lastIndexOf('</svg>')))
  const fill = filled.includes(name) ? ' fill="currentColor"' : ''
  return `<symbol id="icon-${name}" viewBox="0 0 24 24"${fill}>${shapes}</symbol>`
}

const draw = () => `<svg xmlns="http://www.w3.org/2000/svg">${Object.entries(icons).map(symbol).join('\n')}</svg>`

/** Makes `icons.svg`, from which `Icon` draws. */
export const iconSprite = (): Plugin => ({
  name: 'icon-sprite',
  configureServer(server) {
    server.middlewares.use((request, response, next) => {
      if (!/\/icons\.svg($|\?)/.test(request.url ?? '')) return next()
      response.setHeader('Content-Type', 'image/svg+xml')
      response.end(draw())
    })
  },
  generateBundle() {
    this.emitFile({ type: 'asset', fileName: 'icons.svg', source: draw() })
  },
})
