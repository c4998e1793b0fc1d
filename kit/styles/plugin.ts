import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import type { Plugin } from 'vite'
import { faces, fakes, frames } from './colours.ts'
import { flex, grid, icons, margins, sized, typography } from './series.ts'
import { tokens, typeProperties } from './tokens.ts'

/** Files, and rules that are computed. Most selectors are a single class, so this order settles their ties. */
const sections = [
  'box/box.css',
  frames,
  faces,
  fakes,
  typography,
  'box/modifiers.css',
  flex,
  margins,
  'layout/layout.css',
  'display/display.css',
  'surfaces/surfaces.css',
  'forms/forms.css',
  'options/options.css',
  'modal/modal.css',
  grid,
  sized,
  icons,
]

/** `--text-style: p1;` stands for the five declarations of that style. */
const withTextStyles = (css: string) =>
  css.replace(/--text-style: (\w+);/g, (_, style) =>
    typeProperties.map((property) => `${property}: var(--pnx-text-styles-${style}-${property});`).join(' '),
  )

const withDefaults = (css: string) =>
  css.replace(/var\((--pnx-[\w-]+)\)/g, (_, token) => {
    if (!tokens.has(token)) throw new Error(`The kit has no token ${token}`)
    return `var(${token}, ${tokens.get(token)})`
  })

const sheetId = '/@kit.css?inline'

/**
 * Writes the kit's style sheet, in the CSS layer `kit`. `theme` names a file of the page's own that assigns tokens: it
 * then comes and goes with the kit.
 */
export const kitStyles = ({ theme }: { theme?: URL } = {}): Plugin => ({
  name: 'kit-styles',
  resolveId: (id) => (id === 'virtual:kit.css?inline' ? sheetId : undefined),
  load(id) {
    if (id !== sheetId) return
    const read = (file: URL) => {
      this.addWatchFile(fileURLToPath(file))
      return readFileSync(file, 'utf8')
    }
    const rules = sections.map((section) =>
      section.endsWith('.css') ? read(new URL(`../${section}`, import.meta.url)) : section,
    )
    return `@layer kit {\n${withDefaults(withTextStyles(rules.join('\n')))}\n${theme ? read(theme) : ''}\n}`
  },
})
