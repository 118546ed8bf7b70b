// The Spine 3.8 packages import Pixi 7, which is not installed. The build and the tests give them a shim.
import { fileURLToPath } from 'node:url'

export const PIXI_7_ALIAS = {
  find: /^@pixi\/(?:core|display|sprite|mesh|mesh-extras|graphics)$/,
  replacement: fileURLToPath(new URL('../src/engine/portraits/spine/3-8/pixi-7-shim.ts', import.meta.url)),
}

/** Bundled ahead of time, or loaded by Node itself, they would pass the alias by. */
export const SPINE_38_PACKAGES = ['@pixi-spine/base', '@pixi-spine/runtime-3.8']
