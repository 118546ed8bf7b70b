import { listPerformancePreviewAnimations } from '@engine/application/render/preview-animations'
import { createMovingCharacterStage } from '@engine/testing/rigs/character-stage'
import type { CharacterFocusData, CharacterShowData } from '@engine/types/character'
import { afterEach, describe, expect, test, vi } from 'vitest'

afterEach(() => void vi.unstubAllGlobals())

const standing = (id: string, x: number): CharacterShowData => ({
  id,
  uri: `${id}.png`,
  position: `(${x},300)`,
  cameraBound: true,
  animated: false,
})
const CUT = { transition: { enabled: false, duration: 500 } }
const TWEEN = { transition: { duration: 320, easing: 'linear', blocking: false } }
const FOLLOW = { ...TWEEN, followMode: 'follow' }
const on = (id: string, more?: Partial<CharacterFocusData>): CharacterFocusData => ({
  characterIds: [id],
  cameraMotion: 'focus',
  centerStrength: 1,
  ...more,
})

/** Ann stands at 800 and Bob at 1500; the centre of the screen is at 960. */
async function createStage() {
  const stage = await createMovingCharacterStage()
  const { characters, director } = stage
  await characters.showCharacter(standing('ann', 800))
  await characters.showCharacter(standing('bob', 1500))
  return {
    ...stage,
    focus: (data: CharacterFocusData) => characters.setCharacterFocus(data),
    camera: () => director.getSnapshot().portraitCamera,
    focusOf: (id: string) => director.stageCharacter.getCharacterFocus(id),
  }
}

test.each<[string, Partial<CharacterFocusData>, { offsetX: number; x: number }]>([
  ['fully, from afar', { focusDistance: 2 }, { offsetX: -320, x: 960 }],
  ['half-way', { centerStrength: 0.5 }, { offsetX: -80, x: 880 }],
  ['to a position', { cameraCenterPosition: '(25%,0)' }, { offsetX: 320, x: 480 }],
  ['to the centre by anchor', { cameraCenterMode: 'visual', cameraCenterPosition: '(0,0)' }, { offsetX: -160, x: 960 }],
  ['to the centre for a position that is no pair', { cameraCenterPosition: 'left' }, { offsetX: -160, x: 960 }],
  ['not for an absent character', { characterIds: ['eve', 'ann'] }, { offsetX: 0, x: 800 }],
  ['not for an empty first entry', { characterIds: ['', 'ann'] }, { offsetX: 0, x: 800 }],
])('the camera pans %s', async (_, data, expected) => {
  const { focus, camera, sprite } = await createStage()
  await focus(on('ann', { ...CUT, ...data }))
  expect({ offsetX: camera().offsetX, x: sprite('ann').x }).toEqual(expected)
})

test('a shake that an unbound character does not take part in moves neither the pan to it nor its base', async () => {
  const { focus, camera, director, characters } = await createStage()
  await characters.showCharacter({ ...standing('ann', 800), cameraBound: false })
  await director.applyCamera({ shakeOffsetX: 20 })
  await focus(on('ann', CUT))
  expect(camera().offsetX).toBe(-160)
  director.resetPortraitCamera()
  await characters.showCharacter({ id: 'ann', uri: 'ann.png', cameraBound: true, animated: false })
  expect(director.getCharacterBase('ann')?.baseX).toBe(800)
})

test('the pan allows for the main camera, and a clear returns what the first focus found', async () => {
  const { focus, camera, sprite, director, characters } = await createStage()
  const clear = { ...CUT, characterIds: [], cameraMotion: 'clear', cameraZoom: 3 } satisfies CharacterFocusData
  await focus(clear)
  expect(camera().zoom).toBe(1)

  await director.applyCamera({ offsetX: 100, targets: ['characters'] })
  await focus(on('ann', { ...CUT, cameraTargets: 'sceneAndCharacters', depthBlur: 2, focusDistance: 0.5 }))
  expect(sprite('ann').x).toBe(960)
  expect(camera()).toMatchObject({ targets: ['scene', 'characters'], depthBlurStrength: 2, focalDistance: 0.5 })

  await focus(on('bob', CUT))
  await focus(clear)
  expect(camera()).toMatchObject({ offsetX: 0, zoom: 3, targets: ['characters'], depthBlurStrength: 0 })
  expect(characters.controller.focus.hasPortraitFocusCameraOwnership()).toBe(false)
})

