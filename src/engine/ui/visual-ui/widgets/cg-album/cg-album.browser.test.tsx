import { createDeferred, type Deferred } from '@engine/base/deferred'
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import type { VisualUIProps } from '@engine/types/visual-ui'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { describe, expect, test, vi } from 'vitest'
// Fetched here, because a development server takes seconds to answer the first step of an album.
import './transition/transition-player'

const PICTURES = ['#ff0000', '#00ff00', '#0000ff'].map(
  (color) =>
    `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="40" height="20"><rect width="40" height="20" fill="${color}"/></svg>`)}`,
)
const SCENES = ['station', 'cliff', 'beam'].map((sceneId) => ({ sceneId, layers: [{ assetPath: `${sceneId}.webp` }] }))

function openAlbum(entry: object, props: VisualUIProps = {}, services: Partial<VisualUIRuntimeServices> = {}) {
  const page = mountTestPage([element('album', 'cg-album', { props: { source: 'ext:album', ...props } })], {
    variables: { album: [{ entryId: 'a', title: '图集', ...entry }] },
    services,
    size: { width: 400, height: 200 },
  })
  const album = page.find('[data-visual-ui-cg-album]')
  const frames = () =>
    [...album.querySelectorAll<HTMLElement>('[data-cg-frame]')].map(
      ({ dataset, style, firstElementChild }) =>
        `${dataset.cgFrame} ${dataset.cgScene ?? PICTURES.indexOf(firstElementChild?.getAttribute('src') ?? '')} ${style.opacity}`,
    )
  return {
    ...page,
    album,
    frames,
    next: () => page.click(album),
    show: (...expected: string[]) => expect.poll(frames).toEqual(expected),
  }
}

describe('an image album', () => {
  test('turns by click and arrow keys, round in both directions', async () => {
    const { album, next, show, act } = openAlbum({ images: PICTURES }, { transition: 'cut' })
    next()
    await show('current 1 1')
    const back = () => act(() => album.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowLeft', bubbles: true })))
    back()
    back()
    await show('current 2 1')
  })

  test('ends quick steps on the last picture, with one more transition', async () => {
    const { album, next, show, frames } = openAlbum({ images: PICTURES }, { transitionMs: 500 })
    next()
    await show('previous 0 1', 'current 1 0')
    const turns: string[][] = []
    new MutationObserver(() => turns.push(frames())).observe(album, { subtree: true, childList: true })
    next()
    next()
    next()
    next()
    await show('current 2 1')
    expect(turns.filter((shown) => shown.length > 1).flat()).not.toContain('current 0 0')
  })

  test('stays on its picture when the next one is missing', async () => {
    const { next, show, frames } = openAlbum({ images: [PICTURES[0], 'data:image/png,broken', PICTURES[2]] })
    next()
    await new Promise((resolve) => setTimeout(resolve, 100))
    expect(frames()).toEqual(['current 0 1'])
    next()
    await show('current 2 1')
  })

  test('shows the placeholder for a missing first picture, and turns to the next', async () => {
    const { album, next, show } = openAlbum({ images: ['data:image/png,broken', PICTURES[1]] }, { transitionMs: 60 })
    await expect.poll(() => album.querySelector('[role="img"]')?.getAttribute('aria-label')).toBe('图集')
    next()
    await show('current 1 1')
  })

  test('shows a first picture that failed once when it comes back to it', async () => {
    const { find, act, next, show } = openAlbum({ images: PICTURES.slice(0, 2) }, { transition: 'cut' })
    act(() => find('[data-cg-frame] img').dispatchEvent(new Event('error')))
    await show('current -1 1')
    next()
    await show('current 1 1')
    next()
    await show('current 0 1')
  })

  test('of one picture is no button', () => {
    expect(openAlbum({ images: PICTURES.slice(0, 1) }).album.getAttribute('role')).toBeNull()
  })
})

describe('a scene album', () => {
  function scenesOnDemand() {
    const mounts = new Map<string, Deferred<{ dispose(): void } | Error>>()
    const disposed: string[] = []
    const mountGalleryScene = vi.fn<NonNullable<VisualUIRuntimeServices['mountGalleryScene']>>((_, layers) => {
      const mounting = createDeferred<{ dispose(): void } | Error>()
      mounts.set(JSON.stringify(layers), mounting)
      return mounting.promise.then((scene) => {
        if (scene instanceof Error) throw scene
        return scene
      })
    })
    const find = (sceneId: string) => mounts.get(JSON.stringify([{ assetPath: `${sceneId}.webp` }]))
    return {
      services: { mountGalleryScene },
      disposed,
      finish: (sceneId: string) => find(sceneId)?.resolve({ dispose: () => disposed.push(sceneId) }),
      fail: (sceneId: string) => find(sceneId)?.resolve(new Error('lost')),
    }
  }

  test('draws the next scene out of sight, turns to it and releases the old one', async () => {
    const stage = scenesOnDemand()
    const { next, show, unmount } = openAlbum({ scenes: SCENES }, { transition: 'cut' }, stage.services)
    stage.finish('station')
    next()
    await show('current station 1', 'pending cliff 0')
    stage.finish('cliff')
    await show('current cliff 1')
    await expect.poll(() => stage.disposed).toEqual(['station'])
    unmount()
    expect(stage.disposed).toEqual(['station', 'cliff'])
  })

  test('drops a scene that comes too late, and never prepares two', async () => {
    const stage = scenesOnDemand()
    const { next, show } = openAlbum({ scenes: SCENES }, { transition: 'cut' }, stage.services)
    stage.finish('station')
    next()
    next()
    await show('current station 1', 'pending beam 0')
    stage.finish('cliff')
    await expect.poll(() => stage.disposed).toEqual(['cliff'])
  })

  test('stays where it is when a scene fails, and goes on from there', async () => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
    const stage = scenesOnDemand()
    const { next, show } = openAlbum({ scenes: SCENES }, { transition: 'cut' }, stage.services)
    stage.finish('station')
    next()
    stage.fail('cliff')
    await show('current station 1')
    expect(warn).toHaveBeenCalledWith('[gallery] 场景图集加载失败', expect.any(Error))
    next()
    await show('current station 1', 'pending beam 0')
  })

  test('says so when its first scene cannot be drawn', async () => {
    vi.spyOn(console, 'warn').mockImplementation(() => {})
    const stage = scenesOnDemand()
    const { album, find } = openAlbum({ scenes: SCENES }, {}, stage.services)
    await expect.poll(() => stage.services.mountGalleryScene.mock.calls.length).toBe(1)
    stage.fail('station')
    await expect.poll(() => album.textContent).toBe('场景加载失败')
    // Inherited, it would be black, and the opened picture lies on black.
    expect(getComputedStyle(find('[role="alert"]')).color).toBe('rgb(232, 231, 221)')
  })
})
