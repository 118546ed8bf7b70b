import { DEFAULT_REAL_CAMERA } from '@engine/content/stage/camera'
import { OPRealCamera } from '@engine/scripting/operations/camera/real-camera'
import { DEFERRED } from '@engine/scripting/operations/stage-node'
import { fakeDisplay } from '@engine/testing/fakes/fake-display'
import { muteConsole } from '@engine/testing/probes/console'
import { createCameraStage } from '@engine/testing/rigs/camera-stage'
import type { RealCameraMotion, RealCameraShot } from '@engine/types/camera'
import { DEG_TO_RAD, Sprite } from 'pixi.js'
import { afterEach, describe, expect, test, vi } from 'vitest'

type Stage = Awaited<ReturnType<typeof setUp>>

const standing = (id: string, x: number) => ({
  id,
  uri: `${id}.png`,
  position: `(${x},400)`,
  heightRatio: 0.5,
  animated: false,
})
const CAST = [standing('ann', 300), standing('bob', 1100)]
const SWITCH_ON = { enabled: true, depths: { ann: 1, bob: 1.5 } }
const closeUp = (subjectId: string, changes?: Partial<RealCameraShot>) => ({
  subjectId,
  size: 1.2,
  aperture: 4,
  ...changes,
})
const MOVING_MODES = ['smooth', 'follow'] as const
/** Long enough for a follow to come within its tolerances. */
const SETTLE_MS = 4000

async function setUp() {
  const stage = await createCameraStage()
  for (const character of CAST) await stage.characters.showCharacter(character)
  await new OPRealCamera({ configure: SWITCH_ON }).run(stage.engine)
  stage.pass(32)
  const camera = stage.engine.getRealCameraController()
  const aim = (shot?: Partial<RealCameraShot>, motion?: Partial<RealCameraMotion>) =>
    camera.shot({ source: 'auto', shot, motion })
  return { ...stage, camera, aim, shown: () => stage.director.getRealCamera() }
}

afterEach(() => {
  vi.unstubAllGlobals()
})

