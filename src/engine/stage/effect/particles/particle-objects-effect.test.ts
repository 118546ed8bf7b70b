/*
 * Drives particle effects in a test engine, one hand-stepped frame at a time, and checks what ends
 * up on the sprites. The setup helper keeps a camera that the fake stage render hands to the
 * effect, so a test changes the camera and steps time in one call. Tests without a camera binding
 * cover motion, wind, fades and disposal; the others bind the camera and check pans, zooms and
 * sorting between characters. Where exact numbers matter, a test pins depth, scale or position so
 * that chance plays no part.
 */
import { registerTextureResidency } from '@engine/application/assets/textures/texture-residency'
import { IDENTITY_PARTICLE_CAMERA_FRAME } from '@engine/content/stage/follow-camera'
import { resolveParticleEffectOptions } from '@engine/content/stage/particle-options'
import { fake } from '@engine/testing/fakes/fake'
import { countedTexture } from '@engine/testing/fakes/fake-display'
import { muteConsole } from '@engine/testing/probes/console'
import { createTestEngine } from '@engine/testing/test-engine'
import type { ParticleCameraFrame } from '@engine/types/stage'
import { Container, Sprite } from 'pixi.js'
import { describe, expect, test, vi } from 'vitest'
import { Gusts } from './gusts'
import type { ParticleObject } from './particle'
import type { ParticleCameraBinding } from './particle-camera'
import { type ParticleEffectSetup, ParticleObjectsEffect } from './particle-objects-effect'

const WIDTH = 1000
const HEIGHT = 500
const STEP_MS = 1000 / 60

/** Nothing moves these but the camera. */
const STILL = {
  count: 200,
  depth_min: 1,
  depth_max: 10,
  gravity: { y: 0 },
  wind: { random_wind_duration: 0 },
  randomVelocity: { factor_x: 0 },
  randomWalkProbability: 0,
}

function setUp(overrides: object, setup: Partial<ParticleEffectSetup> = {}, preset = 'LIGHT_SNOW') {
  // Read through the closure at each request, so a reassignment reaches the engine without further
  // wiring.
  let camera: ParticleCameraFrame = IDENTITY_PARTICLE_CAMERA_FRAME
  const { engine, ticker, assets } = createTestEngine({
    config: { width: WIDTH, height: HEIGHT },
    parts: { stageRender: () => fake({ getParticleCameraFrame: () => camera }) },
  })
  const options = resolveParticleEffectOptions(preset, JSON.stringify(overrides))
  const effect = new ParticleObjectsEffect(engine, { id: 'e', texture: assets.texture('flake'), options, ...setup })
  // Changes add up: a zoom or an offset stays in force for later frames until it is overridden.
  // The ticker gets milliseconds, the effect gets steps, so 100 ms counts as 6 steps.
  function frame(change: Partial<ParticleCameraFrame> = {}, ms = STEP_MS): void {
    camera = { ...camera, ...change }
    ticker.step(ms)
    effect.onUpdate(ms / STEP_MS)
  }
  function first(): ParticleObject {
    const [particle] = effect.particleObjects
    if (!particle) throw new Error('There are no particles.')
    return particle
  }
  // The flakes stand two levels down, inside containers under the root, and zoom ghosts are listed
  // with them.
  const sprites = () => effect.parentSprite.rawSprite.children.flatMap(({ children }) => children)
  return { effect, frame, first, sprites }
}

describe('motion', () => {
  test('at ten frames a second no flake is lost in a minute, and all go on falling', () => {
    const { effect, frame } = setUp({ count: 300 }, {}, 'MODERATE_SNOW')
    // 600 frames of 100 ms make the minute.
    for (let count = 0; count < 600; count++) frame({}, 100)
    const before = effect.particleObjects.map(({ y }) => y)
    frame({}, 100)
    // A flake that has just come back at the top has a smaller y than before, so standing exactly
    // at -250 counts as falling too.
    const falling = effect.particleObjects.filter(({ y }, index) => y > (before[index] ?? 0) || y === -HEIGHT / 2)
    expect(falling.length).toBeGreaterThan(295)
    expect(effect.particleObjects.every(({ x, y, z }) => Number.isFinite(x + y + z))).toBe(true)
  })

  test('a flake reaches the speed at which the air carries its weight, slowed on screen by its depth', () => {
    const weight = { mass: 2, random_mass_possibility: 0, gravity: { y: 0.5 }, airResistance: 1 }
    const { frame, first } = setUp({ ...STILL, ...weight, count: 1, depth_min: 4, depth_max: 4 })
    // Lets the speed settle first, so that the one step after the move to y = 0 measures it: 10
    // over depth 4 is 2.5.
    for (let count = 0; count < 200; count++) frame()
    first().moveTo(10, 0)
    frame()
    expect(first().sprite.y).toBeCloseTo(10 / 4)

    // Starts at 600, below the 500 high view, and the next step brings the flake back at -250 with
    // its x kept.
    first().moveTo(10, 1.2 * HEIGHT)
    frame()
    expect([first().sprite.x, first().sprite.y]).toEqual([10, -HEIGHT / 2])
  })

  test('a fixed orientation and a fixed size hold for every particle', () => {
    const { effect, frame } = setUp({
      count: 20,
      depth_min: 4,
      depth_max: 4,
      orientation_degrees: 90,
      scale_percent: 300,
    })
    frame()
    // Joined into strings because a Set compares arrays by identity, and equal looks would not
    // merge.
    const looks = effect.particleObjects.map(({ sprite }) => [sprite.rotation, sprite.skew.x, sprite.scale.x].join())
    expect([...new Set(looks)]).toEqual([`${Math.PI / 2},0,1.5`])
  })

  test.each([
    [{}, [0, 0.5, 1, 0.5]],
    [{ smooth_wind_factor: 0 }, [0, 1, 1, 1]],
    [{ random_wind_duration: 0 }, [0, 0, 0, 0]],
    [{ random_wind_duration: 0, random_wind_interval: 0 }, [0, 0, 0, 0]],
  ])('a gust with %j blows %j', (change, forces) => {
    // Equal limits fix the peak at 1, so each result reads directly as a share of the full force.
    const peak = { random_wind_force_x_min: 1, random_wind_force_x_max: 1 }
    const wind = { ...resolveParticleEffectOptions('LIGHT_SNOW').wind, ...peak, ...change }
    const gusts = new Gusts()
    // One instance takes all four calls, so the clock stands at 23, 91, 159 and 227 steps. A
    // smoothing factor of 0 makes the ramp 0 and skips it, and with interval and duration both 0
    // the modulo by zero is never reached.
    expect([23, 68, 68, 68].map((steps) => gusts.advance(wind, steps))).toEqual(forces)
  })
})