describe.each([
  ['a tween', TWEEN],
  ['a follow', FOLLOW],
])('%s', (_, mode) => {
  test('changes the snapshot once a frame, asks for no frames while paused or over, and ends exactly', async () => {
    const { focus, camera, focusOf, director, engine, pass } = await createStage()
    await focus(on('ann', { ...mode, cameraZoom: 2 }))
    await focus({ ...mode, characterIds: ['bob'], focusScale: 0.8 })
    await pass(32)
    const { generation } = director.getSnapshot()
    await pass(48)
    expect(director.getSnapshot().generation).toBe(generation + 3)

    engine.getPerformanceAnimationClock().pause('menu')
    await pass(2000)
    expect([director.getSnapshot().generation, vi.getTimerCount()]).toEqual([generation + 3, 0])
    engine.getPerformanceAnimationClock().resume('menu')
    await pass(16)
    expect(camera().offsetX).toBeGreaterThan(-120)

    await pass(2000)
    expect(camera()).toMatchObject({ offsetX: -160, zoom: 2 })
    expect([focusOf('bob'), vi.getTimerCount()]).toEqual([{ centerStrength: 0, focusScale: 0.8 }, 0])
  })

  test.each([false, true])('never shows a character in a size between two others (zoomed: %s)', async (isZoomed) => {
    const { focus, sprite, pass } = await createStage()
    const { scaleX } = sprite('ann')
    await focus({ ...CUT, characterIds: [], cameraZoom: 2 })
    await focus(on('ann', { ...mode, cameraZoomAffectsScale: isZoomed }))
    const sizes = [sprite('ann').scaleX / scaleX]
    for (const ms of [16, 16, 100]) {
      await pass(ms)
      sizes.push(sprite('ann').scaleX / scaleX)
    }
    expect(sizes).toEqual(Array(4).fill(expect.closeTo(isZoomed ? 2 : 1)))
  })

  test('writes no more for a character that has left, while the camera still arrives', async () => {
    const { focus, camera, focusOf, characters, pass } = await createStage()
    await focus(on('ann', mode))
    await pass(64)
    await characters.destroyCharacter({ id: 'ann', animated: false })
    await pass(2000)
    expect([focusOf('ann'), camera().offsetX]).toEqual([undefined, -160])
  })

  test.each<[string, Partial<CharacterFocusData>, object]>([
    ['arrives at the speaker', on('ann', { depthBlur: 2, focusDistance: 2 }), { offsetX: -320, depthBlurStrength: 2 }],
    ['returns from there', { cameraMotion: 'clear' }, { offsetX: 0, depthBlurStrength: 0, targets: ['characters'] }],
  ])('%s although a narration asks for another zoom on the way', async (_, data, arrived) => {
    const { focus, camera, characters, pass } = await createStage()
    await focus(on('bob', { ...CUT, depthBlur: 1, cameraTargets: 'sceneAndCharacters' }))
    await focus({ characterIds: [], ...mode, ...data })
    await pass(64)
    const { offsetX } = camera()
    await focus({ ...mode, characterIds: [], cameraZoom: 2 })
    await pass(32)
    expect(Math.abs(camera().offsetX - offsetX)).toBeGreaterThan(0)
    await pass(2000)
    expect(camera()).toMatchObject({ ...arrived, zoom: 2 })
    const isStillInFocus = characters.controller.focus.hasPortraitFocusCameraOwnership()
    expect(isStillInFocus).toBe(data.cameraMotion === 'focus')
  })

  test('frames the speaker where a pan of the stage will leave the camera', async () => {
    const { focus, sprite, director, pass } = await createStage()
    void director.applyCamera({ offsetX: 100 }, { duration: 1000 })
    await pass(64)
    await focus(on('ann', mode))
    await pass(3000)
    expect(sprite('ann').x).toBeCloseTo(960)
  })

  test('lets go of the camera on a reset, and of everything on a cancel', async () => {
    const { focus, camera, focusOf, characters, pass } = await createStage()
    await focus(on('ann', mode))
    await pass(64)
    characters.releasePortraitFocusCameraOwnership()
    await pass(64)
    const reached = focusOf('ann')
    expect([camera().offsetX, (reached?.centerStrength ?? 0) > 0.3]).toEqual([0, true])
    characters.cancelAllPortraitMotionAnimations()
    await pass(2000)
    expect(focusOf('ann')).toEqual(reached)
  })
})

test('a blocking tween holds its caller, grows a zoomed character evenly, and is seen by a preview', async () => {
  const { focus, sprite, engine, characters, pass } = await createStage()
  const { scaleX } = sprite('ann')
  const done = vi.fn()
  const transition = { duration: 320, easing: 'linear' }
  void focus(on('ann', { transition, cameraZoom: 2, focusScale: 2, cameraZoomAffectsScale: true })).then(done)
  await pass(160)
  expect(sprite('ann').scaleX / scaleX).toBeCloseTo(2.5)
  for (const handle of listPerformancePreviewAnimations(engine.getPerformanceAnimationClock())) handle.seek(240)
  expect(sprite('ann').scaleX / scaleX).toBeCloseTo(3.25)
  expect(done).not.toHaveBeenCalled()

  characters.completePortraitFocusAnimations({ keepFollow: true })
  await pass(0)
  expect([sprite('ann').scaleX / scaleX, done.mock.calls.length]).toEqual([4, 1])
})

