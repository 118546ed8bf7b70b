/*
 * Measures the script time of one frame of a skeleton that speaks, for two versions of the
 * skeleton format, by updating it and drawing it with a small synchronous renderer. A small
 * painted texture serves as its atlas page and has to be provided before the display is loaded.
 */
import { createSyncRenderer } from '@engine/application/render/sync-renderer'
import { loadSpinePortraitDisplay } from '@engine/portraits/runtimes'
import { catConfig, SPINE_PAGE, spineAssets } from '@engine/testing/fixtures/spine'
import { paint } from '@engine/testing/probes/pictures'
import { Texture } from 'pixi.js'
import { test } from 'vitest'
import { msPerCall, report } from './figures'

test.each(['3.8', '4.3'] as const)('a frame of a speaking skeleton of version %s', async (version) => {
  const renderer = createSyncRenderer({ width: 64, height: 64 })
  const assets = spineAssets(version)
  assets.pictures.provide(SPINE_PAGE, Texture.from(paint(8, 8, (pen) => pen.fillRect(0, 0, 8, 8))))
  const cat = await loadSpinePortraitDisplay(catConfig(version), assets.api)
  cat.setLipSyncSource?.(() => 'speaking')
  const frame = () => {
    cat.update(1 / 60)
    renderer.render(cat.displayObject)
  }
  // Seven samples of 60 updates, each sample being one second of animation.
  report(`spine: ${version}, script time a frame`, 'ms', ...Array.from({ length: 7 }, () => msPerCall(60, frame)))
  cat.destroy()
  renderer.destroy()
})
