/*
 * Runs in a real browser, since dragging a slider needs true layout. The first test drives the
 * controller that `onRegister` attaches to a settings document; the rest draw the view through
 * `openSettings` and record in `written` what it tries to store.
 */
import { fake } from '@engine/testing/fakes/fake'
import { muteConsole } from '@engine/testing/probes/console'
import type { ConfigAPI, VisualUIHandle } from '@qev-studio/sdk'
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { drawView, fakeContext } from '../testing/shell-context'
import { SettingsScreen } from './settings-screen'

test.each([
  [true, []],
  [false, ['display-card', 'display-label', 'display-switch', 'display-symbol']],
])('full screen is possible: %s. The controller hides %o, and resets on a click', async (canFullscreen, expected) => {
  const errors = muteConsole('error')
  const hidden: string[] = []
  const failure = new Error('broken')
  // A project's own page, which lacks one of the ids.
  const page = fake<VisualUIHandle>({
    get: (refId) =>
      refId === 'display-title'
        ? undefined
        : fake({
            setHidden: () => hidden.push(refId),
            on(event, listener) {
              // Clicks as soon as the controller subscribes, so the rejected reset is logged
              // without a drawn button.
              if (refId === 'reset-btn' && event === 'click') listener()
              return () => {}
            },
          }),
  })
  SettingsScreen.onRegister(
    fakeContext({
      game: fake({ window: fake({ canFullscreen: () => canFullscreen }) }),
      config: fake({ reset: () => Promise.reject(failure) }),
      visualUI: fake({
        onOpen(name, listener) {
          if (name === '@qev.internal.default-shell/settings-screen') listener(page)
          return () => {}
        },
      }),
    }),
  )
  // `display-title` is absent from the page and so from this list: a missing element must not stop
  // the ones after it from being hidden.
  expect(hidden).toEqual(expected)
  await expect.poll(() => errors.mock.calls).toEqual([['[settings-screen] 恢复默认设置失败', failure]])
})

function openSettings(options: Record<string, unknown>, { canFullscreen = true, allowReset = true } = {}) {
  const written = vi.fn()
  const config = fake<ConfigAPI>({ get: vi.fn().mockImplementation((key) => options[key]) })
  // Backed by React state, so a written value also shows up in the view as it would with the real
  // config. Full-screen writes go to the same spy but without a key, which is why `[true]` stands
  // alone further down.
  config.useValue = (key) => {
    const [value, setValue] = useState(config.get(key))
    return [
      value,
      (next) => {
        written(key, next)
        setValue(next)
      },
    ]
  }
  const window = {
    canFullscreen: () => canFullscreen,
    useFullscreen: (): [boolean, (on: boolean) => void] => [false, written],
  }
  const context = fakeContext({ config, game: fake({ window: fake(window) }) }, { allowReset })
  return { ...drawView(new SettingsScreen({}).render(), context), written }
}

// Volume and speed treat odd values differently. Numbers are rounded and held to 0 to 100 for
// both, but the text ' 72 ' gives volume 0 and speed 72, and infinity gives volume 0 and the
// default speed 50.
test.each([
  [undefined, '100', '50'],
  [130, '100', '100'],
  [-5, '0', '0'],
  [49.5, '50', '50'],
  [' 72 ', '0', '72'],
  ['', '0', '50'],
  [Number.POSITIVE_INFINITY, '0', '50'],
])('a stored %o shows as the volume %s and the speed %s', (stored, volume, speed) => {
  const { texts } = openSettings({ masterVolume: stored, textSpeed: stored })
  // Only the first and fifth numbers are stored here; the other four show their defaults.
  expect(texts('.qev-settings-number')).toEqual([volume, '100', '100', '100', speed, '50'])
})

test('the display section and the reset button show only where they are allowed', () => {
  const { texts } = openSettings({}, { canFullscreen: false, allowReset: false })
  expect(texts('h3, .qev-pill-button')).toEqual(['音量', '文本与播放'])
})

test('segments write their value, also when it is the current one, and the switch its opposite', () => {
  // The stored 1 is no boolean but counts as on, so the switch writes false.
  const { button, written } = openSettings({ stopVoiceOnNextDialogue: 1 })
  for (const label of ['只跳已读', '全部跳过', '切换对话停止上句语音', '全屏']) button(label).click()
  expect(written.mock.calls).toEqual([
    ['skipMode', 'read'],
    ['skipMode', 'all'],
    ['stopVoiceOnNextDialogue', false],
    [true],
  ])
})

test('a slider follows a drag beyond its box, and no longer once it is let go', async () => {
  const { find, host, written } = openSettings({})
  // Scaled, the host takes up 350 by 315 px. A slider that mixed scaled and unscaled lengths would
  // miss the expected values.
  host.style.cssText = 'position: fixed; width: 1000px; height: 900px; transform: scale(0.35); transform-origin: 0 0'
  const slider = find('.qev-slider')
  await userEvent.dragAndDrop(slider, find('.qev-settings-label'))
  await userEvent.hover(slider)
  // The drag starts at the slider's middle, and a precision of -1 allows a difference of less than
  // 5.
  expect(written.mock.calls[0]).toEqual(['masterVolume', expect.closeTo(50, -1)])
  // The drag ends on the label, beyond the low end, which gives 0. Had the slider still been
  // listening, the hover afterwards would have written about 50 again.
  expect(written).toHaveBeenLastCalledWith('masterVolume', 0)
})