test('a follow keeps its speed when the speaker changes, and goes on when the player advances', async () => {
  const { focus, camera, characters, pass } = await createStage()
  const speedOverAFrame = async () => {
    const before = camera().offsetX
    await pass(16)
    return camera().offsetX - before
  }
  await focus(on('bob', { ...FOLLOW, depthBlur: 2, focusDistance: 1 }))
  await pass(64)
  const speed = await speedOverAFrame()
  characters.completePortraitFocusAnimations({ keepFollow: true })
  await focus(on('ann', FOLLOW))
  const next = await speedOverAFrame()
  expect(next).toBeGreaterThan(speed / 3)
  expect(next).toBeLessThan(speed)

  characters.completePortraitFocusAnimations()
  expect(camera()).toMatchObject({ offsetX: -160, depthBlurStrength: 2, focalDistance: 1 })
})

test('a zoom that is cut to during a follow, as when skipping, leaves the pan at its end', async () => {
  const { focus, camera, pass } = await createStage()
  await focus(on('ann', FOLLOW))
  await pass(64)
  await focus({ ...CUT, characterIds: [], cameraMotion: 'none', cameraZoom: 2 })
  expect(camera()).toMatchObject({ offsetX: -160, zoom: 2 })
})

test('a second clear is passed over, also while the camera is still on its way back', async () => {
  const { focus, camera, pass } = await createStage()
  await focus(on('ann', CUT))
  const clear = { ...FOLLOW, characterIds: [], cameraMotion: 'clear' } satisfies CharacterFocusData
  await focus({ ...clear, cameraZoom: 2 })
  await pass(64)
  await focus({ ...clear, cameraZoom: 3 })
  await pass(2000)
  expect(camera()).toMatchObject({ offsetX: 0, zoom: 2 })
})

test('under reduced motion a follow is a tween', async () => {
  const { focus, camera, pass } = await createStage()
  vi.stubGlobal('matchMedia', () => ({ matches: true }))
  await focus(on('ann', FOLLOW))
  await pass(160)
  expect(camera().offsetX).toBe(-80)
})

describe('a request that waits for an entry', () => {
  async function createStageWithEntry() {
    const stage = await createStage()
    await stage.focus({ ...CUT, characterIds: [], cameraZoom: 2 })
    await stage.characters.showCharacter({ ...standing('eve', 460), animated: true })
    const entered = stage.characters.controller.motion.waitForCharacterEntryAnimations(['eve'])
    await stage.focus(on('eve', { ...FOLLOW, waitForCharacterEntry: true }))
    return { ...stage, entered }
  }

  test('begins after it, from the size in which the entry left the character', async () => {
    const { camera, sprite, characters, director, pass } = await createStageWithEntry()
    await pass(48)
    expect(camera().offsetX).toBe(0)
    characters.controller.motion.settleAll()
    const { scaleX } = sprite('eve')
    const base = director.getCharacterBase('eve')
    await pass(0)
    expect(sprite('eve').scaleX).toBeCloseTo(scaleX)
    await pass(400)
    expect([sprite('eve').x, sprite('eve').scaleX, director.getCharacterBase('eve')]).toEqual([960, scaleX / 2, base])
  })

  test('leaves the character the size of an expression that it takes on meanwhile', async () => {
    const { sprite, characters, pass } = await createStageWithEntry()
    characters.controller.motion.settleAll()
    await pass(100)
    await characters.changeCharacterExpression({ id: 'eve', uri: 'smile.png', heightRatio: 0.5 })
    await pass(2000)
    expect(sprite('eve').height).toBe(540)
  })

  type Stage = Awaited<ReturnType<typeof createStageWithEntry>>

  test.each<[string, (stage: Stage) => unknown, number | undefined]>([
    ['the stage camera pans', ({ director }) => director.applyCamera({ offsetX: 100, targets: ['characters'] }), 1],
    ['it is released', ({ focus }) => focus({ ...CUT, characterIds: ['eve'] }), 0],
    ['the camera zooms', ({ focus }) => focus({ ...CUT, characterIds: [], cameraZoom: 1 }), 1],
    ['it leaves', ({ characters }) => characters.destroyCharacter({ id: 'eve', animated: false }), undefined],
    ['a seek begins', ({ seek }) => seek(() => {}), 1],
  ])('sends the camera where its character was about to stand, although %s first', async (_, intervene, strength) => {
    const stage = await createStageWithEntry()
    await intervene(stage)
    await stage.pass(3000)
    expect([stage.camera().offsetX, stage.focusOf('eve')?.centerStrength]).toEqual([-500, strength])
  })
})
