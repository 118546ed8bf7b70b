/*
 * Follows displays from preload to taker: a parked one is handed over once, and a new one is built
 * when the parked one was aborted, refused or failed to prepare. No Spine runtime is loaded, since
 * the park helper puts a fake loader in its place and parks a display made by the test. The last
 * test compares Live2D keys alone.
 */
import { fake } from '@engine/testing/fakes/fake'
import { fakeDisplay } from '@engine/testing/fakes/fake-display'
import type { AssetsServerSystemApi } from '@engine/types/assets'
import type { Live2DPortraitConfig, SpinePortraitConfig } from '@engine/types/portrait'
import type { PortraitDisplay } from '@engine/types/portrait-display'
import { expect, onTestFinished, test, vi } from 'vitest'
import { portraitPreloadKey } from './portrait-keys'
import { preparePortrait } from './prepared-portraits'
import { createSpinePortraitDisplay, portraitRuntimes } from './runtimes'

const idle: SpinePortraitConfig = {
  runtimeVersion: '4.3',
  skeletonAssetPath: 'hero.skel',
  atlasAssetPath: 'hero.atlas',
  textureAssetPaths: { a: 'a.png', b: 'b.png' },
  animationName: 'idle',
  loop: true,
}
/**
 * The textures are the same in another order, and keys sort them, so this matches the key of idle
 * although the animation differs.
 */
const waving = { ...idle, animationName: 'wave', textureAssetPaths: { b: 'b.png', a: 'a.png' } }

function park(create: () => Promise<PortraitDisplay>) {
  const assets = fake<AssetsServerSystemApi>({})
  const fresh = fakeDisplay()
  const runtime = vi.spyOn(portraitRuntimes, 'spine').mockResolvedValue({ loadSpinePortraitDisplay: async () => fresh })
  onTestFinished(() => runtime.mockRestore())
  const preload = new AbortController()
  const prepared = preparePortrait(assets, portraitPreloadKey('spine', idle), create, preload.signal)
  return { fresh, preload, prepared, take: () => createSpinePortraitDisplay(waving, assets) }
}

test('a parked skeleton goes to one taker, with that taker’s presentation, and outlives its preload', async () => {
  const parked = fakeDisplay({ updateSpinePresentation: vi.fn(() => true) })
  const { fresh, preload, take } = park(async () => parked)
  // Both calls run up to their first await before the abort. The first withdraws the entry and its
  // abort listener, so the second finds nothing parked.
  const takers = Promise.all([take(), take()])
  preload.abort()
  const [first, second] = await takers
  expect(first).toBe(parked)
  expect(second).toBe(fresh)
  expect(parked.updateSpinePresentation).toHaveBeenCalledWith(waving)
  expect(parked.destroy).not.toHaveBeenCalled()
})

test.each([
  ['whose preload was aborted', true],
  ['that refuses the presentation', false],
])('a display %s is destroyed, and a new one built', async (_, isAborted) => {
  // The aborted row would accept the presentation, so only the abort can explain its new display.
  const parked = fakeDisplay({ updateSpinePresentation: () => isAborted })
  const { fresh, preload, take } = park(async () => parked)
  if (isAborted) preload.abort()
  expect(await take()).toBe(fresh)
  // Polled because after an abort the destruction runs in its own promise chain, which take does
  // not await.
  await expect.poll(() => parked.destroy).toHaveBeenCalledOnce()
})

test('a failed preparation is not the taker’s failure', async () => {
  const { fresh, prepared, take } = park(() => Promise.reject(new Error('no such skin')))
  // Taken before the rejection is awaited, while the failing entry is still parked.
  const taken = take()
  await expect(prepared).rejects.toThrow('no such skin')
  expect(await taken).toBe(fresh)
})

test('a Live2D model is parked by its motion, not by its lip sync', () => {
  const model: Live2DPortraitConfig = { coreAssetPath: 'c', modelAssetPath: 'm', fileAssetPaths: {}, loop: true }
  const key = (changes: Partial<Live2DPortraitConfig>) => portraitPreloadKey('live2d', { ...model, ...changes })
  expect(key({ lipSync: { enabled: false } })).toBe(key({}))
  expect(key({ motionName: 'bow' })).not.toBe(key({}))
})
