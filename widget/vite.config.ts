import { build, defineConfig, type Plugin, type Rolldown } from 'vite'
import solid from 'vite-plugin-solid'
import { emojiTable } from '../tools/emojiTable.ts'
import { notices } from '../tools/notices.ts'
import { oldestBrowsers } from '../tools/oldestBrowsers.ts'

const root = import.meta.dirname

const checks = { bundlerTimings: false }

/** Scripts with a fixed address, which stand alone: they import nothing and leave no global behind. */
const standalone = { 'parlonet-livechat.min.js': 'embed/embed.ts', 'sw.js': 'sw.ts' }

const standaloneScripts = (): Plugin => ({
  name: 'standalone-scripts',
  async buildStart() {
    for (const [fileName, entry] of Object.entries(standalone)) {
      const { output } = (await build({
        root,
        configFile: false,
        logLevel: 'warn',
        build: {
          write: false,
          target: 'es2020',
          rolldownOptions: { checks, input: `${root}/${entry}`, output: { format: 'iife' } },
        },
      })) as Rolldown.RolldownOutput
      const [{ code, moduleIds }] = output
      for (const id of moduleIds) this.addWatchFile(id)
      this.emitFile({ type: 'asset', fileName, source: code })
    }
  },
})

export default defineConfig({
  root,
  base: './',
  plugins: [
    solid({ solid: { delegateEvents: false } }),
    emojiTable(),
    standaloneScripts(),
    notices('emojibase-data').ofAll,
  ],
  // No file that is loaded later needs another with it. This leaves out the code that would fetch that one first.
  define: { __VITE_IS_MODERN__: 'false' },
  build: {
    outDir: '../dist/livechat',
    emptyOutDir: true,
    target: oldestBrowsers,
    // A screen's own style sheet would not be fetched again after a failure, and all of them together are small.
    cssCodeSplit: false,
    modulePreload: { polyfill: false },
    rolldownOptions: {
      checks,
      // All that the closed widget needs comes as one file.
      output: { codeSplitting: { groups: [{ name: 'widget', tags: ['$initial'] }] } },
    },
  },
})
