import { playwright } from '@vitest/browser-playwright'
import { defineConfig } from 'vitest/config'
import { launchOptions } from '../scripts/chromium.mjs'
import testConfig from '../vitest.config.ts'
import { countLayerPaints } from './layer-paints.ts'
import { BENCH_PLAYER } from './places.mjs'

/** Benchmarks assert no times. They run as tests to have the tests' stages and pages; run.mjs prints their figures. */
export default defineConfig({
  resolve: testConfig.resolve,
  optimizeDeps: testConfig.optimizeDeps,
  cacheDir: 'node_modules/.vite/bench',
  test: {
    env: { ...testConfig.test?.env, QEV_PLAYER_BUILD: BENCH_PLAYER },
    reporters: 'dot',
    silent: 'passed-only',
    // One at a time, or they would measure each other.
    fileParallelism: false,
    testTimeout: 600_000,
    hookTimeout: 60_000,
    projects: [
      {
        extends: true,
        test: {
          name: 'engine',
          include: ['bench/*.browser.bench.ts'],
          setupFiles: ['src/engine/testing/compiler-setup.ts'],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: launchOptions() }),
            instances: [{ browser: 'chromium' }],
            commands: { countLayerPaints },
          },
        },
      },
      {
        extends: true,
        test: {
          name: 'page',
          include: ['bench/*.page.bench.ts'],
          setupFiles: ['src/engine/testing/node-setup.ts', 'src/engine/testing/compiler-setup.ts'],
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
})
