import { presetById } from '@engine/application/lens/lut/lut-presets'
import { bakeLutRecipe } from '@engine/application/lens/lut/lut-recipe'
import { filtersOf } from '@engine/application/render/filter-list'
import { sleep } from '@engine/base/signals'
import { block } from '@engine/testing/fixtures/blocks'
import type { CameraPatch } from '@engine/types/camera'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { AlphaFilter } from 'pixi.js'
import { expect, test, vi } from 'vitest'
import { countFrameRequests } from '../tests/stage/frames'
import { openGame } from '../tests/stage/game'
import { compile, say } from '../tests/stage/sample'
import { msPerCall, report } from './figures'

const LENS_CHANGES = 500
const SETTLE_MS = 1500

test('baking a LUT', () => {
  const recipe = presetById('neon')
  if (!recipe) throw new Error('There is no such preset.')
  const samples = Array.from({ length: 9 }, () => msPerCall(1, () => bakeLutRecipe(recipe)))
  report('lenses: bake a built-in LUT', 'ms', ...samples)
})

test('a seek over 500 lens changes', async () => {
  const { engine, restAt } = await openGame()
  const createFilter = vi.fn(() => new AlphaFilter())
  engine.getLensEffects().registerEffect({
    id: 'counted',
    isActive: (camera) => camera.vignetteIntensity > 0,
    createFilter,
    applyParams() {},
  })
  const changes = Array.from({ length: LENS_CHANGES }, (_, index) =>
    block('camera', { targets: 'scene', vignetteIntensity: index % 2, duration: 200 }),
  )
  const nodes = compile([[...changes, say('end')]])
  void engine.run(nodes, nodes.length - 1)
  await restAt('end')
  report('lenses: filters made by a seek over 500 changes', 'filters', createFilter.mock.calls.length)
})

test('animated effects', async () => {
  // Small, so that drawing in software keeps up with the display however many filters there are.
  const { engine } = await openGame({ config: { width: 32, height: 18 } })
  const director = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
  const stage = engine.getRenderLayer('Scene').getFilterContainer()
  async function measure(name: string, effects: number, values?: CameraPatch): Promise<void> {
    await (values ? director.applyCamera({ targets: ['scene'], ...values }) : director.resetCamera())
    await engine.getLensEffects().whenLoaded()
    await sleep(SETTLE_MS)
    expect(stage && filtersOf(stage)).toHaveLength(effects)
    report(`lenses: frames in a second, ${name}`, 'frames', await countFrameRequests(1000))
  }
  await measure('one animated effect', 1, { vhsIntensity: 1 })
  const fourMore = { oldFilmIntensity: 1, crtIntensity: 1, waterRippleIntensity: 1, godrayIntensity: 1 }
  await measure('five and the UI lens', 5, { ...fourMore, uiEffects: true })
  await measure('after the last effect', 0)
})
