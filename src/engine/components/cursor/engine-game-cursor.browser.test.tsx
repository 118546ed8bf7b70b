/*
 * Checks the game's cursor from the outside, through a button's computed style and the box of the
 * drawn overlay. The tests start a view with launch, set a cursor on the engine and read the
 * result. What setCursor does at once is asserted directly, while anything that waits for an image
 * is polled. Pictures are 48 px at the source and 24 px on show, so hotspots halve: 10, 6 becomes
 * 5, 3.
 */
import * as recipes from '@engine/content/display/cursor-recipes'
import { fake } from '@engine/testing/fakes/fake'
import { muteConsole } from '@engine/testing/probes/console'
import { mount } from '@engine/testing/rigs/mount'
import { createTestEngine } from '@engine/testing/test-engine'
import { expect, test, vi } from 'vitest'
import { EngineGameCursor } from './engine-game-cursor'

const QUILL = { mode: 'custom', image: 'quill.png', hotspot: { x: 10, y: 6 }, fallback: 'pointer' }

/** A game view with one button that insists on its own cursor. Every picture but "missing.png" is 48 px square. */
function launch() {
  const picture = Object.assign(document.createElement('canvas'), { width: 48, height: 48 }).toDataURL()
  // The address for missing.png carries no image data, so that load fails.
  const toDataURL = vi.fn(async (path: string) => (path === 'missing.png' ? 'data:image/png;base64,' : picture))
  const getURL = (path: string) => (path === '/quill.png' ? picture : path)
  const { engine } = createTestEngine({ parts: { AssetsServerSystem: () => fake({ toDataURL, getURL }) } })
  const { find } = mount(
    <div data-qev-engine-cursor-root={engine.getCursorScopeId()}>
      <EngineGameCursor engine={engine} />
      <button type="button" style={{ cursor: 'help' }} />
    </div>,
  )
  const button = find('button')
  // A leave goes to the root itself, where the overlay listens for it; other events start at the
  // button, so their path crosses an element with its own cursor.
  const point = (type: string, clientX = 0, clientY = 0) =>
    (type === 'pointerleave' ? find('div') : button).dispatchEvent(
      new PointerEvent(type, { bubbles: true, clientX, clientY }),
    )
  const cursor = () => getComputedStyle(button).cursor.replace(/url\("data:image\/png[^"]+"\)/, 'IMAGE')
  return { engine, toDataURL, button, point, cursor }
}

const overlay = () => document.querySelector<HTMLElement>('[data-cursor-active]')

// System mode writes no rules, so the button's own cursor shows. A hotspot of 99 scales to 50 and
// is clamped to 23, the last pixel of 24. In the CSS row the missing image drops out of the list.
test.each([
  [{ mode: 'system' }, 'help', 'help'],
  [{ mode: 'hidden' }, 'none', 'none'],
  [QUILL, 'pointer', 'IMAGE 5 3, pointer'],
  [{ ...QUILL, hotspot: { x: 99, y: 99 } }, 'pointer', 'IMAGE 23 23, pointer'],
  [{ ...QUILL, image: '/quill.png' }, 'pointer', 'IMAGE 5 3, pointer'],
  [{ mode: 'css', css: 'url(missing.png) 2 2, url(quill.png) 8 8, wait' }, 'wait', 'IMAGE 4 4, wait'],
])('the cursor %j over a button is %j, and %j once its images have loaded', async (settings, atOnce, loaded) => {
  muteConsole('warn')
  const { engine, cursor } = launch()
  engine.setCursor(settings)
  expect(cursor()).toBe(atOnce)
  await expect.poll(cursor).toBe(loaded)
})

// As a custom image this path would resolve to the picture through getURL. In CSS it is loaded
// unchanged, and the warning names it.
test('in a CSS value an address from the root of the page stays as it is', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  launch().engine.setCursor({ mode: 'css', css: 'url(/quill.png), wait' })
  await expect.poll(() => warn.mock.calls.join()).toContain('光标图片加载失败: /quill.png')
})

test('an image is loaded again when the same cursor is set again, but not for a new hotspot', async () => {
  const { engine, cursor, toDataURL } = launch()
  engine.setCursor(QUILL)
  await expect.poll(cursor).toContain('IMAGE')
  const moved = { ...QUILL, hotspot: { x: 2, y: 2 } }
  engine.setCursor(moved)
  // No polling is needed: a hotspot is not part of an image request, so the loaded picture is
  // reused. Only the repeat below loads again, which makes two loads.
  expect(cursor()).toBe('IMAGE 1 1, pointer')
  engine.setCursor(moved)
  expect(toDataURL).toHaveBeenCalledTimes(2)
})

test.each(Object.entries(recipes))('%s follows the pointer, and leaves the page as it found it', (_, css) => {
  const { engine, button, point, cursor } = launch()
  button.style.setProperty('cursor', 'help', 'important')
  engine.setCursor({ mode: 'css', css, cssImageSize: { width: 32, height: 32 } })
  expect(overlay()?.checkVisibility({ visibilityProperty: true })).toBe(false)

  point('pointermove', 50, 40)
  expect(overlay()?.checkVisibility({ visibilityProperty: true })).toBe(true)
  // Drawn effects have their hotspot at 2, 2, so the box starts at 50 - 2 and 40 - 2.
  expect(overlay()?.getBoundingClientRect()).toMatchObject({ x: 48, y: 38, width: 32, height: 32 })
  expect(overlay()?.shadowRoot?.querySelector('span')?.offsetWidth).toBe(30)
  expect([cursor(), getComputedStyle(document.body).cursor]).toEqual(['none', 'none'])

  point('pointerleave')
  expect([overlay()?.dataset.cursorActive, getComputedStyle(document.body).cursor]).toEqual(['false', 'auto'])

  // Leaving hid the overlay but kept the button's overwritten cursor; unmounting is what restores
  // it.
  engine.setCursor({ mode: 'system' })
  expect([overlay(), button.style.cssText]).toEqual([null, 'cursor: help !important;'])
})

test('under the desktop shell on macOS the page draws an image cursor, and the shell hides its own meanwhile', async () => {
  const sent: unknown[] = []
  let reset = () => {}
  const ipc = {
    send: (_channel: string, { hidden }: { hidden: boolean }) => sent.push(hidden),
    on: (_channel: string, listener: () => void) => {
      reset = listener
      return () => {}
    },
  }
  vi.stubGlobal('navigator', { platform: 'MacIntel', userAgent: 'QEVDesktopShell/1' })
  vi.stubGlobal('__QEV_DESKTOP__', { ipc })
  const { engine, point } = launch()
  engine.setCursor(QUILL)
  await expect.poll(() => overlay()?.tagName).toBe('IMG')

  for (const type of ['pointermove', 'pointermove', 'pointerdown', 'pointerleave', 'pointermove']) point(type, 20, 20)
  // The first move sends true, the second nothing, the press true again, the leave false and the
  // return true.
  expect(sent.splice(0)).toEqual([true, true, false, true])
  expect(overlay()?.getBoundingClientRect()).toMatchObject({ x: 15, y: 17, width: 24 })
  // A reset drops the hold, so the next leave sends nothing. The move after it sends true, and
  // unmounting sends false.
  reset()
  for (const type of ['pointerleave', 'pointermove']) point(type)
  engine.setCursor({})
  expect(sent).toEqual([true, false])
})
