import { defineConfig } from 'vite'
import solid from 'vite-plugin-solid'
import { kitStyles } from './kit/styles/plugin.ts'
import { buildInfo } from './tools/buildInfo.ts'
import { chunkSources } from './tools/chunkSources.ts'
import { codeSplitting } from './tools/chunks.ts'
import { cssLayers } from './tools/cssLayers.ts'
import { emojiTable } from './tools/emojiTable.ts'
import { iconSprite } from './tools/iconSprite.ts'
import { lateStyles } from './tools/lateStyles.ts'
import { notices } from './tools/notices.ts'
import { oldestBrowsers } from './tools/oldestBrowsers.ts'
import { preloadChat } from './tools/preloadChat.ts'
import { englishTexts } from './tools/texts/plugin.ts'

/** What the sources need in order to run: in a build, and in the tests. */
export const sourcePlugins = () => [
  solid({ solid: { delegateEvents: false } }),
  kitStyles({ theme: new URL('client/shell/look/kit.css', import.meta.url) }),
  iconSprite(),
  emojiTable(),
  englishTexts(),
  cssLayers(),
  buildInfo(),
]

/** The first scripts name hundreds of others, and a hash doesn't compress: seven letters are enough. */
const chunkFileNames = 'assets/[name]-[hash:7].js'

/** Many web servers don't know that ".mjs" is a script. */
const assetFileNames = ({ names: [name] }: { names: string[] }) =>
  `assets/[name]-[hash:7]${name?.endsWith('.mjs') ? '.js' : '[extname]'}`

// The icons and the emoji table are drawn from these.
const { ofWorkers, ofAll } = notices('lucide-static', 'emojibase-data')

/** Whoever starts the client need not hear what of the build took how long. */
const checks = { bundlerTimings: false }

export default defineConfig({
  root: 'client',
  // Relative, so that the build runs under any path prefix: the page's base element says which.
  base: './',
  plugins: [sourcePlugins(), chunkSources(), lateStyles(), preloadChat(), ofAll],
  worker: { format: 'es', plugins: () => [ofWorkers], rolldownOptions: { checks } },
  build: {
    outDir: '../dist',
    emptyOutDir: true,
    target: oldestBrowsers,
    modulePreload: { polyfill: false },
    rolldownOptions: {
      checks,
      output: { codeSplitting, chunkFileNames, entryFileNames: chunkFileNames, assetFileNames },
    },
  },
})
