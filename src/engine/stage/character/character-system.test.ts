import { portraitRuntimes } from '@engine/portraits/runtimes'
import { fake } from '@engine/testing/fakes/fake'
import { fakeDisplay } from '@engine/testing/fakes/fake-display'
import { muteConsole } from '@engine/testing/probes/console'
import { createCharacterStage } from '@engine/testing/rigs/character-stage'
import { type CharacterShowData, QEV_DEFAULT_CHARACTER_ID } from '@engine/types/character'
import type { SpinePortraitConfig } from '@engine/types/portrait'
import type { PortraitMotion } from '@engine/types/portrait-motion'
import type { CustomSlotSystemApi } from '@engine/types/slots'
import { afterEach, expect, test, vi } from 'vitest'
import { TRANSPARENT_DYNAMIC_PORTRAIT_DATA_URI } from './portrait-displays'

/** Every picture is 100 by 100, so this one stands at scale 5.4. */
const ANN: CharacterShowData = { id: 'ann', uri: 'calm.png', position: '(400,300)', heightRatio: 0.5, animated: false }
const BOUND_ANN = { ...ANN, cameraBound: true }
const SPINE: SpinePortraitConfig = {
  runtimeVersion: '4.3',
  skeletonAssetPath: 'ann.skel',
  atlasAssetPath: 'ann.atlas',
  textureAssetPaths: {},
  animationName: 'idle',
  loop: true,
}

afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

test('a record without an id is the main character, one without a picture is passed over', async () => {
  const warn = muteConsole('warn')
  const { characters, picture, assets } = await createCharacterStage()
  await characters.showCharacter({ id: 'ann', uri: ' ' })
  await characters.showCharacter({ uri: 'calm.png', position: '(400,300)', flipX: true })
  expect(warn).toHaveBeenCalledExactlyOnceWith('⚠️ [角色控制器] 跳过 addCharacter: uri 为空 (id=ann)')
  expect(picture()).toEqual({
    [QEV_DEFAULT_CHARACTER_ID]: expect.objectContaining({ x: 400, y: 300, scaleX: -10.8, scaleY: 10.8 }),
  })
  expect(assets.unreleased()).toEqual([])
})

test.each<[string, (stage: Awaited<ReturnType<typeof createCharacterStage>>) => unknown, string | undefined]>([
  ['a newer show', ({ characters }) => characters.showCharacter({ ...ANN, uri: 'fast.png' }), 'fast.png'],
  ['a removal', ({ characters }) => characters.destroyCharacter({ id: 'ann' }), undefined],
  ['the removal of a list', ({ characters }) => characters.destroyCharacter({ targets: [{ id: 'ann' }] }), undefined],
  ['the removal of all', ({ characters }) => characters.destroyCharacter({ id: 'all' }), undefined],
  ['a reset', ({ characters }) => characters.cancelAllPortraitMotionAnimations(), undefined],
])('a show that is still loading gives way to %s', async (_, interrupt, uri) => {
  muteConsole('warn')
  const stage = await createCharacterStage()
  const finishLoading = stage.assets.delay('slow.png')
  const show = stage.characters.showCharacter({ ...ANN, uri: 'slow.png' })
  await interrupt(stage)
  finishLoading()
  await show
  expect([stage.picture().ann?.uri, stage.assets.unreleased()]).toEqual([uri, []])
})

test('a missing frame or a refusing commit leaves the stage as it was', async () => {
  const { characters, picture, assets } = await createCharacterStage()
  await characters.showCharacter(ANN)
  const before = picture()
  assets.remove('b.png')
  const sequence = { frames: ['a.png', 'b.png'], fps: 10, loop: true }
  await expect(characters.showCharacter({ ...ANN, sequence, position: '(0,0)' })).rejects.toThrow(
    '[QEVCharacterController] 角色纹理加载失败: b.png',
  )
  const commit = () => {
    throw new Error('stale')
  }
  await expect(
    characters.showCharacter({ ...ANN, uri: 'c.png' }, { ready: Promise.resolve(), commit }),
  ).rejects.toThrow('stale')
  expect([picture(), assets.unreleased()]).toEqual([before, []])
})

