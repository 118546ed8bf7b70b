import { playwright } from '@vitest/browser-playwright'
import { defineConfig } from 'vitest/config'
import { launchOptions } from '../scripts/chromium.mjs'
import testConfig from '../vitest.config.ts'

/** Benchmarks print their numbers and assert no times. They run as tests only to have the test engine. */
export default defineConfig({
  resolve: testConfig.resolve,
  optimizeDeps: testConfig.optimizeDeps,
  cacheDir: 'node_modules/.vite/bench',
  test: {
    include: ['bench/*.browser.bench.ts'],
    env: testConfig.test?.env,
    testTimeout: 180_000,
    browser: {
      enabled: true,
      headless: true,
      screenshotFailures: false,
      provider: playwright({ launchOptions: launchOptions() }),
      instances: [{ browser: 'chromium' }],
    },
  },
})
