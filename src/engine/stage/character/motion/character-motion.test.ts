import { Mover } from '@engine/base/mover'
import { normalizePortraitMotion } from '@engine/content/portrait/motion'
import { muteConsole } from '@engine/testing/probes/console'
import { createMovingCharacterStage } from '@engine/testing/rigs/character-stage'
import type { CharacterShowData } from '@engine/types/character'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { PORTRAIT_MOTION_PRESETS, type PortraitMotion } from '@engine/types/portrait-motion'
import { afterEach, expect, test, vi } from 'vitest'

type Stage = Awaited<ReturnType<typeof createMovingCharacterStage>>

/** Every picture is 100 by 100, so this one is 540 wide. */
const ANN: CharacterShowData = {
  id: 'ann',
  uri: 'calm.png',
  position: '(400,300)',
  heightRatio: 0.5,
  cameraBound: true,
}
const STANDING = { ...ANN, animated: false }
const AT_REST = { x: 400, y: 300, scaleX: 5.4, scaleY: 5.4, alpha: 1 }

function motion(changes: Partial<PortraitMotion> = {}): PortraitMotion {
  return normalizePortraitMotion(
    { preset: 'slide', direction: 'left', timing: 'linear', durationMs: 320, waitForComplete: false, ...changes },
    'enter',
  )
}

function reduceMotion(): void {
  vi.stubGlobal('matchMedia', () => ({ matches: true }))
}

afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

test('the built-in entry moves the base, so the camera may move meanwhile', async () => {
  const { characters, director, sprite, pass } = await createMovingCharacterStage()
  await characters.showCharacter({ ...ANN, initialStyle: { alpha: 0.5 } })
  expect(sprite('ann')).toMatchObject({ x: 350, alpha: 0 })
  await director.applyCamera({ offsetX: 100 })
  await pass(240)
  expect(sprite('ann')).toMatchObject({ x: 290, alpha: 0.4 })
  await pass(64)
  expect(sprite('ann')).toMatchObject({ x: 300, alpha: 0.5 })
  expect(vi.getTimerCount()).toBe(0)
})

test.each(PORTRAIT_MOTION_PRESETS)('"%s" ends on the picture of a cut, and leaves nothing behind', async (preset) => {
  const { characters, director, picture, sprite, pass } = await createMovingCharacterStage()
  await director.applyCamera({ offsetX: 100, zoom: 1.5 })
  const look = { ...ANN, flipX: true, initialStyle: { alpha: 0.5, scale: 2 }, pose: { rotation: 10, alpha: 0.5 } }
  const presetMotion = motion({ preset, timing: 'preset' })
  await characters.showCharacter({ ...look, id: 'cut', animated: false })
  await characters.showCharacter({ ...look, entryMotion: presetMotion })
  await pass(160)
  expect(sprite('ann').scaleX).toBeLessThan(0)
  await pass(160)
  expect(picture().ann).toEqual(picture().cut)

  await characters.showCharacter({ ...look, entryMotion: presetMotion, replayEntryMotion: true })
  await pass(320)
  expect(picture().ann).toEqual(picture().cut)
  expect(sprite('ann').isPortraitMotionActive()).toBe(false)

  await characters.destroyCharacter({ id: 'ann', exitMotion: presetMotion })
  await pass(320)
  expect([Object.keys(picture()), director.getSnapshot().characters.length]).toEqual([['cut'], 1])
})

test.each([
  ['left', 'flat'],
  ['right', 'flat'],
  ['left', 'real'],
  ['right', 'real'],
] as const)('an entry from beyond the %s edge starts just out of the %s camera’s view', async (direction, camera) => {
  const { characters, director, sprite } = await createMovingCharacterStage()
  const x = direction === 'left' ? -500 : 500
  if (camera === 'flat') await director.applyCamera({ offsetX: x, zoom: 2 })
  else director.setRealCamera({ ...director.getRealCamera(), active: true, x, zoom: 0.8 })
  await characters.showCharacter({ ...ANN, entryMotion: motion({ direction, distanceMode: 'offscreen' }) })
  const { minX, maxX } = sprite('ann').rawSprite.getBounds()
  const gap = direction === 'left' ? -maxX : minX - 1920
  expect(gap).toBeGreaterThanOrEqual(0)
  expect(gap).toBeLessThan(100)
})

