// What the build takes from the player, so that the two cannot disagree. packages.mjs loads it through Vite.
export { isStudioOnlySpecifier, RUNTIME_GLOBAL_MAP } from '@engine/extension-host/loader/static-imports'
export { validateExtensionManifest } from '@engine/extension-host/manifest/validate-manifest'
