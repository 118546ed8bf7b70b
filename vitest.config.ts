import { fileURLToPath } from 'node:url'
import react from '@vitejs/plugin-react'
import { playwright } from '@vitest/browser-playwright'
import { defineConfig } from 'vitest/config'
import { TEST_BUILD_SETTINGS } from './scripts/build-settings.mjs'
import { launchOptions } from './scripts/chromium.mjs'
import { PIXI_7_ALIAS, SPINE_38_PACKAGES } from './scripts/pixi-7-alias.mjs'

/** The studio brings its editor kit; the tests of studio pages bring a fake. */
const STUDIO_KIT_ALIAS = {
  find: '@qev-studio/studio-ui',
  replacement: fileURLToPath(new URL('src/engine/testing/fakes/studio-ui.tsx', import.meta.url)),
}

const COMPILER_SETUP = 'src/engine/testing/compiler-setup.ts'

export default defineConfig({
  plugins: [react()],
  resolve: { tsconfigPaths: true, alias: [PIXI_7_ALIAS, STUDIO_KIT_ALIAS] },
  // Named ahead, because finding one in mid-run reloads the browser's test page.
  optimizeDeps: {
    exclude: SPINE_38_PACKAGES,
    include: [
      '@esotericsoftware/spine-pixi-v8',
      '@noble/ciphers/aes.js',
      '@noble/ciphers/utils.js',
      '@noble/hashes/legacy.js',
      '@noble/hashes/sha2.js',
      '@noble/hashes/utils.js',
      '@tweenjs/tween.js',
      'acorn',
      'animejs',
      'howler',
      'html2canvas-pro',
      'immer',
      'pixi-filters',
      'pixi.js',
      'pixi.js/filters',
      'pixi.js/mesh',
      'react',
      'react-dom',
      'react-dom/client',
      'tweakpane',
      'untitled-pixi-live2d-engine/cubism',
    ],
  },
  test: {
    // Test files share their modules, which is many times faster: a test puts back what it changes.
    isolate: false,
    restoreMocks: true,
    unstubGlobals: true,
    silent: 'passed-only',
    // Limits for tests that are about to fail, wide enough for a slow machine. No test asserts a time.
    testTimeout: 180_000,
    expect: { poll: { timeout: 15_000 } },
    env: TEST_BUILD_SETTINGS,
    server: { deps: { inline: SPINE_38_PACKAGES } },
    projects: [
      {
        extends: true,
        test: {
          name: 'unit',
          include: ['{src,extensions,scripts,tests/story}/**/*.test.ts'],
          exclude: ['**/*.{browser,dom}.test.ts'],
          environment: 'node',
          setupFiles: ['src/engine/testing/node-setup.ts', COMPILER_SETUP],
        },
      },
      {
        extends: true,
        test: {
          name: 'dom',
          include: ['{src,extensions}/**/*.dom.test.{ts,tsx}'],
          environment: 'jsdom',
          setupFiles: ['src/engine/testing/dom-setup.ts', COMPILER_SETUP],
        },
      },
      {
        extends: true,
        test: {
          name: 'browser',
          include: ['{src,extensions,tests/stage}/**/*.browser.test.{ts,tsx}'],
          setupFiles: ['src/engine/testing/browser-setup.ts', COMPILER_SETUP],
          maxWorkers: 4,
          sequence: { groupOrder: 1 },
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: launchOptions() }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      {
        extends: true,
        test: {
          name: 'e2e',
          include: ['tests/e2e/**/*.test.ts'],
          environment: 'node',
          hookTimeout: 60_000,
          // Software drawing takes several cores a page.
          maxWorkers: 3,
          sequence: { groupOrder: 2 },
        },
      },
    ],
  },
})