test.each<[string, (stage: Stage) => unknown, object | undefined]>([
  ['a show', ({ characters }) => characters.showCharacter(ANN), AT_REST],
  ['an update', ({ characters }) => characters.updateCharacter(ANN), undefined],
  ['an expression', ({ characters }) => characters.changeCharacterExpression({ id: 'ann', uri: 'sad.png' }), undefined],
])('%s ends an entry, and finds a leaving character gone', async (_, interrupt, afterExit) => {
  const stage = await createMovingCharacterStage()
  const { characters, picture, pass } = stage
  const entered = characters.showCharacter({ ...ANN, entryMotion: motion({ preset: 'swoop', waitForComplete: true }) })
  await pass(160)
  await interrupt(stage)
  await entered
  expect(picture().ann).toMatchObject(AT_REST)

  const left = characters.destroyCharacter({
    id: 'ann',
    exitMotion: motion({ preset: 'swoop', waitForComplete: true }),
  })
  await pass(160)
  expect(picture().ann?.alpha).toBe(0.5)
  await interrupt(stage)
  await pass(1000)
  await left
  await pass(320)
  expect(picture().ann).toEqual(afterExit && expect.objectContaining(afterExit))
})

test.each<[string, (stage: Stage) => unknown, object, string[]]>([
  ['a seek', ({ characters }) => characters.beginSeekCharacterTransaction(), AT_REST, ['ann']],
  ['reduced motion', reduceMotion, AT_REST, ['ann']],
  [
    'a reset',
    ({ characters }) => characters.cancelAllPortraitMotionAnimations(),
    { x: 358, alpha: 0.5 },
    ['bob', 'ann'],
  ],
])('%s releases those who wait for an entry and an exit', async (_, interrupt, ann, onStage) => {
  const stage = await createMovingCharacterStage()
  const { characters, picture, pass } = stage
  const awaited = motion({ waitForComplete: true })
  await characters.showCharacter({ ...STANDING, id: 'bob' })
  const done = vi.fn()
  void characters.showCharacter({ ...ANN, entryMotion: awaited }).then(done)
  void characters.destroyCharacter({ id: 'bob', exitMotion: awaited }).then(done)
  await pass(0)
  void characters.controller.motion.waitForCharacterEntryAnimations(['ann', 'bob', 'nobody']).then(done)
  await pass(160)
  expect(done).not.toHaveBeenCalled()
  interrupt(stage)
  await pass(16)
  expect(done).toHaveBeenCalledTimes(3)
  expect([picture().ann, Object.keys(picture())]).toEqual([expect.objectContaining(ann), onStage])
  expect(vi.getTimerCount()).toBe(0)
})

test('a game’s own exit may turn and re-anchor the character; one that changes nothing is not waited for', async () => {
  const { characters, engine, picture, sprite, pass } = await createMovingCharacterStage()
  const slots = engine.getSubSystem(QEVEngineSubSystem.CustomSlotSystem)
  const exitWith = (frames: object) =>
    vi.spyOn(slots, 'resolveSlotData').mockReturnValue({ duration: 320, start: {}, end: {}, ...frames })
  await characters.showCharacter({ ...STANDING, pose: { rotation: 90 } })
  exitWith({ start: { anchor: 'center' }, end: { rotation: 2 } })
  void characters.destroyCharacter({ id: 'ann' })
  await pass(160)
  expect([sprite('ann').rotation, sprite('ann').anchor.x]).toEqual([Math.PI / 2 + 1, 0.5])

  exitWith({})
  await characters.showCharacter(STANDING)
  await characters.destroyCharacter({ id: 'ann' })
  expect(picture()).toEqual({})
})

test('a character that is not bound replays its entry through the slot', async () => {
  const { characters, picture, pass } = await createMovingCharacterStage()
  await characters.showCharacter({ ...STANDING, cameraBound: false })
  await characters.showCharacter({ ...ANN, cameraBound: false, entryMotion: motion(), replayEntryMotion: true })
  await pass(160)
  expect(picture().ann).toMatchObject({ x: 358, alpha: 0.5 })
  await pass(160)
  expect(picture().ann).toMatchObject(AT_REST)
})

test.each([true, false])('a pose that cuts into an entry holds (camera-bound: %s)', async (cameraBound) => {
  const { characters, picture, pass } = await createMovingCharacterStage()
  await characters.showCharacter({ ...ANN, cameraBound, entryMotion: motion() })
  await pass(160)
  const placementTransition = { enabled: false, durationMs: 0, easing: 'linear', waitForComplete: false } as const
  await characters.updateCharacter({ id: 'ann', uri: 'calm.png', pose: { x: 50 }, placementTransition })
  await pass(320)
  expect(picture().ann).toMatchObject({ ...AT_REST, x: 960 })
})