test.each<[string, CharacterShowData, object]>([
  ['a new size keeps the place', { heightRatio: 1 }, { baseX: 450, baseScaleX: 10.8 }],
  ['no size keeps place and scale', {}, { baseX: 450, baseScaleX: 5.4 }],
  ['an unchanged flip keeps the scale', { flipX: false }, { baseScaleX: 5.4 }],
  ['a new flip takes the layout’s scale', { flipX: true }, { baseX: 450, baseScaleX: -10.8 }],
  ['a new position takes the whole layout', { position: '(900,300)' }, { baseX: 900, baseScaleX: 10.8 }],
  ['a glide ends on the new layout', { position: '(900,300)', placementTransition: glide() }, { baseX: 900 }],
])('shown again under a moved camera, %s', async (_, change, base) => {
  const { characters, director, sprite } = await createCharacterStage()
  await director.applyCamera({ offsetX: 100, zoom: 2 })
  await characters.showCharacter({ ...BOUND_ANN, cameraDistance: 2 })
  expect(sprite('ann')).toMatchObject({ x: 350, scaleX: 10.8 })
  director.setCharacterBase('ann', { baseX: 450 })

  await characters.showCharacter({ ...ANN, heightRatio: undefined, ...change })
  const { baseX = 0, baseScaleX = 0 } = director.getCharacterBase('ann') ?? {}
  expect({ baseX, baseScaleX }).toMatchObject(base)
  expect(sprite('ann')).toMatchObject({ x: baseX - 50, scaleX: baseScaleX * 2 })
})

function glide() {
  return { enabled: true, durationMs: 50, easing: 'linear', waitForComplete: true } as const
}

test('binding a character does not move it, and unbinding takes it out of the snapshot', async () => {
  const { characters, director, sprite } = await createCharacterStage()
  await characters.showCharacter(ANN)
  await director.applyCamera({ offsetX: 100, zoom: 2 })
  await characters.showCharacter({ ...BOUND_ANN, position: undefined })
  expect(sprite('ann')).toMatchObject({ x: 400, scaleX: 5.4 })
  expect(director.getCharacterBase('ann')).toMatchObject({ baseX: 500, baseScaleX: 2.7 })
  await characters.showCharacter({ ...ANN, cameraBound: false })
  expect([director.getSnapshot().characters, director.getCharacterBase('ann')]).toEqual([[], undefined])
})

test('an update needs the character on stage and leaves a hidden one hidden; a show reveals it', async () => {
  const { characters, picture } = await createCharacterStage()
  expect(await characters.updateCharacter(ANN)).toBe(false)
  expect(characters.setCharacterVisibility({ id: 'ann', visible: false })).toBe(false)
  await characters.showCharacter(ANN)
  characters.setCharacterVisibility({ id: 'ann', visible: false })
  expect(await characters.updateCharacter({ ...ANN, uri: 'sad.png' })).toBe(true)
  expect(picture().ann).toMatchObject({ uri: 'sad.png', visible: false })
  await characters.showCharacter(ANN)
  expect(characters.getCharacterVisibility('ann')).toBe(true)
})

test('a model changes its animation in place, and one that cannot be loaded leaves an invisible character', async () => {
  const warn = muteConsole('warn')
  const { characters, sprite, assets } = await createCharacterStage()
  const display = fakeDisplay({
    canUpdateSpinePresentation: ({ skeletonAssetPath }) => skeletonAssetPath === SPINE.skeletonAssetPath,
    updateSpinePresentation: vi.fn(() => true),
    setLipSyncSource: vi.fn(),
  })
  const loadSpinePortraitDisplay = vi.fn().mockResolvedValueOnce(display).mockRejectedValue(new Error('broken'))
  vi.spyOn(portraitRuntimes, 'spine').mockResolvedValue({ loadSpinePortraitDisplay })
  await characters.showCharacter({ ...ANN, uri: '', spine: SPINE })
  await characters.showCharacter({ ...ANN, uri: '', spine: { ...SPINE, animationName: 'wave' } })
  expect(await characters.changeCharacterExpression({ id: 'ann', spine: SPINE })).toBe(true)
  expect(sprite('ann').ownsDynamicDisplay(display)).toBe(true)
  expect(display.updateSpinePresentation).toHaveBeenCalledTimes(2)
  expect(display.setLipSyncSource).toHaveBeenCalledOnce()

  await characters.showCharacter({ ...ANN, uri: '', spine: { ...SPINE, skeletonAssetPath: 'bad.skel' } })
  expect(warn).toHaveBeenCalledWith(expect.stringContaining('Spine 立绘加载失败'), {
    skeleton: 'bad.skel',
    animation: 'idle',
    error: new Error('broken'),
  })
  expect([sprite('ann').texture.label, assets.unreleased()]).toEqual([TRANSPARENT_DYNAMIC_PORTRAIT_DATA_URI, []])
})