describe('moves', () => {
  test.each(MOVING_MODES)('a %s move ends exactly on the shot, and then asks for no frames', async (mode) => {
    const { camera, aim, pass, shown, sprite, asksForFrames } = await setUp()
    aim(closeUp('ann'), { mode, arc: 0.3, roll: 5 })
    pass(200)
    expect(sprite('ann').height).toBeGreaterThan(541)
    expect(sprite('ann').height).toBeLessThan(1000)
    pass(SETTLE_MS)
    expect(shown()).toEqual(camera.previewShot(closeUp('ann')))
    expect(sprite('ann').height).toBeCloseTo(1.2 * 1080)
    expect([sprite('ann').getDepthBlur(), sprite('bob').getDepthBlur() > 0]).toEqual([0, true])
    expect(asksForFrames()).toBe(false)
  })

  test('the focus arrives before the framing', async () => {
    const { camera, aim, pass, shown } = await setUp()
    aim(closeUp('bob'))
    pass(32)
    expect(shown().focus).toBeCloseTo(1.5)
    pass(320)
    expect(shown().aperture).toBe(4)
    expect(shown().zoom).toBeLessThan((camera.previewShot(closeUp('bob'))?.zoom ?? 0) - 0.1)
  })

  test('a late frame moves the camera by a thirtieth of a second only', async () => {
    const { camera, aim, pass, shown, ticker } = await setUp()
    const shot = closeUp('ann', { approach: 1 })
    aim(shot, { duration: 1, easing: 'linear' })
    pass(16)
    ticker.step(200)
    expect(shown().z).toBeCloseTo((camera.previewShot(shot)?.z ?? 0) / 30, 5)
  })

  test('a follow keeps its speed when the next shot comes, and the same shot does not start a move over', async () => {
    const { aim, pass, shown } = await setUp()
    const speed = () => {
      const before = shown().x
      pass(16)
      return shown().x - before
    }
    aim(closeUp('ann'), { mode: 'follow', duration: 3 })
    pass(500)
    const before = speed()
    aim(closeUp('bob'), { mode: 'follow', duration: 3 })
    expect(speed() / before).toBeGreaterThan(0.8)

    aim(undefined)
    pass(500)
    aim(undefined)
    pass(350)
    expect(shown().zoom).toBe(1)
  })

  test.each(MOVING_MODES)('a %s swing tilts both layers, draws back, and then stands straight', async (mode) => {
    const { aim, pass, shown, containers, director } = await setUp()
    director.bindCharactersForRealCamera({ bob: 1 })
    aim(closeUp('ann'), { mode: 'cut' })
    const swing = (subjectId: string, arc: number) => {
      const seen = { tilts: [0], zs: [shown().z] }
      aim(closeUp(subjectId), { mode, roll: 10, arc })
      pass(SETTLE_MS, () => {
        expect(containers.characters.rotation).toBe(containers.scene.rotation)
        seen.tilts.push(containers.scene.rotation / DEG_TO_RAD)
        seen.zs.push(shown().z)
      })
      return seen
    }
    const toTheRight = swing('bob', 0)
    expect(Math.min(...toTheRight.tilts)).toBeLessThan(-7)
    const back = swing('ann', 0.3)
    expect(Math.max(...back.tilts)).toBeGreaterThan(7)
    expect(Math.max(...back.tilts)).toBeLessThanOrEqual(10)
    expect(Math.min(...back.zs)).toBeLessThan(Math.min(...toTheRight.zs) - 0.02)
    expect(containers.scene).toMatchObject({ rotation: 0, x: 0, scale: { x: 1 }, pivot: { x: 0 } })
  })

  test.each(
    MOVING_MODES.flatMap((mode) =>
      [0, 0.5, 1].flatMap((approach) => [0.9, -0.5].map((arc) => ({ mode, approach, arc }))),
    ),
  )('no edge of the background shows on the way: %o', async ({ mode, approach, arc }) => {
    const { aim, pass, exposure, characters } = await setUp()
    await characters.showCharacter({ ...standing('ann', -150), cameraBound: true })
    let worst = 0
    for (const subjectId of ['ann', 'bob', 'ann', undefined]) {
      aim(subjectId ? closeUp(subjectId, { approach, size: 2 }) : undefined, { mode, arc, roll: 12 })
      pass(900, () => {
        worst = Math.max(worst, exposure())
      })
    }
    expect(worst).toBeLessThan(1)
  })

  test('a move stands still with the clock, asking for no frames, and goes on from there', async () => {
    const { engine, aim, pass, shown, asksForFrames } = await setUp()
    aim(closeUp('ann'))
    pass(400)
    engine.getPerformanceClock().pause('menu')
    pass(16)
    const held = shown()
    pass(2000)
    expect([shown(), asksForFrames()]).toEqual([held, false])
    engine.getPerformanceClock().resume('menu')
    pass(32)
    expect(shown().zoom - held.zoom).toBeGreaterThan(0)
    expect(shown().zoom - held.zoom).toBeLessThan(0.06)
  })

  test.each<[string, (stage: Stage) => unknown]>([
    ['in skip mode', ({ scripting }) => Object.assign(scripting, { skipMode: true })],
    ['under reduced motion', () => vi.stubGlobal('matchMedia', () => ({ matches: true }))],
  ])('%s every shot cuts, and switching off lets go at once', async (_, arrange) => {
    const stage = await setUp()
    arrange(stage)
    stage.aim(closeUp('ann'))
    expect(stage.shown()).toEqual(stage.camera.previewShot(closeUp('ann')))
    stage.camera.configure({ enabled: false })
    expect(stage.shown()).toEqual(DEFAULT_REAL_CAMERA)
  })

  test('a move that skipping has cut short does not start over afterwards', async () => {
    const { aim, pass, shown, scripting, director } = await setUp()
    aim(closeUp('ann'))
    scripting.skipMode = true
    pass(16)
    const arrived = shown()
    scripting.skipMode = false
    director.renderNow()
    pass(32)
    expect(shown()).toEqual(arrived)
  })

  test('it can go on from a given pose', async () => {
    const { camera, pass, shown } = await setUp()
    camera.continueFrom({ ...camera.getState().pose, zoom: 2 })
    expect(shown().zoom).toBe(2)
    pass(416)
    expect(shown().zoom).toBeCloseTo(Math.SQRT2)
  })
})