test.each([true, false])(
  'an entry ends when something else moves what it moves, and only then (camera-bound: %s)',
  async (cameraBound) => {
    const { characters, sprite, picture, pass } = await createMovingCharacterStage()
    await characters.showCharacter({ ...ANN, cameraBound, entryMotion: motion() })
    new Mover().take(sprite('ann'), ['y', 'rotation'])
    await pass(160)
    expect(picture().ann).toMatchObject({ x: 358, alpha: 0.5 })
    new Mover().take(sprite('ann'), ['alpha'])
    expect(picture().ann).toMatchObject(AT_REST)
    sprite('ann').alpha = 0.3
    await pass(160)
    expect(picture().ann).toMatchObject({ ...AT_REST, alpha: 0.3 })
  },
)

test.each([true, false])(
  'a removal that cuts into an entry ends it quietly (camera-bound: %s)',
  async (cameraBound) => {
    const warn = muteConsole('warn')
    const { characters, engine, pass } = await createMovingCharacterStage()
    const entry = characters.showCharacter({ ...ANN, cameraBound, entryMotion: motion({ waitForComplete: true }) })
    await pass(160)
    await characters.destroyCharacter({ id: 'ann', animated: false })
    await pass(16)
    await entry
    expect([warn.mock.calls, engine.sceneTweenGroup.getAll()]).toEqual([[], []])
  },
)

test.each([true, false])(
  'removed again on the way out, a character does not come back for it (camera-bound: %s)',
  async (cameraBound) => {
    const { characters, picture, pass } = await createMovingCharacterStage()
    await characters.showCharacter({ ...STANDING, cameraBound })
    await characters.destroyCharacter({ id: 'ann', exitMotion: motion({ preset: 'fade' }) })
    await pass(240)
    const done = vi.fn()
    void characters.destroyCharacter({ id: 'all', exitMotion: motion({ waitForComplete: true }) }).then(done)
    await pass(16)
    expect(picture().ann?.alpha).toBeCloseTo(0.2)
    expect(done).not.toHaveBeenCalled()
    await pass(64)
    await pass(0)
    expect([picture(), done.mock.calls.length]).toEqual([{}, 1])
  },
)

test.each([true, false])(
  'a short removal ends a slow exit that is under way (camera-bound: %s)',
  async (cameraBound) => {
    const { characters, picture, pass } = await createMovingCharacterStage()
    await characters.showCharacter({ ...STANDING, cameraBound })
    await characters.destroyCharacter({ id: 'ann', exitMotion: motion({ preset: 'fade', durationMs: 5000 }) })
    await pass(100)
    const done = vi.fn()
    const exitMotion = motion({ durationMs: 100, waitForComplete: true })
    void characters.destroyCharacter({ id: 'all', exitMotion }).then(done)
    await pass(50)
    expect([picture().ann !== undefined, done.mock.calls.length]).toEqual([true, 0])
    await pass(50)
    await pass(0)
    expect([picture(), done.mock.calls.length]).toEqual([{}, 1])
  },
)

test.each([true, false])(
  'a show that fails leaves nobody halfway along a glide (camera-bound: %s)',
  async (cameraBound) => {
    const { characters, assets, picture, pass } = await createMovingCharacterStage()
    const ann = { ...STANDING, cameraBound }
    const placementTransition = { enabled: true, durationMs: 320, easing: 'linear', waitForComplete: false } as const
    assets.remove('missing.png')
    await characters.showCharacter(ann)
    await characters.showCharacter({ ...ann, position: '(800,300)', placementTransition })
    await pass(160)
    await expect(characters.showCharacter({ ...ann, uri: 'missing.png' })).rejects.toThrow('missing.png')
    await pass(320)
    expect(picture().ann).toMatchObject({ ...AT_REST, x: 800 })
  },
)

test.each([false, true])('a show that fails during an exit keeps nobody (camera-bound: %s)', async (cameraBound) => {
  const { characters, director, assets, picture, pass } = await createMovingCharacterStage()
  assets.remove('missing.png')
  await characters.showCharacter({ ...STANDING, cameraBound })
  const exitMotion = motion({ durationMs: 1000 })
  await characters.destroyCharacter({ id: 'ann', exitMotion })
  await pass(100)
  expect(Object.keys(picture())).toEqual(['ann'])
  await expect(characters.showCharacter({ ...ANN, uri: 'missing.png' })).rejects.toThrow()
  await pass(2000)
  expect([picture(), director.getSnapshot().characters]).toEqual([{}, []])
})
