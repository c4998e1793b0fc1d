import { defineConfig } from 'vite'
import solid from 'vite-plugin-solid'
import { emojiTable } from './tools/emojiTable.ts'
import { iconSprite } from './tools/iconSprite.ts'

export const solidPlugin = () => solid({ solid: { delegateEvents: false } })

export default defineConfig({
  root: 'client',
  // Relative, so that the build runs under any path prefix: the page's base element says which.
  base: './',
  plugins: [solidPlugin(), iconSprite(), emojiTable()],
  build: {
    outDir: '../dist',
    emptyOutDir: true,
    target: 'es2022',
    // Whoever starts the client need not hear what of the build took how long.
    rolldownOptions: { checks: { bundlerTimings: false } },
  },
})
