import { playwright } from '@vitest/browser-playwright'
import { defineConfig } from 'vitest/config'
import { launchOptions } from './tools/chromium.ts'
import { sourcePlugins } from './vite.config.ts'

/** Whole browsers side by side take their time; who polls goes on at once when the answer is there. */
const patient = { testTimeout: 60_000, maxWorkers: 4, expect: { poll: { timeout: 10_000 } } }

export default defineConfig({
  test: {
    silent: 'passed-only',
    projects: [
      {
        plugins: sourcePlugins(),
        // A dependency that is found only on the way reloads the page under a running test.
        optimizeDeps: { entries: ['{client,kit,widget}/**/*.{ts,tsx}', '!**/*.journey.ts'] },
        test: {
          name: 'logic',
          sequence: { groupOrder: 0 },
          include: ['{client,kit,widget}/**/*.test.{ts,tsx}'],
          setupFiles: 'testing/emptyBrowser.ts',
          ...patient,
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      {
        test: {
          name: 'journeys',
          sequence: { groupOrder: 1 },
          include: ['{server,tools}/**/*.test.ts', '{client,testing,widget}/**/*.journey.ts'],
          // A worker keeps its modules, and with them its browser, from one file to the next.
          isolate: false,
          globalSetup: 'tools/build.mjs',
          ...patient,
        },
      },
    ],
  },
})