describe('a camera at rest', () => {
  test.each<[string, (stage: Stage) => unknown]>([
    ['its subject moves', ({ director }) => director.setCharacterBase('ann', { baseX: 700 })],
    ['its subject steps back', ({ director }) => director.bindCharactersForRealCamera({ ann: 2 })],
    ['the stage is resized', ({ engine }) => engine.setResolution(1280, 720)],
  ])('wakes when %s', async (_, change) => {
    const stage = await setUp()
    stage.aim(closeUp('ann'))
    stage.pass(1000)
    const before = stage.shown()
    change(stage)
    stage.pass(SETTLE_MS)
    expect(stage.shown()).not.toEqual(before)
    expect(stage.shown()).toEqual(stage.camera.previewShot(closeUp('ann')))
    expect(stage.asksForFrames()).toBe(false)
  })

  test('stays awake for an animated portrait, but publishes nothing', async () => {
    const { aim, pass, sprite, director, asksForFrames } = await setUp()
    aim(closeUp('ann'))
    pass(1000)
    sprite('ann').setDynamicDisplay(fakeDisplay())
    pass(SETTLE_MS)
    const { generation } = director.getSnapshot()
    pass(100)
    expect([director.getSnapshot().generation, asksForFrames()]).toEqual([generation, true])
  })

  test('is not held back by a layer of particles, however far they have spread', async () => {
    const { camera, director, far, near } = await setUp()
    near.setDynamicDisplay(fakeDisplay())
    near.rawSprite.addChild(new Sprite({ texture: far.texture, scale: 4, anchor: 0.5 }))
    expect(director.getRealCameraCoverLayers(camera.getState().config.backgroundDepth)).toHaveLength(1)
  })

  test('keeps the old background covering the screen until the next scene stands', async () => {
    const { aim, pass, shown, exposure, director, characters } = await setUp()
    await characters.showCharacter({ ...standing('ann', -150), cameraBound: true })
    aim(closeUp('ann', { size: 0.6 }))
    pass(SETTLE_MS)
    const before = shown()
    director.applyScene('street', [{ id: 'houses', distance: 1, assetPath: 'loading.png' }])
    pass(SETTLE_MS)
    expect(shown()).toEqual(before)
    expect(exposure()).toBeLessThan(1)
  })

  test('waits asleep for a subject that is not on stage yet', async () => {
    const { aim, pass, shown, characters, asksForFrames } = await setUp()
    aim(closeUp('cat'))
    pass(1000)
    expect([shown().zoom, asksForFrames()]).toEqual([1, false])
    await characters.showCharacter({ ...standing('cat', 700), cameraBound: true })
    pass(1000)
    expect(shown().zoom).toBeGreaterThan(1)
  })
})

describe('a subject that is away', () => {
  test('leaves its framing behind, even when it goes before the camera has arrived', async () => {
    const { camera, aim, pass, shown, characters, asksForFrames } = await setUp()
    const framing = camera.previewShot(closeUp('ann'))
    aim(closeUp('ann'))
    pass(200)
    await characters.destroyCharacter({ id: 'ann', animated: false })
    pass(SETTLE_MS)
    expect([shown(), asksForFrames()]).toEqual([framing, false])
  })

  test('is measured by a load, which loads no picture of those that left before it', async () => {
    const { assets, characters, seek, pass, shown, camera, aim, picture } = await setUp()
    const framing = camera.previewShot(closeUp('ann'))
    const loads = vi.spyOn(assets, 'texture')
    await seek(async () => {
      for (const visitor of [standing('cat', 900), standing('dan', 300)]) {
        await characters.showCharacter({ ...visitor, cameraBound: true }, undefined, DEFERRED)
        aim(closeUp(visitor.id))
        await characters.destroyCharacter({ id: visitor.id })
      }
    })
    pass(16)
    expect([shown(), Object.keys(picture())]).toEqual([framing, ['ann', 'bob']])
    expect(loads.mock.calls.flat()).toEqual(['dan.png'])
  })

  test('gets the whole move of its shot when it comes', async () => {
    const { aim, pass, shown, characters } = await setUp()
    aim(closeUp('cat', { approach: 1 }), { duration: 2, easing: 'linear' })
    pass(SETTLE_MS)
    await characters.showCharacter({ ...standing('cat', 700), cameraBound: true })
    pass(1000)
    const halfway = shown().z
    pass(SETTLE_MS)
    expect(halfway / shown().z).toBeCloseTo(0.5, 1)
  })
})

