/*
 * Mounts the title screen's view over a fake context and checks its labels and what its buttons
 * call. The fakes for `ui`, `system` and `game` write into one `calls` list, so a test sees both
 * the calls and their order.
 */
import { fake } from '@engine/testing/fakes/fake'
import { INTERNAL_SYSTEM_SLOT } from '@qev-studio/sdk'
import { expect, test } from 'vitest'
import { drawView, fakeContext } from '../testing/shell-context'
import { TitleScreen } from './title-screen'

function openTitle(stored?: Record<string, unknown>) {
  const calls: unknown[][] = []
  const record =
    (name: string) =>
    async (...args: unknown[]) =>
      void calls.push([name, ...args])
  const context = fakeContext(
    {
      ui: fake({ hide: record('hide') }),
      system: fake({ invoke: record('invoke') }),
      game: fake({ exit: record('exit') }),
    },
    stored,
  )
  return { ...drawView(new TitleScreen({}).render(), context), calls }
}

// A blank label and the number 7 fall back to the defaults, and ` 继续 ` is trimmed. With the
// gallery hidden, settings moves up to 03.
test('stored labels count unless they are blank or no text, and the items are numbered as shown', () => {
  const { texts } = openTitle({ showGallery: false, startLabel: '  ', loadLabel: ' 继续 ', exitLabel: 7 })
  expect(texts('button')).toEqual(['01开始游戏', '02继续', '03设置', '04退出'])
})

const { Load, Gallery, Settings } = INTERNAL_SYSTEM_SLOT
test.each([
  ['开始游戏', ['hide', 'title-screen'], 'false'],
  ['读取存档', ['invoke', Load, { mode: 'load', source: 'title' }, { modal: false }], 'true'],
  ['鉴赏', ['invoke', Gallery, undefined, { modal: false }], 'true'],
  ['设置', ['invoke', Settings, undefined, { modal: false }], 'true'],
  ['退出', ['exit'], 'false'],
])('%s', async (label, call, staysShown) => {
  const { button, find, calls } = openTitle()
  // Waits until the view has marked itself as shown, so that a later `false` can only come from
  // the click.
  await expect.poll(() => find('.qev-title').dataset.shown).toBe('true')
  button(label).click()
  await expect.poll(() => calls).toEqual([call])
  expect(find('.qev-title').dataset.shown).toBe(staysShown)
})
