import { playwright } from '@vitest/browser-playwright'
import { defineConfig } from 'vitest/config'
import { chromium } from './tools/chromium'
import { solidPlugin } from './vite.config'

const launchOptions = { executablePath: chromium() }

export default defineConfig({
  test: {
    projects: [
      {
        plugins: [solidPlugin()],
        test: {
          name: 'logic',
          include: ['client/**/*.test.{ts,tsx}'],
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
          testTimeout: 30_000,
        },
      },
    ],
  },
})
