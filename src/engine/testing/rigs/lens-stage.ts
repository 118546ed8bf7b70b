import { DEFAULT_CAMERA } from '@engine/content/stage/camera'
import { SnapshotBus } from '@engine/stage/direction/snapshot-bus'
import { LensEffectSubsystem } from '@engine/stage/lens/lens-effect-subsystem'
import type { CameraPatch } from '@engine/types/camera'
import type { LensEffectEntry } from '@engine/types/lens'
import type { RenderLayerApi } from '@engine/types/render'
import { Sprite, Texture } from 'pixi.js'
import { onTestFinished } from 'vitest'
import { fakeSprite } from '../fakes/fake-sprite'
import { createTestStage } from './test-stage'

/**
 * For browser tests: the given lens effects over a stage of 160 × 90. The `backdrop` fills the scene with grey 100;
 * the `figure` is a red box from (60, 20) to (100, 90) on the character layer. Both may be given another texture.
 */
export function createLensStage(...entries: LensEffectEntry[]) {
  return createLensStageUntil(onTestFinished, entries)
}

/** The same stage for several tests: `onFinished` is handed its teardown. */
export function createLensStageUntil(onFinished: (tearDown: () => void) => void, entries: readonly LensEffectEntry[]) {
  const stage = createTestStage({ onFinished })
  const backdrop = new Sprite({ texture: Texture.WHITE, tint: 0x646464, width: 160, height: 90 })
  const figure = new Sprite({ texture: Texture.WHITE, tint: 0xc83232, x: 60, y: 20, width: 40, height: 70 })
  const bus = new SnapshotBus()
  const lenses = new LensEffectSubsystem({ bus, frames: (listener) => stage.engine.onBeforeRenderFrame(listener) })

  function addTarget(target: 'scene' | 'characters', layer: RenderLayerApi, rawSprite: Sprite): void {
    void layer.addSprite(fakeSprite(target, { rawSprite }))
    lenses.registerTarget(target, [() => layer.getFilterContainer()])
    lenses.registerObjectTarget(target, () => [rawSprite])
  }
  addTarget('scene', stage.scene, backdrop)
  addTarget('characters', stage.characters, figure)
  for (const entry of entries) lenses.registerEffect(entry)
  lenses.initialize()
  onFinished(() => lenses.destroy())

  /** Sets the camera to its defaults with these values, and draws a frame. `ticker.step()` draws further ones. */
  function show(values: CameraPatch): void {
    bus.publish({ camera: { ...DEFAULT_CAMERA, ...values } })
    stage.ticker.step()
  }
  return { ...stage, backdrop, figure, lenses, show }
}