test.each(['aborted', 'replaced'])(
  'a prepared expression whose request was %s is refused and given back',
  async (end) => {
    const { characters, picture, assets } = await createCharacterStage()
    await characters.showCharacter(ANN)
    const display = fakeDisplay()
    vi.spyOn(portraitRuntimes, 'spine').mockResolvedValue({ loadSpinePortraitDisplay: async () => display })
    const abort = new AbortController()
    const prepared = await characters.prepareCharacterExpression({ id: 'ann', spine: SPINE }, abort.signal)
    if (end === 'aborted') abort.abort()
    else await characters.destroyCharacter({ id: 'ann' }).then(() => characters.showCharacter(ANN))
    expect(prepared && characters.commitCharacterExpression(prepared)).toBe(false)
    expect(display.destroy).toHaveBeenCalledOnce()
    expect([picture().ann?.uri, assets.unreleased()]).toEqual(['calm.png', []])
  },
)

test('a style glides on from where the last one stood, waits out a pause and scales through the camera', async () => {
  vi.useFakeTimers()
  const { characters, engine, director, sprite } = await createCharacterStage()
  await director.applyCamera({ zoom: 2 })
  await characters.showCharacter(BOUND_ANN)
  const transition = { duration: 320, easing: 'linear' }
  const first = characters.setCharacterStyle({
    characterIds: ['ann'],
    style: { alpha: 0, tint: '#ff0000' },
    transition,
  })
  await vi.advanceTimersByTimeAsync(160)
  expect(sprite('ann')).toMatchObject({ alpha: 0.5, tint: 0xff0000 })

  const style = { scale: 2 }
  await characters.setCharacterStyle({ characterIds: ['ann'], style, transition: { ...transition, blocking: false } })
  await first
  await vi.advanceTimersByTimeAsync(160)
  engine.getPerformanceClock().pause('menu')
  await vi.advanceTimersByTimeAsync(1000)
  expect(sprite('ann').alpha).toBe(0.75)

  characters.beginSeekCharacterTransaction()
  expect(sprite('ann')).toMatchObject({ alpha: 1, scaleX: 21.6 })
})

test('a blocking style ends when its character leaves', async () => {
  vi.useFakeTimers()
  const { characters } = await createCharacterStage()
  await characters.showCharacter(ANN)
  const styled = characters.setCharacterStyle({
    characterIds: ['ann'],
    style: { blur: 4 },
    transition: { duration: 9999 },
  })
  await characters.destroyCharacter({ id: 'ann' })
  await vi.advanceTimersByTimeAsync(16)
  await styled
  expect(vi.getTimerCount()).toBe(0)
})

test('characters leave together, and a failing exit is reported only when all are gone', async () => {
  const useSlot = vi.fn().mockRejectedValueOnce(new Error('exit')).mockResolvedValue({})
  const { characters, picture, director } = await createCharacterStage({
    parts: { CustomSlotSystem: () => fake<CustomSlotSystemApi>({ useSlot }) },
  })
  for (const id of ['ann', 'bob', 'cy']) await characters.showCharacter({ ...ANN, id })
  await characters.showCharacter({ ...BOUND_ANN, id: 'dee' })
  await characters.destroyCharacter({ id: 'all', animated: false, targets: [{ id: ' dee ' }, { id: 'nobody' }] })
  expect([Object.keys(picture()), director.getSnapshot().characters]).toEqual([['ann', 'bob', 'cy'], []])
  await expect(characters.destroyCharacter({ id: 'all', targets: [{ id: ' ' }] })).rejects.toThrow('exit')
  expect(picture()).toEqual({})
})

test('a show during an exit that nobody waits for keeps the character', async () => {
  let finishExit = () => {}
  const exit = new Promise<void>((resolve) => {
    finishExit = resolve
  })
  const useSlot = vi.fn().mockReturnValue(exit)
  const { characters, picture } = await createCharacterStage({
    parts: { CustomSlotSystem: () => fake<CustomSlotSystemApi>({ useSlot }) },
  })
  const exitMotion: PortraitMotion = {
    version: 1,
    preset: 'fade',
    durationMs: 300,
    intensity: 1,
    direction: 'auto',
    waitForComplete: false,
  }
  await characters.showCharacter(ANN)
  await characters.destroyCharacter({ id: 'ann', exitMotion })
  await characters.showCharacter({ ...ANN, uri: 'back.png' })
  finishExit()
  await new Promise((resolve) => setTimeout(resolve))
  expect(picture().ann?.uri).toBe('back.png')
})

test('a texture swap changes nothing but the texture, and is dropped for a character who has left', async () => {
  const { characters, picture, director, assets } = await createCharacterStage()
  await characters.showCharacter(BOUND_ANN)
  const [before, snapshot] = [picture().ann, director.getSnapshot()]
  await characters.controller.updateCharacter('ann', 'sad.png')
  await characters.controller.updateCharacter('nobody', 'sad.png')
  expect(picture()).toEqual({ ann: { ...before, uri: 'sad.png' } })
  expect(director.getSnapshot()).toBe(snapshot)
  expect(assets.unreleased()).toEqual([])
})
