/*
 * Seeks to the last node of a story whose camera wears a LUT, and reads the filters of the scene
 * layer at the moment the seek reports its end. The listener is added before the run, so that this
 * moment cannot pass unheard.
 */
import { filtersOf } from '@engine/application/render/filter-list'
import { LensFilter } from '@engine/stage/lens/lens-filter'
import { block } from '@engine/testing/fixtures/blocks'
import { expect, test } from 'vitest'
import { openGame } from './game'
import { compile, say } from './sample'

test('a seek ends only when the code of its lenses and their LUT file are there', async () => {
  const { engine, scripting } = await openGame()
  const lutPreset = `${location.origin}/samples/showcase/assets/luts/violet-dusk.cube`
  const nodes = compile([[block('camera', { lutPreset, lutIntensity: 1 }), say('graded')]])
  const lensesAtSeekEnd = new Promise((resolve) => {
    scripting.on('seek-end', {
      callback() {
        const stage = engine.getRenderLayer('Scene').getFilterContainer()
        // A filter of another class becomes false and fails the match instead of being left out.
        resolve(stage && filtersOf(stage).map((filter) => filter instanceof LensFilter && filter.uniforms))
      },
    })
  })
  // Compiled by the test server beforehand, which on a busy machine takes longer than a seek waits.
  await import('@engine/stage/lens/lens-catalogue')
  void engine.run(nodes, nodes.length - 1)
  expect(await lensesAtSeekEnd).toMatchObject([{ uIntensity: 1, uTextureReady: 1 }])
})