describe('switching', () => {
  test.each(MOVING_MODES)('off, a %s camera glides home and lets go, whatever shots still come', async (mode) => {
    const { camera, aim, pass, shown, asksForFrames } = await setUp()
    aim(closeUp('ann'), { mode: 'cut' })
    camera.configure({ enabled: false, motion: { mode } })
    pass(200)
    expect(shown().active).toBe(true)
    camera.shot({ source: 'manual', shot: closeUp('bob') })
    pass(SETTLE_MS)
    expect([shown(), asksForFrames()]).toEqual([DEFAULT_REAL_CAMERA, false])
  })

  test('off, it glides home from where the background stands, and forgets its depth', async () => {
    const { camera, aim, pass, shown, near } = await setUp()
    camera.configure({ enabled: true, backgroundDepth: 1.5 })
    aim(closeUp('ann', { approach: 1 }), { mode: 'cut' })
    const before = near.scaleX
    camera.configure({ enabled: false })
    pass(16)
    expect(near.scaleX / before).toBeCloseTo(1, 2)
    camera.configure({ enabled: true })
    expect(shown().backgroundDepth).toBe(3)
  })

  test('on, it cuts to the shot that came while it was off', async () => {
    const { camera, aim, pass, shown } = await setUp()
    camera.reset()
    aim(closeUp('bob'))
    expect(shown().active).toBe(false)
    camera.configure({ enabled: true })
    pass(16)
    expect(shown()).toEqual(camera.previewShot(closeUp('bob')))
  })

  test('a reset in mid-swing leaves nothing behind', async () => {
    const { camera, aim, pass, shown, containers, asksForFrames } = await setUp()
    aim(closeUp('ann'), { roll: 10 })
    pass(400)
    expect(containers.scene.rotation).not.toBe(0)
    camera.reset()
    expect([shown(), containers.scene.rotation, asksForFrames()]).toEqual([DEFAULT_REAL_CAMERA, 0, false])
  })

  test('a load frames a character that stood there before the camera began, as playing does', async () => {
    const operation = new OPRealCamera({ configure: SWITCH_ON, shot: { source: 'auto', shot: closeUp('bob') } })
    const played = await setUp()
    await operation.run(played.engine)
    played.pass(1000)

    const loaded = await createCameraStage()
    await loaded.seek(async () => {
      for (const character of CAST) await loaded.characters.showCharacter(character, undefined, DEFERRED)
      await operation.runImmediately(loaded.engine)
    })
    loaded.pass(16)
    expect(loaded.director.getRealCamera()).toEqual(played.shown())
    expect(loaded.picture()).toEqual(played.picture())
  })
})

test('frames that fail are logged once, and the move goes on', async () => {
  const warn = muteConsole('warn')
  const { camera, aim, pass, shown, director } = await setUp()
  aim(closeUp('ann'))
  const measure = vi.spyOn(director, 'getRealCameraCoverLayers').mockImplementation(() => {
    throw new Error('lost')
  })
  pass(100)
  measure.mockRestore()
  pass(1000)
  expect(warn).toHaveBeenCalledOnce()
  expect(shown()).toEqual(camera.previewShot(closeUp('ann')))
})
