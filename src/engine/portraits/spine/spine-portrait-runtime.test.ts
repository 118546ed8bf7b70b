import { catConfig, SPINE_PAGE, type SpineFiles, spineAssets } from '@engine/testing/fixtures/spine'
import type { SpinePortraitConfig, SpinePortraitRuntimeVersion } from '@engine/types/portrait'
import type { LipSyncSample } from '@engine/types/portrait-display'
import { describe, expect, onTestFinished, test, vi } from 'vitest'
import { catAtlas, catSkeleton } from '../../../../scripts/sample/models/spine-cat.mjs'
import { Spine38Figure } from './3-8/figure'
import { Spine43Figure } from './figure-4-3'
import { matchSpineAtlasPageTexture } from './files'
import { clearSpinePortraitRuntimeCache } from './skeleton-cache'
import { loadSpinePortraitDisplay } from './spine-portrait-runtime'
import type { SpineFigure } from './types'

const track = (animationName: string, loopDelay = 0) => [{ trackIndex: 2, animationName, loop: true, loopDelay }]

/** One bone, and one slot that shows the region "head" at 30 by 20. */
function binarySkeleton(version: SpinePortraitRuntimeVersion): Uint8Array {
  const text = (value: string) => [value.length + 1, ...Buffer.from(value)]
  const floats = (...values: number[]) =>
    values.flatMap((value) => [...new Uint8Array(Float32Array.of(value).buffer).reverse()])
  const none = (count: number) => Array<number>(count).fill(0)
  const white = [255, 255, 255, 255]
  const isOld = version === '3.8'
  const header = isOld
    ? [0, ...text('3.8.99'), ...floats(0, 0, 0, 0)]
    : [...none(8), ...text('4.3.0'), ...floats(0, 0, 0, 0, 1)]
  const bone = [...text('root'), ...floats(0, 0, 0, 1, 1, 0, 0), ...none(6)]
  const slot = [...text('face'), 0, ...white, ...white, 1, 0]
  const placement = floats(0, 0, 1, 1, 30, 20)
  const region = isOld ? [...none(3), ...floats(0), ...placement, ...white] : [0, ...placement]
  const sections = {
    nonessential: [0],
    strings: [1, ...text('head')],
    bones: [1, ...bone],
    slots: [1, ...slot],
    constraints: none(isOld ? 3 : 1),
    defaultSkin: [1, 0, 1, 1, ...region],
    skinsEventsAndAnimations: none(3),
  }
  return Uint8Array.from([...header, ...Object.values(sections).flat()])
}

