import { QEVEventEmitter } from '@engine/base/event-emitter'
import { mount } from '@engine/testing/rigs/mount'
import type { DialogueEvents } from '@engine/types/dialogue'
import { ContentUIStatus } from '@engine/types/kinds'
import type { WaitCursorAppearance, WaitCursorLayout } from '@engine/types/slot-styles'
import type { ComponentProps } from 'react'
import { expect, test, vi } from 'vitest'
import { DialogueWaitCursor } from './dialogue-wait-cursor'

const { Typing, Wait, WaitingForInput, Destroyed } = ContentUIStatus
const layout: WaitCursorLayout = {
  visible: true,
  placement: 'anchored',
  position: 'bottom-right',
  offset: ['-10px', '-10%'],
}
const appearance: WaitCursorAppearance = {
  source: 'builtin',
  icon_asset_id: '',
  shape: 'dot',
  size: 20,
  animation: 'pulse',
  duration_ms: 50,
  primary_color: '',
  accent_color: 'red',
}
const legacy: WaitCursorAppearance = { ...appearance, source: 'legacy' }
const layerRect = { x: 5, y: 6, width: 40, height: 20 }
const CURSOR = '.wait-for-icon, .dialogue-wait-cursor'

const cursor = (props: Partial<ComponentProps<typeof DialogueWaitCursor>>) => (
  <DialogueWaitCursor
    layout={layout}
    status={WaitingForInput}
    boxPosition={{ x: 30, y: 100 }}
    boxSize={{ width: 300, height: 100 }}
    {...props}
  />
)

class FakeController extends QEVEventEmitter<DialogueEvents> {
  phase?: string
  status: ContentUIStatus = Typing
  segment: HTMLElement | null = null
  targets = new Map<HTMLElement, () => boolean>()
  enterDialogueMotionTarget = vi.fn()
  getDialoguePresentationSnapshot = () => (this.phase ? { phase: this.phase } : null)
  getPresentedDialogueStatus = () => this.status
  getInlineWaitSegment = () => this.segment
  attachDialogueMotionElement(_: string, element: HTMLElement, isVisible: () => boolean) {
    this.targets.set(element, isVisible)
    return () => void this.targets.delete(element)
  }
}

test.each([
  ['no appearance', {}, '.wait-for-icon.show > .loader'],
  ['typing', { appearance, status: Typing }, '.dialogue-wait-cursor.hide'],
  ['a hidden box', { appearance: legacy, hidden: true }, '.wait-for-icon.hide'],
  ['a legacy source in a layer', { appearance: legacy, layerRect }, '.dialogue-wait-cursor__legacy'],
  [
    'a sized legacy source in the text',
    { appearance: { ...legacy, text_end_size: 9 }, inline: true },
    'span[data-typewriter-decoration] .dialogue-wait-cursor__legacy',
  ],
  ['auto mode while typing', { autoMode: true, status: Typing }, '.wait-for-icon.show > .auto-mode'],
  [
    'an auto appearance of its own',
    { autoMode: true, autoAppearance: { visible: true }, layout: { ...layout, visible: false } },
    '.dialogue-wait-cursor.show > .auto-mode',
  ],
  ['the text end while typing', { appearance, inline: true, status: Typing }, null],
  ['an invisible layout', { appearance, layout: { ...layout, visible: false } }, null],
  ['an invisible auto appearance', { autoMode: true, autoAppearance: { visible: false } }, null],
])('%s', (_, props, selector) => {
  expect(mount(cursor(props)).host.querySelector(selector ?? '*') !== null).toBe(selector !== null)
})

test.each([
  ['anchored', { appearance }, [300, 170, 20, 20]],
  ['in a layer', { appearance, layerRect }, [5, 6, 40, 20]],
  ['auto, centred in a layer', { autoMode: true, autoAppearance: { size: 4 }, layerRect }, [21, 12, 8, 8]],
  ['legacy', {}, [248, 164, 28, 28]],
  ['legacy auto, where the cursor of the layer begins', { autoMode: true, layerRect }, [5, 6, 80, 30]],
])('the place of a cursor: %s', (_, props, expected) => {
  const { offsetLeft, offsetTop, offsetWidth, offsetHeight } = mount(cursor(props)).find(CURSOR)
  expect([offsetLeft, offsetTop, offsetWidth, offsetHeight]).toEqual(expected)
})

test('an image that fails gives way to the shape until the icon changes', async () => {
  const withIcon = (icon_asset_id: string) => cursor({ appearance: { ...appearance, source: 'image', icon_asset_id } })
  const { draw, find } = mount(withIcon('data:image/png,broken'))
  await expect.poll(() => find(CURSOR).dataset.source).toBe('builtin')
  draw(withIcon('data:image/png,other'))
  expect(find(CURSOR).dataset.source).toBe('image')
})

test('a text-end cursor stands at an untimed wait, then at the end of the line', async () => {
  const controller = new FakeController()
  const line = (status: ContentUIStatus) => (
    <p>
      <span id="segment" />
      {cursor({ controller, appearance, inline: true, status })}
    </p>
  )
  const { host, draw, find } = mount(line(Wait))
  expect(host.querySelector(CURSOR)).toBeNull()

  controller.segment = find('#segment')
  controller.emit('inlineWait', controller.segment)
  await expect.poll(() => host.querySelector(CURSOR)?.parentElement?.id).toBe('segment')

  draw(line(WaitingForInput))
  expect(find(CURSOR).parentElement?.tagName).toBe('P')
})

test("under the box's own motion the cursor enters once when it is due, and stays through the exit", async () => {
  const controller = new FakeController()
  controller.phase = 'visible'
  const { draw, find } = mount(cursor({ controller, appearance, status: Typing }))
  const element = find(CURSOR)
  expect(controller.targets.get(element)?.()).toBe(false)

  controller.status = WaitingForInput
  draw(cursor({ controller, appearance }))
  controller.phase = 'exiting'
  draw(cursor({ controller, appearance, status: Destroyed, hidden: true }))
  expect(controller.enterDialogueMotionTarget.mock.calls).toEqual([['dialogue-wait-cursor', element]])
  expect(controller.targets.get(element)?.()).toBe(true)

  draw(null)
  expect(controller.targets.size).toBe(0)
  expect(controller.hasListeners('presentation')).toBe(false)
})
