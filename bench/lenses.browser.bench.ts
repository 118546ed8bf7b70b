/*
 * Benchmarks for lens effects: the time to bake a look-up table, the filters created while seeking
 * over many camera changes, and the frames requested while animated effects run. The last two
 * register effects of their own with the engine, whose filters are plain AlphaFilters, so that the
 * figures show the engine's handling and not the cost of a shader.
 */
import { filtersOf } from '@engine/application/render/filter-list'
import { sleep } from '@engine/base/signals'
import { presetById } from '@engine/stage/lens/lut/lut-presets'
import { bakeLutRecipe } from '@engine/stage/lens/lut/lut-recipe'
import { block } from '@engine/testing/fixtures/blocks'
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
  // A spy, so that its number of calls is the number of filters made.
  const createFilter = vi.fn(() => new AlphaFilter())
  engine.getLensEffects().registerEffect({
    id: 'counted',
    // The changes below alternate the intensity between 0 and 1, so this effect switches on or off
    // at every one of them.
    isActive: (camera) => camera.vignetteIntensity > 0,
    createFilter,
    applyParams() {},
  })
  const changes = Array.from({ length: LENS_CHANGES }, (_, index) =>
    block('camera', { targets: 'scene', vignetteIntensity: index % 2, duration: 200 }),
  )
  const nodes = compile([[...changes, say('end')]])
  // Not awaited: restAt is what waits for the closing line.
  void engine.run(nodes, nodes.length - 1)
  await restAt('end')
  report('lenses: filters made by a seek over 500 changes', 'filters', createFilter.mock.calls.length)
})

test('animated effects', async () => {
  const { engine } = await openGame()
  const director = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
  const stage = engine.getRenderLayer('Scene').getFilterContainer()
  // Effects that are cheap to draw, so that drawing in software keeps up with the display however many there are.
  for (let index = 0; index < 5; index++) {
    engine.getLensEffects().registerEffect({
      id: `animated-${index}`,
      // The offset serves as a switch for how many effects are active: 5 exceeds the indexes 0 to
      // 4, 1 exceeds index 0 alone, and 0 exceeds none.
      isActive: (camera) => camera.offsetX > index,
      createFilter: () => new AlphaFilter(),
      applyParams(filter) {
        filter.resolution = 0.05
      },
      animate() {},
    })
  }
  for (const [name, effects] of [
    ['one animated effect', 1],
    ['five', 5],
    ['after the last', 0],
  ] as const) {
    await director.applyCamera({ targets: ['scene'], offsetX: effects })
    await sleep(SETTLE_MS)
    // Makes sure that the intended number of filters is on the stage before its frames are
    // counted.
    expect(stage && filtersOf(stage)).toHaveLength(effects)
    report(`lenses: frames in a second, ${name}`, 'frames', await countFrameRequests(1000))
  }
})