describe.each(['3.8', '4.3'] as const)('version %s', (version) => {
  const cat = (changes?: Partial<SpinePortraitConfig>) => catConfig(version, changes)

  async function show(changes?: Partial<SpinePortraitConfig>, files?: SpineFiles) {
    const assets = spineAssets(version, files)
    const figureClass: { prototype: SpineFigure } = version === '3.8' ? Spine38Figure : Spine43Figure
    const updates = vi.spyOn(figureClass.prototype, 'update')
    const display = await loadSpinePortraitDisplay(cat(changes), assets.api)
    onTestFinished(() => display.destroy())
    const figure = updates.mock.contexts.at(-1) as SpineFigure
    let nowMs = 0
    vi.spyOn(performance, 'now').mockImplementation(() => nowMs)
    /** Plays frames of 20 ms, and returns whether the last one changed the picture. */
    const play = (ms: number, sample: LipSyncSample = null) => {
      display.setLipSyncSource?.(() => sample)
      let hasChanged: unknown
      for (let played = 0; played < ms; played += 20) {
        nowMs += 20
        hasChanged = display.update(0.02)
      }
      return hasChanged
    }
    /** The name under which the current skin holds what the mouth slot shows. */
    const mouth = () => {
      const shown = figure.skeleton.findSlot('mouth')?.getAttachment()
      return ['closed', 'a', 'i', 'o'].find((name) => figure.skeleton.getAttachment('mouth', name) === shown)
    }
    const playing = (index: number) => figure.state.tracks[index]?.animation?.name
    return { assets, display, tracks: figure.state.tracks, play, mouth, playing }
  }

  describe('loading', () => {
    const exportedAs = (spine?: string) => ({ 'cat.json': { ...catSkeleton(version), skeleton: { spine } } })
    const wrongVersion = version === '3.8' ? '当前模型配置使用 3.8 Runtime' : '当前仅支持 4.3.x'

    test.each<[Partial<SpinePortraitConfig>, SpineFiles, string]>([
      [{ textureAssetPaths: { other: SPINE_PAGE } }, {}, 'Spine atlas 页面“spine-cat.webp”没有绑定纹理资源'],
      [{ textureAssetPaths: { 'spine-cat.webp': 'lost.png' } }, {}, 'Spine atlas 页面“spine-cat.webp”纹理加载失败'],
      [{ skeletonAssetPath: 'lost.json' }, {}, '404 lost.json'],
      [{}, { 'cat.json': '{' }, `无法解析 Spine ${version} 骨骼数据：`],
      [{}, exportedAs('4.2.43'), `Spine 导出版本为 4.2.43，${wrongVersion}`],
      [{ animationName: 'fly' }, {}, 'Spine 动作“fly”不存在'],
      [{ skinName: 'green' }, {}, 'Spine 皮肤“green”不存在'],
      [{ additionalTracks: track('fly') }, {}, 'Spine 轨道 2 动作“fly”不存在'],
    ])('a failure says why, and leaves nothing behind (%#)', async (changes, files, message) => {
      const assets = spineAssets(version, files)
      assets.pictures.remove('lost.png')
      const failure = await loadSpinePortraitDisplay(cat(changes), assets.api).catch((error: Error) => error.message)
      expect(String(failure).slice(0, message.length)).toBe(message)
      expect(assets.pictures.unreleased()).toEqual([])
      expect(assets.disposers.size).toBe(0)
    })

    test('a skeleton that names no version is accepted, and stands on its origin', async () => {
      const { x, y, width, height } = (await show({}, exportedAs())).display.bounds
      expect([x < -150, x + width > 200, y < -600, Math.abs(y + height) < 1]).toEqual([true, true, true, true])
    })

    test('a binary skeleton is read', async () => {
      const path = 'tiny.SKEL?v=2'
      const bare = { skeletonAssetPath: path, animationName: '', skinName: undefined }
      const { display } = await show(bare, { [path]: binarySkeleton(version) })
      expect(Object.values(display.bounds).map(Math.round)).toEqual([-15, -10, 30, 20])
    })

    test('a page is leased at full size, and as premultiplied when the atlas says so', async () => {
      const { assets } = await show({}, { 'cat.atlas': catAtlas(version).replace('filter:', 'pma: true\nfilter:') })
      expect(assets.acquireTexture.mock.calls).toEqual([
        [SPINE_PAGE, { maxTextureSizeCompatibility: false, premultipliedAlpha: true }],
      ])
    })

    test('displays share their files until the last one goes', async () => {
      const assets = spineAssets(version)
      const load = (skinName: string) => loadSpinePortraitDisplay(cat({ skinName }), assets.api)
      const [first, second] = await Promise.all([load('blue'), load('red')])
      first.destroy()
      first.destroy()
      expect(assets.pictures.unreleased()).toEqual([SPINE_PAGE])
      second.destroy()
      expect(assets.pictures.unreleased()).toEqual([])
      expect(assets.acquireTexture).toHaveBeenCalledOnce()
      ;(await load('blue')).destroy()
      expect(assets.acquireTexture).toHaveBeenCalledTimes(2)
    })

    test('the end of the assets server fails a pending load at once, and every later one', async () => {
      const assets = spineAssets(version)
      const arrive = assets.pictures.delay(SPINE_PAGE)
      const pending = loadSpinePortraitDisplay(cat(), assets.api)
      await vi.waitUntil(() => assets.acquireTexture.mock.calls.length > 0, { timeout: 30_000 })
      assets.destroy()
      await expect(pending).rejects.toThrow('Spine 资源缓存已释放')
      arrive()
      await expect(loadSpinePortraitDisplay(cat(), assets.api)).rejects.toThrow('AssetsSystem 已销毁')
      await expect.poll(() => assets.pictures.unreleased()).toEqual([])
    })

    test('clearing the cache of one assets server spares the others', async () => {
      const [cleared, spared] = [(await show()).assets, (await show()).assets]
      clearSpinePortraitRuntimeCache(cleared.api)
      expect([cleared.pictures.unreleased(), spared.pictures.unreleased()]).toEqual([[], [SPINE_PAGE]])
      clearSpinePortraitRuntimeCache()
      expect(spared.pictures.unreleased()).toEqual([])
    })
  })

  describe('playback', () => {
    test('a delayed loop plays, rests without asking to be drawn, and starts again', async () => {
      const { play, tracks } = await show({ animationName: '', additionalTracks: track('blink', 2) })
      expect(play(240)).toBe(true)
      expect(play(1960)).toBe(false)
      expect(play(100)).toBe(true)
      expect(tracks[2]?.trackTime).toBeLessThan(0.1)
    })

    test('a new skin leaves the animation running; a restart rewinds it', async () => {
      const { display, play, tracks } = await show()
      play(500)
      expect(display.updateSpinePresentation?.(cat({ skinName: 'red' }))).toBe(true)
      expect(tracks[0]?.trackTime).toBeCloseTo(0.5)
      expect(display.restartSpinePlayback?.(cat())).toBe(true)
      expect(tracks[0]?.trackTime).toBe(0)
    })

    test('without a skin the coat and cap go, and the bounds follow', async () => {
      const { display, mouth } = await show()
      const before = display.bounds
      expect(display.updateSpinePresentation?.(cat({ skinName: undefined }))).toBe(true)
      expect(display.bounds.height).toBeLessThan(before.height)
      display.updateSpinePresentation?.(cat())
      expect([display.bounds, mouth()]).toEqual([before, 'closed'])
    })

    test.each([{ skinName: 'green' }, { additionalTracks: track('fly') }, { atlasAssetPath: 'other.atlas' }])(
      '%j is refused, and nothing changes',
      async (changes) => {
        const { display, playing } = await show()
        expect(display.updateSpinePresentation?.(cat({ animationName: 'wave', ...changes }))).toBe(false)
        expect(playing(0)).toBe('idle')
      },
    )

    test.each([
      [undefined, '<empty>'],
      [0, undefined],
    ])('with a mix of %s, a track that is no longer wanted becomes %s', async (defaultMixDuration, left) => {
      const { display, play, playing } = await show({ additionalTracks: track('blink') })
      play(20)
      display.updateSpinePresentation?.(cat({ defaultMixDuration }))
      expect(playing(2)).toBe(left)
    })
  })

  describe('the mouth', () => {
    const say = (shape: 'a' | 'i' | 'u' | 'e', openness = 1) => ({ shape, openness })

    test('is found by its slot, ignores flicker, borrows a like vowel, and shuts with the voice', async () => {
      const { play, mouth } = await show({ animationName: '' })
      const mouthAfter = (ms: number, sample: LipSyncSample) => [play(ms, sample), mouth()]
      play(20)
      expect(mouthAfter(20, say('a'))).toEqual([true, 'a'])
      expect(mouthAfter(40, say('i'))).toEqual([false, 'a'])
      expect(mouthAfter(20, say('a'))).toEqual([false, 'a'])
      expect(mouthAfter(60, say('u'))).toEqual([true, 'o'])
      expect(mouthAfter(20, null)).toEqual([true, 'closed'])
    })

    test('flaps under a voice of unknown loudness', async () => {
      const { play, mouth } = await show()
      expect([100, 120, 120].map((ms) => play(ms, 'speaking') && mouth())).toEqual(['closed', 'a', 'closed'])
    })

    test('is the new skin’s after a change in mid-line', async () => {
      const { display, play, mouth } = await show()
      play(100, say('a'))
      display.updateSpinePresentation?.(cat({ skinName: 'red' }))
      expect(mouth()).toBe('a')
      play(20)
      expect(mouth()).toBe('closed')
    })

    test('speaks in a skin that has mouths, after one that has none', async () => {
      const { display, play, mouth } = await show({ skinName: undefined })
      display.updateSpinePresentation?.(cat())
      play(20, say('i'))
      expect(mouth()).toBe('i')
    })

    test('plays an animation for each shape, on a track that playback leaves alone', async () => {
      const lipSync = { mode: 'animation', animations: { a: 'mouth/a', i: 'mouth/i', e: 'lost' } } as const
      const { display, play, mouth, playing } = await show({ lipSync })
      play(100, say('e'))
      display.updateSpinePresentation?.(cat({ lipSync, animationName: 'wave' }))
      expect([playing(0), playing(32), mouth()]).toEqual(['wave', 'mouth/i', 'i'])
      play(300)
      expect([playing(32), mouth()]).toEqual([undefined, 'closed'])
    })

    test('holds an open animation at the openness', async () => {
      const { play, tracks, mouth } = await show({
        lipSync: { mode: 'animation', animations: {}, openAnimationName: 'talk' },
      })
      play(400, say('a', 0.5))
      expect(tracks[32]?.trackTime).toBeCloseTo(0.5)
      expect(mouth()).toBe('a')
    })

    test.each<SpinePortraitConfig['lipSync']>([
      { enabled: false },
      { mode: 'slot', slotName: 'beak', attachments: { a: 'a' } },
      { mode: 'animation', animations: {}, openAnimationName: 'lost' },
    ])('stays shut under %j', async (lipSync) => {
      const { display, play, mouth } = await show()
      play(100, say('a'))
      display.updateSpinePresentation?.(cat({ lipSync }))
      play(100, say('a'))
      expect(mouth()).toBe('closed')
    })
  })
})

test.each([
  ['images\\body.png', { 'images/body.png': 'one', 'body.png': 'two' }, 'one'],
  ['body.png', { 'a/body.png': 'one', 'a/arm.png': 'two' }, 'one'],
  ['body.png', { 'a/body.png': 'one', 'b/body.png': 'two' }, undefined],
])('the page %s among %j is %s', (page, paths, expected) => {
  expect(matchSpineAtlasPageTexture(page, paths)).toBe(expected)
})
