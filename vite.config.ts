import react from '@vitejs/plugin-react'
import { defineConfig, loadEnv } from 'vite'
import { BUILD_TARGET, checkBuildSettings } from './scripts/build-settings.mjs'
import { enginePreload } from './scripts/engine-preload.mjs'
import { extensionPackages } from './scripts/extensions/vite-plugin.mjs'
import { lateCode } from './scripts/late-code.mjs'
import { PIXI_7_ALIAS, SPINE_38_PACKAGES } from './scripts/pixi-7-alias.mjs'
import { projectFolder, SAMPLE_PROJECT } from './scripts/project-folder.mjs'

export default defineConfig(({ mode }) => {
  checkBuildSettings(mode, loadEnv(mode, import.meta.dirname))
  return {
    // Every host serves the page from a place of its own.
    base: './',
    // The project is asked first, so that its files win over the built packages and their listing.
    plugins: [
      react(),
      enginePreload(),
      lateCode(),
      projectFolder(process.env.QEV_PROJECT ?? SAMPLE_PROJECT),
      extensionPackages(),
    ],
    appType: 'mpa',
    resolve: { tsconfigPaths: true, alias: [PIXI_7_ALIAS] },
    optimizeDeps: { exclude: SPINE_38_PACKAGES },
    build: {
      outDir: 'dist/player',
      // The project folder owns "assets".
      assetsDir: 'player',
      target: BUILD_TARGET,
      chunkSizeWarningLimit: 2000,
      // Minifying drops the libraries' notices, which whoever ships the player must pass on.
      license: { fileName: 'THIRD-PARTY-LICENSES.md' },
    },
  }
})