describe('fades', () => {
  test('a fade-out goes on from where the fade-in had got to', () => {
    const { effect, frame, first } = setUp(STILL, { fadeInMs: 100 })
    // Expected opacities are shares of the flake's own base opacity, which need not be 1.
    const full = first().baseOpacity
    expect(first().sprite.alpha).toBe(0)
    frame({}, 50)
    effect.fadeOut(100)
    frame({}, 50)
    expect(first().sprite.alpha).toBeCloseTo(full / 2)
    frame({}, 10)
    expect(first().sprite.alpha).toBeCloseTo(full / 4)
  })

  test('a hidden effect stands still, but its fade-out ends, once', () => {
    const { effect, frame, first } = setUp({ count: 1 })
    const { y } = first()
    let ends = 0
    effect.parentSprite.visible = false
    effect.fadeOut(20, () => ends++)
    // Four frames last about 67 ms, well past the 20 ms fade, so a callback that fired again on a
    // later frame would be counted.
    for (let count = 0; count < 4; count++) frame()
    expect([first().y, ends]).toEqual([y, 1])
  })
})

test('a flake that cannot be destroyed keeps neither the others nor the picture', () => {
  const warn = muteConsole('warn')
  const texture = countedTexture()
  let holds = 0
  registerTextureResidency(texture, { retain: () => holds++, release: () => holds-- })
  const { effect, first } = setUp({ ...STILL, count: 3 }, { texture })
  const sprites = effect.particleObjects.map(({ sprite }) => sprite)
  // Only the first flake throws. The other two must still be destroyed, the texture hold must
  // return to 0, and the failure must show up as a single warning.
  vi.spyOn(first().sprite, 'destroy').mockImplementation(() => {
    throw new Error('stuck')
  })
  effect.dispose()
  expect([sprites.map(({ destroyed }) => destroyed), holds]).toEqual([[false, true, true], 0])
  expect(warn).toHaveBeenCalledOnce()
})

