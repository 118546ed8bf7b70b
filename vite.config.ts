import react from '@vitejs/plugin-react'
import { defineConfig, loadEnv } from 'vite'
import { checkBuildSettings } from './scripts/build-settings.mjs'
import { extensionPackages } from './scripts/extensions/vite-plugin.mjs'
import { projectFolder, SAMPLE_PROJECT } from './scripts/project-folder.mjs'

export default defineConfig(({ mode }) => {
  checkBuildSettings(mode, loadEnv(mode, import.meta.dirname))
  return {
    // Every host serves the page from a place of its own.
    base: './',
    publicDir: false,
    // The project is asked first, so that its files win over the built packages and their listing.
    plugins: [react(), projectFolder(process.env.QEV_PROJECT ?? SAMPLE_PROJECT), extensionPackages()],
    appType: 'mpa',
    resolve: { tsconfigPaths: true },
    // The project folder owns "assets".
    build: { outDir: 'dist/player', assetsDir: 'player', target: 'chrome100', chunkSizeWarningLimit: 2000 },
  }
})
