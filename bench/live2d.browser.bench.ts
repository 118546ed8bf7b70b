/*
 * Benchmarks for Live2D portraits, run once for each core form: what is still held after many
 * expression changes, and the script time of a frame while the model speaks.
 */
import { type CoreForm, setUpCat, watchResources } from '@engine/testing/rigs/live2d-cat'
import type { PortraitDisplay } from '@engine/types/portrait-display'
import { describe, test } from 'vitest'
import { msPerCall, report } from './figures'

const CHANGES = 20

describe.each<[string, CoreForm]>([
  ['Cubism 4', '4'],
  ['R5', 'r5'],
])('%s', (name, form) => {
  test('what expression changes leave behind', async () => {
    const { show, look } = await setUpCat(form)
    const count = watchResources()
    let shown: PortraitDisplay | undefined
    let afterTwo: Record<string, number> = {}
    for (let change = 1; change <= CHANGES; change++) {
      const next = await show({ expressionName: change % 2 === 0 ? 'smile' : 'surprised' })
      look()
      // The old portrait goes after its successor is shown and looked at, so one portrait is alive
      // at each count.
      shown?.destroy()
      shown = next
      // Both expressions have been shown once by now, surprised at change 1 and smile at change 2,
      // so first-time loads belong to the baseline.
      if (change === 2) afterTwo = count()
    }
    // Sums over all kinds, so a kind that shrank offsets one that grew; a kind absent after change
    // 2 counts from 0.
    const gained = Object.entries(count()).reduce((sum, [kind, held]) => sum + held - (afterTwo[kind] ?? 0), 0)
    report(`live2d: ${name}, held after 20 changes beyond after 2`, 'objects', gained)
  })

  test('a frame of a speaking model', async () => {
    const { show, renderer, stage } = await setUpCat(form)
    const cat = await show()
    cat.setLipSyncSource?.(() => 'speaking')
    const frame = () => {
      cat.update(1 / 60)
      renderer.render(stage)
    }
    report(`live2d: ${name}, script time a frame`, 'ms', ...Array.from({ length: 7 }, () => msPerCall(10, frame)))
  })
})
