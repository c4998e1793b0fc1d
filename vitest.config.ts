import { playwright } from '@vitest/browser-playwright'
import { defineConfig } from 'vitest/config'
import { chromium } from './tools/chromium.ts'
import { emojiTable } from './tools/emojiTable.ts'
import { iconSprite } from './tools/iconSprite.ts'
import { solidPlugin } from './vite.config.ts'

const launchOptions = { executablePath: chromium() }
/** A busy machine takes its time; who polls goes on at once when the answer is there. */
const patient = { testTimeout: 30_000, expect: { poll: { timeout: 5000 } } }

export default defineConfig({
  test: {
    projects: [
      {
        plugins: [solidPlugin(), iconSprite(), emojiTable()],
        test: {
          name: 'logic',
          include: ['client/**/*.test.{ts,tsx}'],
          setupFiles: 'tools/emptyBrowser.ts',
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
          include: ['server/**/*.test.ts', 'client/**/*.journey.ts'],
          globalSetup: 'tools/build.mjs',
          ...patient,
        },
      },
    ],
  },
})