describe('under the camera', () => {
  // Defaults to a layer at distance 1 with full depth, in a container that stands still.
  const bound = (binding: Partial<ParticleCameraBinding>) => ({
    cameraBinding: { parentFollowsCamera: false, resolveLayerDistance: () => 1, depthPercent: 100, ...binding },
  })

  // Depths run from 1 to 10, so depth 1 gives factor 2 and depth 10 gives factor 1: a pan of -100
  // shifts them by -200 and -100. In the last row the container makes -100 of the -200 itself,
  // which leaves -100 for the sprite.
  test.each<[string, Partial<ParticleCameraBinding>, number, number]>([
    ['the nearest flake moves twice as far as its layer', {}, 1, -200],
    ['the farthest flake moves with its layer', {}, 10, -100],
    ['without depth a far layer moves less', { depthPercent: 0, resolveLayerDistance: () => 2 }, 1, -50],
    ['a container that moves with the camera is not moved twice', { parentFollowsCamera: true }, 1, -100],
  ])('in a pan %s', (_, binding, depth, shift) => {
    const { frame, first } = setUp(STILL, bound(binding))
    // An area without width or height puts the flake exactly at 500, 0.
    first().scatter({ left: 500, right: 500, top: 0, bottom: 0 }, depth)
    frame({ offsetX: -100 })
    expect(first().sprite.x).toBeCloseTo(500 + shift)
  })

  test.each([0, 100])(
    'with depth %i%% the field fills the view however far the camera pans and zooms',
    (depthPercent) => {
      const { frame, sprites } = setUp({ ...STILL, count: 2000 }, bound({ depthPercent }))
      // Ends at a zoom of about 7.2 and a pan of 9000, nine view widths. Steps of 2 percent stay
      // far below the limit for a camera cut.
      for (let count = 1; count <= 100; count++) frame({ zoom: 1.02 ** count, offsetX: count * 90 })
      // Outlasts the 300 ms cross-fade with the camera at rest, so ghosts are hidden and no flake
      // is counted twice.
      frame({}, 300)
      const inView = sprites().filter(({ x, y, visible }) => visible && x > 0 && x < WIDTH && y > 0 && y < HEIGHT)
      expect(inView.length).toBeGreaterThan(250)
      expect(inView.length).toBeLessThan(1000)
    },
  )

  test('a zoom cross-fades a flake between two levels; a pan and a cut make no ghosts', () => {
    const { frame, first, sprites } = setUp({ ...STILL, count: 1 }, bound({ depthPercent: 0 }))
    const opacities = () => sprites().flatMap(({ visible, alpha }) => (visible ? alpha / first().baseOpacity : []))
    // Zooming to 4.4 and back to 1.9 are both jumps large enough to be cuts, so the level changes
    // without a ghost. 2.05 is 1.04 octaves, still inside the hysteresis of 0.06 above level 0.
    for (const change of [{}, { offsetX: 300 }, { zoom: 4.4 }, { zoom: 1.9 }, { zoom: 2.05 }]) frame(change)
    expect(sprites()).toHaveLength(1)
    // 2.2 is 1.14 octaves, which passes 1.06 and starts the cross-fade to level 1. After 75 of 300
    // ms the flake has a quarter of its opacity and the ghost three quarters.
    frame({ zoom: 2.2 })
    frame({}, 75)
    expect(opacities()).toEqual([expect.closeTo(0.25), expect.closeTo(0.75)])
    frame({}, 225)
    expect(opacities()).toEqual([1])
  })

  test('zooming in, a flake grows and streams outwards, fades as it passes, and comes back far away', () => {
    const { frame, first } = setUp({ ...STILL, count: 1, random_scale_possibility: 0 }, bound({}))
    const { sprite } = first()
    first().scatter({ left: 501, right: 501, top: 250, bottom: 250 }, 1)
    // Gives the camera a previous layer to compare with. Without it the zoom would count as a cut
    // and move nothing in depth.
    frame()
    frame({ zoom: 1.05 })
    // Depth 1 of 10 is a rest ratio of 0.1, and a zoom multiplies the remaining 0.9, so 1.05
    // leaves a ratio of 0.055. The flake grows about 1.82 times and fades to 0.375.
    const ratio = 1 - 0.9 * 1.05
    expect(sprite.scale.x).toBeCloseTo(0.1 / ratio)
    expect(sprite.x).toBeCloseTo(500 + (1.05 * 0.1) / ratio)
    expect(sprite.alpha / first().baseOpacity).toBeCloseTo((ratio - 0.04) / 0.04)
    // Now the ratio would be 1 - 0.9 * 1.08 = 0.028, below the pass ratio of 0.04, so it wraps to
    // about 0.98, which is depth 9.8. The flake starts a new fade-in there, hence opacity 0.
    frame({ zoom: 1.08 })
    expect([first().z, sprite.alpha]).toEqual([expect.closeTo(9.8, 1), 0])
  })

  test('flakes stand between the characters by depth, and leave their layer clean', () => {
    const { effect, frame } = setUp(STILL, bound({ interleaveCharacters: true }))
    const parent = new Container()
    const characters = [0.8, 0.4].map((distance) => ({
      displayObject: parent.addChild(new Sprite()),
      parent,
      distance,
    }))
    // The third slot names a parent that its sprite does not stand in, so it must get no bucket.
    frame({ characters: [...characters, { displayObject: new Sprite(), parent, distance: 0.6 }] })
    for (const { sprite, z } of effect.particleObjects) {
      const place = parent.children.indexOf(sprite.parent ?? sprite)
      // The children run character, bucket, character, bucket. Below depth 4 a flake is nearer
      // than both characters and goes into the bucket at 3, from 4 to 8 into the one at 1, and a
      // farther flake stays outside this parent, hence -1.
      expect(place).toBe(z < 4 ? 3 : z < 8 ? 1 : -1)
    }
    const sprites = effect.particleObjects.map(({ sprite }) => sprite)
    effect.dispose()
    // The two characters remain, so both buckets are gone.
    expect([parent.children.length, sprites.every(({ destroyed }) => destroyed)]).toEqual([2, true])
  })

  test('an effect outlives the character layer that held its flakes', () => {
    const { effect, frame } = setUp(STILL, bound({ interleaveCharacters: true }))
    const parent = new Container()
    frame({ characters: [{ displayObject: parent.addChild(new Sprite()), parent, distance: 0.5 }] })
    // Destroys the bucket and the flakes in it before the effect is disposed, which must then pass
    // over them.
    parent.destroy({ children: true })
    expect(() => effect.dispose()).not.toThrow()
  })
})
