/*
 * Draws the gallery screen against a faked SDK context and checks the order of its cards, how it
 * closes and what happens to rendered scenes. openGallery builds the context and returns the spies
 * with a few helpers. The scene renderer hands out a promise that a test settles itself, so a
 * scene can arrive before or after its view is closed.
 */
import { createDeferred } from '@engine/base/deferred'
import { fake } from '@engine/testing/fakes/fake'
import { muteConsole } from '@engine/testing/probes/console'
import type { SceneRenderAPI } from '@qev-studio/sdk'
import { flushSync } from 'react-dom'
import { expect, test, vi } from 'vitest'
import { GalleryScreen } from '../gallery-screen/gallery-screen'
import { manifest } from '../manifest'
import { drawView, fakeContext } from '../testing/shell-context'

const scene = (id: string, title = id) => ({ entryId: id, sceneId: id, title, layers: [{ assetPath: `${id}.png` }] })
const lighting = { ambient: 0.2 }
/**
 * The last entry has no layers, and the expected cards below leave it out.
 */
const SHARED = [scene('gate'), { ...scene('tower'), lighting }, { ...scene('bad'), layers: [] }]
/**
 * No unlocked list holds "pier", so it stands for a configured entry that is still locked.
 */
const ORDER = [{ entryId: 'pier' }, { entryId: 'tower' }]

/**
 * "gate" is in both lists under different titles; the shared title is the one expected on the
 * card.
 */
const UNLOCKED = { unlockedShared: SHARED, unlockedSlot: [scene('gate', 'Again'), scene('hill')] }

function openGallery(unlocked: Record<string, unknown> = UNLOCKED, cgOrder?: unknown) {
  const hide = vi.fn(async () => {})
  const rendered = createDeferred<{ dispose(): void }>()
  const mount = vi.fn<SceneRenderAPI['mount']>(() => rendered.promise)
  const dispose = vi.fn()
  // The screen asks for variables as the manifest id, a dot and a key. Cutting off the id's length
  // plus one leaves the key, such as unlockedShared.
  const context = fakeContext(
    {
      ui: fake({ hide }),
      variables: fake({ useValue: (name) => [unlocked[name.slice(manifest.id.length + 1)], () => {}] }),
      asset: fake({ resolve: (path) => ({ url: `/assets/${path}` }) }),
      sceneRender: fake({ mount }),
    },
    { cgOrder },
  )
  const view = drawView(new GalleryScreen({}).render(), context)
  return {
    ...view,
    hide,
    mount,
    dispose,
    finishRender: () => rendered.resolve({ dispose }),
    // flushSync commits the update before the next statement, so the full view can be queried
    // right after the click.
    open: (title: string) => flushSync(() => view.button(title).click()),
    isFullViewOpen: () => view.all('.qev-gallery-full').length > 0,
  }
}

/**
 * The events are sent to a heading and must bubble to reach the handlers on ancestors and on the
 * window.
 */
const anywhere = { bubbles: true, cancelable: true }
const escapeKey = () => new KeyboardEvent('keydown', { key: 'Escape', ...anywhere })

test('the cards follow the configured order, and a missing entry keeps its place', () => {
  // "pier" and "tower" come first as configured, then the unlocked entries that the order does not
  // name.
  const { all, texts, find } = openGallery(UNLOCKED, ORDER)
  expect(all('.qev-gallery-tile').map((tile) => tile.getAttribute('aria-label'))).toEqual([
    '???',
    'tower',
    'gate',
    'hill',
  ])
  expect(texts('.qev-header-count')).toEqual(['4 张'])
  expect(find('img').getAttribute('src')).toBe('/assets/tower.png')
})

test('an empty gallery says so', () => {
  const { texts } = openGallery({})
  expect(texts('.qev-header-count, .qev-gallery-empty')).toEqual(['0 张', '还没有解锁任何鉴赏内容'])
})

test.each([
  ['Escape', escapeKey],
  ['a middle click', () => new MouseEvent('auxclick', { button: 1, ...anywhere })],
  ['a right click', () => new MouseEvent('contextmenu', anywhere)],
])('%s closes the opened picture first, and then the screen', async (_, event) => {
  const { open, find, hide, isFullViewOpen, finishRender, dispose, mount } = openGallery()
  open('tower')
  finishRender()
  expect(mount.mock.calls).toEqual([
    [find('.qev-gallery-scene'), SHARED[1]?.layers, expect.objectContaining({ displayType: 'cover', lighting })],
  ])
  // The first event goes to a heading inside the full view. It must close that view alone, which
  // the untouched hide spy confirms.
  flushSync(() => find('h3').dispatchEvent(event()))
  await expect.poll(isFullViewOpen).toBe(false)
  await expect.poll(() => dispose.mock.calls.length).toBe(1)
  expect(hide).not.toHaveBeenCalled()
  // With the full view gone, the same kind of event now closes the whole screen.
  flushSync(() => find('h2').dispatchEvent(event()))
  await expect.poll(() => hide.mock.calls).toEqual([['gallery-screen']])
})

test('a picture that arrives after its view was closed is given back', async () => {
  const { open, find, isFullViewOpen, finishRender, dispose } = openGallery()
  open('gate')
  find('h3').dispatchEvent(escapeKey())
  await expect.poll(isFullViewOpen).toBe(false)
  // The render settles only after the unmount has aborted it, so the scene must be disposed of on
  // arrival.
  finishRender()
  await expect.poll(() => dispose.mock.calls.length).toBe(1)
})

test('a scene that cannot be drawn says why', async () => {
  const error = muteConsole('error')
  const { open, texts, mount } = openGallery()
  // Set before the entry is opened, because the view calls mount as soon as it appears.
  mount.mockRejectedValue(new Error('no picture'))
  open('gate')
  await expect.poll(() => texts('.qev-gallery-render p')).toEqual(['场景渲染失败:no picture'])
  expect(error).toHaveBeenCalledOnce()
})
