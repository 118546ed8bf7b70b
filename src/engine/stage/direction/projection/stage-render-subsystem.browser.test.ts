/*
 * Runs a real stage director with its render subsystem on a small test stage, and checks sprite
 * values or drawn pixels after cameras, mouse, focus and scenes have changed. Tests start from
 * setUp, which puts two posts at the same x but at distances 4 and 1, so that one camera move
 * shows as two different shifts. Without the real camera, a layer is expected at its resting base
 * plus its own offset, less the camera offset divided by its distance.
 */
import type { EngineFactories } from '@engine/application/engine/engine-parts'
import { QEVVariableSystem } from '@engine/application/variable/variable-system'
import { sleep } from '@engine/base/signals'
import { DEFAULT_REAL_CAMERA } from '@engine/content/stage/camera'
import { OPExecuteClosure } from '@engine/scripting/operations/execute-closure'
import { QEVScriptingSystem } from '@engine/scripting/runtime/scripting-system'
import { createTestStage, pixelAt } from '@engine/testing/rigs/test-stage'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { QEVObjectType } from '@engine/types/kinds'
import { QEV_SPRITE_ID_WITH_SCENE } from '@engine/types/render'
import { QEV_DEFAULT_SCENE_ID, type SceneMouseParallax } from '@engine/types/scene'
import { Texture } from 'pixi.js'
import { expect, test, vi } from 'vitest'
import { QEVSprite } from '../../sprite/qev-sprite'
import { StageDirector } from '../stage-director'
import { StageRenderSubsystem } from './stage-render-subsystem'

/** The stage is 160 by 90: twelve design pixels make one of its own. */
const PX = 12
const RED = [255, 0, 0, 255]
const BLUE = [0, 0, 255, 255]
const NOTHING = [0, 0, 0, 0]

function paint(color: string, width: number, height: number): Texture {
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const context = canvas.getContext('2d')
  if (context) context.fillStyle = color
  context?.fillRect(0, 0, width, height)
  return Texture.from(canvas)
}

/** A blue post at distance 4 above a red one at distance 1, both 10 wide and beginning at x 100. */
async function setUp(mouseParallax?: SceneMouseParallax, parts?: Partial<EngineFactories>) {
  const stage = createTestStage({
    config: { autoShowSeekLoadingMask: false },
    parts: {
      StageDirector: () => new StageDirector(),
      stageRender: (engine) => new StageRenderSubsystem(engine),
      ...parts,
    },
  })
  await stage.engine.initSubSystems()
  const director = stage.engine.getSubSystem(QEVEngineSubSystem.StageDirector)
  const addLayer = (id: string, texture: Texture, x: number, y: number) => {
    const sprite = new QEVSprite(QEV_SPRITE_ID_WITH_SCENE('yard', id), QEVObjectType.SceneLayer, texture)
    void stage.scene.addSprite(sprite, false)
    // Registers the resting place without moving the sprite, which gets its x and y from the next
    // projection.
    director.preRegisterLayerBase('yard', id, x, y, 1, 1)
    return sprite
  }
  // Sets x on the sprite alone and registers no base: binding takes the base from where the sprite
  // stands.
  const addCharacter = (id: string, x = 0) => {
    const sprite = new QEVSprite(id, QEVObjectType.Character, paint('red', 20, 40))
    sprite.x = x
    void stage.characters.addSprite(sprite, false)
    return sprite
  }
  // The scene is listed before its sprites exist. The projection passes over missing sprites, so
  // renderNow has to follow once they are added.
  director.applyScene('yard', [layer('far', 4), layer('near', 1)], mouseParallax)
  const far = addLayer('far', paint('blue', 10, 40), 100, 0)
  const near = addLayer('near', paint('red', 10, 40), 100, 50)
  director.renderNow()
  return { ...stage, director, far, near, addLayer, addCharacter }
}

function layer(id: string, distance: number, offset?: string) {
  return { id, assetPath: '', distance, offset }
}

test('a moving camera draws near layers farther aside than far ones', async () => {
  const { director, scene, ticker } = await setUp()
  const posts = (farX: number, nearX: number) => {
    ticker.step()
    return [pixelAt(scene, farX, 20), pixelAt(scene, nearX, 70)]
  }
  expect(posts(105, 105)).toEqual([BLUE, RED])
  await director.applyCamera({ offsetX: 80 * PX }, { duration: 100, easing: 'easeInOut' })
  // At an offset of 80, far begins at 100 - 80 / 4 = 80 and near at 100 - 80 = 20, so 85 and 25
  // lie in the middle of the posts.
  expect(posts(85, 25)).toEqual([BLUE, RED])
  expect(posts(105, 105)).toEqual([NOTHING, NOTHING])
  await director.resetCamera({ duration: 50 })
  expect(posts(105, 105)).toEqual([BLUE, RED])
})

test('a shake moves the layers by their distance, ends at rest and then asks for no frames', async () => {
  const { director, engine, scene, ticker, far, near } = await setUp()
  // Long enough to be still running when the clock is paused, so that both posts can be compared
  // at one instant.
  const shake = director.shakeCamera({ amplitude: 40 * PX, frequency: 0.7, duration: 600_000, axis: 'x' })
  await vi.waitUntil(() => Math.abs(near.x - 100) > 20, { interval: 5, timeout: 20_000 })
  engine.getPerformanceClock().pause('look')
  // Distances 4 and 1 make the near post move four times as far.
  expect(near.x - 100).toBeCloseTo((far.x - 100) * 4)
  ticker.step()
  expect([pixelAt(scene, near.x + 5, 70), pixelAt(scene, 105, 70)]).toEqual([RED, NOTHING])

  engine.getPerformanceClock().resume('look')
  // The first shake alone would last 600 seconds, so waiting for both ends in time only if the
  // second one settles it.
  await Promise.all([shake, director.shakeCamera({ amplitude: 40 * PX, frequency: 30, duration: 80 })])
  expect([far.x, near.x, near.y]).toEqual([100, 100, 50])
  const frames = vi.spyOn(window, 'requestAnimationFrame')
  await sleep(60)
  expect(frames).not.toHaveBeenCalled()
})

test('layers follow the mouse but no finger, and glide back when it leaves', async () => {
  const { director, engine, far, near } = await setUp({ amplitudePercent: 10, scale: 1.2 })
  const root = engine.getRootContainerElement()
  const { right, top } = root.getBoundingClientRect()
  const moveToCorner = (pointerType: string) =>
    root.dispatchEvent(new PointerEvent('pointermove', { pointerType, clientX: right + 1, clientY: top - 1 }))
  moveToCorner('touch')
  // A finger leaves the pointer in the centre, while the scale of 1.2 applies wherever the pointer
  // is.
  expect([near.x, near.scaleX]).toEqual([100, 1.2])
  moveToCorner('mouse')
  // Ten percent is 16 of 160 across and 9 of 90 down: far moves by 16 / 4 = 4, near by the full
  // 16. One pixel beyond the corner still counts as the corner.
  expect([far.x, near.x, near.y]).toEqual([96, 84, 59])
  root.dispatchEvent(new PointerEvent('pointerleave'))
  // The comparison can be exact, because the last step of the glide multiplies the pointer by 0.
  await vi.waitUntil(() => near.x === 100, { timeout: 20_000 })

  moveToCorner('mouse')
  await director.applyCamera({ targets: ['characters'] })
  // With a camera that targets only characters, the scene gets neither the shift nor the scale of
  // the mouse.
  expect([near.x, near.scaleX]).toEqual([100, 1])
  await director.resetCamera()
  // Another amplitude makes another parallax key, which puts the pointer back in the centre. Left
  // in the corner, it would draw near at 100 - 32 = 68.
  director.applyScene('yard', [layer('near', 1)], { amplitudePercent: 20, scale: 1.2 })
  expect(near.x).toBe(100)
})

test('a leaving scene keeps its own mouse parallax until it has gone', async () => {
  const { director, engine, near, addLayer } = await setUp({ amplitudePercent: 10, scale: 1.2 })
  const root = engine.getRootContainerElement()
  const { right, top } = root.getBoundingClientRect()
  root.dispatchEvent(new PointerEvent('pointermove', { pointerType: 'mouse', clientX: right, clientY: top }))
  const placed = [near.x, near.y, near.scaleX]
  expect(placed).toEqual([84, 59, 1.2])
  director.applyScene('yard', [layer('next', 1)], { amplitudePercent: 10, scale: 1.5 })
  const next = addLayer('next', paint('blue', 10, 40), 100, 0)
  // Only far is let go, so near has to keep its old view while it is still leaving. Under the view
  // of the new scene it would stand at 100, 50 with scale 1.5.
  director.finalizeLeave(['far'])
  expect([near.x, near.y, near.scaleX, next.x, next.scaleX]).toEqual([...placed, 100, 1.5])
})

test('leaving layers still follow the camera, and a recurring one obeys its new record', async () => {
  const { director, scene, far, near } = await setUp()
  director.applyScene('yard', [layer('near', 2, '(10%, 0)')])
  await director.applyCamera({ offsetX: 40 * PX })
  // far is at 100 - 40 / 4 = 90. near has one sprite for two records, and the new one wins: 10
  // percent of 160 adds 16 and distance 2 halves the shift, so 100 + 16 - 20 = 96.
  expect([far.x, near.x]).toEqual([90, 96])
  // The sprite has to go first, since an unlisted layer keeps its base for as long as its sprite
  // stands.
  await scene.removeSprite(far.id, false)
  director.finalizeLeave(['far', 'near'])
  expect([director.getLayerBase('yard', 'far'), director.getLayerBase('yard', 'near')?.baseX]).toEqual([undefined, 100])
})

test('a scene that is listed again, because the next one did not load, is not moved twice by the camera', async () => {
  const { director, near } = await setUp()
  await director.applyCamera({ offsetX: 40 * PX })
  director.applyScene('void', [layer('lost', 1)])
  director.finalizeLeave(['far', 'near'])
  director.replaceSceneForSeek('yard', [layer('far', 4), layer('near', 1)])
  // The kept base gives 100 - 40 = 60. A base adopted from the sprite as projected would be 60
  // already, and would give 20.
  expect(near.x).toBe(60)
})

test('batches hold the projection back until the outermost ends', async () => {
  const { director, near } = await setUp()
  director.beginSeekPresentationBatch()
  director.beginSeekPresentationBatch()
  // This inner batch ends while both seek batches are open, so its end must not project.
  director.batch(() => director.setLayerBase('yard', 'near', { baseX: 30 }))
  await director.applyCamera({ offsetX: 10 * PX })
  director.completeSeekPresentationBatch()
  expect(near.x).toBe(100)
  director.completeSeekPresentationBatch()
  // Both held changes arrive together: 30 - 10 = 20. The patch names only baseX, so y keeps its
  // 50.
  expect([near.x, near.y]).toEqual([20, 50])

  director.batch(() => {
    // No seek batch is open any more, and this surplus call must not end the batch around it.
    director.completeSeekPresentationBatch()
    director.setLayerBase('yard', 'near', { baseX: 60 })
    expect(near.x).toBe(20)
  })
  expect(near.x).toBe(50)
})

test('depth of field blurs by distance from the focus; the global camera outranks the portrait camera', async () => {
  const { director, far, near } = await setUp()
  const blurs = () => [far.getDepthBlur(), near.getDepthBlur()]
  director.applyPortraitCamera({ focalDistance: 4, depthBlurStrength: 1 })
  // The portrait camera leaves the scene sharp until depthBlurBackground is set.
  expect(blurs()).toEqual([0, 0])
  director.applyPortraitCamera({ depthBlurBackground: true })
  // The focus lies at 4, on the far post, so only the near one blurs.
  expect(blurs()).toEqual([0, 12])
  await director.applyCamera({ focalDistance: 1.25, blurStrength: 0.25 })
  // The focus of the global camera at 1.25 replaces the one at 4, which would have kept far sharp.
  expect(blurs()).toEqual([4.125, 0])
  await director.applyCamera({ targets: ['characters'] })
  // A global camera that does not target the scene also keeps the background blur of the portrait
  // camera off it.
  expect(blurs()).toEqual([0, 0])
})

test('a blurred picture that fills the stage is opaque up to the edges', async () => {
  const { director, scene, ticker, addLayer } = await setUp()
  director.applyScene('yard', [layer('sky', 2)])
  // Covers the 160 by 90 stage exactly, which makes the projection treat it as filling the stage
  // when it blurs.
  addLayer('sky', paint('blue', 160, 90), 0, 0)
  await director.applyCamera({ focalDistance: 0.5, blurStrength: 2 })
  ticker.step()
  const corners = [
    [0, 0],
    [159, 89],
  ] as const
  expect(corners.map(([x, y]) => pixelAt(scene, x, y))).toEqual([BLUE, BLUE])
})

test('binding leaves a character as it stands; then cameras and focus place it', async () => {
  const { director, addCharacter } = await setUp()
  const ann = addCharacter('ann', 60)
  ann.applyCharacterStyle({ scale: 2 })
  director.ensureVisibleCharactersCameraBound()
  // The style scale of 2 is divided out of the base, 2 / 2 = 1. Left in, it would be applied a
  // second time by the projection.
  expect([ann.x, ann.scaleX, director.getCharacterBase('ann')?.baseScaleX]).toEqual([60, 2, 1])

  await director.applyCamera({ offsetX: 20 * PX, zoom: 1.5 })
  director.applyPortraitCamera({ zoom: 2 })
  // The place is 60 - 20 = 40, and the scale is style 2 times camera 1.5 times portrait 2. Neither
  // zoom moves x.
  expect([ann.x, ann.scaleX]).toEqual([40, 6])
  director.setCharacterFocus({ characterIds: ['ann'], focusDistance: 2, focusScale: 0.5 })
  // Focus distance 2 halves the camera shift: 60 - 20 / 2 = 50. The scale falls to a quarter, of
  // which focusScale accounts for one half.
  expect([ann.x, ann.scaleX]).toEqual([50, 1.5])
  director.stageCharacter.hideCharacter('ann')
  expect(director.getCharacterBase('ann')).toBeUndefined()
})

test('bound characters are ordered by pose layer, distance and focus, around those that are not', async () => {
  const { director, engine, characters, addCharacter } = await setUp()
  const [ann] = ['ann', 'extra', 'bo', 'cy'].map((id) => addCharacter(id))
  const order = () => characters.getOffscreenContainer()?.children.map(({ label }) => label)
  director.bindCharactersForRealCamera({ ann: 1, bo: 1, cy: 2 })
  // Bound characters trade only the places 0, 2 and 3 among themselves, so extra stays at 1. ann
  // and bo tie at distance 1 and keep their order.
  expect(order()).toEqual(['cy', 'extra', 'ann', 'bo'])
  expect(engine.getParticleCameraFrame().characters?.map(({ distance }) => distance)).toEqual([2, 1, 1])
  director.setCharacterFocus({ characterIds: ['ann'], centerStrength: 0.5 })
  // At equal distance the stronger focus is drawn later, and so in front.
  expect(order()).toEqual(['cy', 'extra', 'bo', 'ann'])
  ann?.setCharacterPoseLayer(-1)
  // The pose layer was set on the sprite itself, so a projection is asked for here. The layer
  // outranks distance: ann comes first although cy is farther away.
  director.renderNow()
  expect(order()).toEqual(['ann', 'extra', 'cy', 'bo'])
})

test('characters that a seek brings on stand in the order of their depth when it ends', async () => {
  const { director, engine, characters, addCharacter } = await setUp(undefined, {
    ScriptingSystem: (owner) => new QEVScriptingSystem(owner),
    VariableSystem: (owner) => new QEVVariableSystem(owner),
  })
  const bringOn = () => {
    // Added with the near one first, so the expected order can only come from sorting by depth.
    for (const id of ['near', 'far']) addCharacter(id)
    director.bindCharactersForRealCamera({ near: 1, far: 2 })
  }
  let orderAtTarget: string[] | undefined
  // Read inside the second operation, because the order must already hold when that runs, not only
  // after the run has settled.
  const look = () => {
    orderAtTarget = characters.getOffscreenContainer()?.children.map(({ label }) => label)
  }
  await engine.run([new OPExecuteClosure({ closure: bringOn }), new OPExecuteClosure({ closure: look })], 1)
  expect(orderAtTarget).toEqual(['far', 'near'])
})

test('a character that moves does not have the scene drawn again, a camera that changes does', async () => {
  const { director, scene, addCharacter } = await setUp()
  addCharacter('ann')
  director.ensureVisibleCharactersCameraBound()
  // Spied on only after binding, so that redraws of the set-up do not count.
  const redraw = vi.spyOn(scene, 'markRenderDirty')
  director.setCharacterBase('ann', { baseX: 30 })
  expect(redraw).not.toHaveBeenCalled()
  // A vignette moves no layer, so no sprite is written to. The redraw has to come from the camera
  // itself being another one.
  await director.applyCamera({ vignetteIntensity: 1 })
  expect(redraw).toHaveBeenCalled()
})

test('a scene without an id and the default scene have the same sprites, and so the same bases', async () => {
  const { director } = await setUp()
  director.applyScene(undefined, [layer('sky', 1)])
  // Written under the default id and read without one. The layer has no sprite, so the patch goes
  // onto a base at 0, 0 with scale 1.
  director.setLayerBase(QEV_DEFAULT_SCENE_ID, 'sky', { baseX: 7 })
  expect(director.getLayerBase(undefined, 'sky')?.baseX).toBe(7)
})

test('the real camera projects in depth, while subjects and cover are measured at rest', async () => {
  const { director, addCharacter, addLayer, near } = await setUp()
  director.applyScene('yard', [layer('wall', 1), layer('shifted', 1, '(2%, 0)'), layer('near', 1)])
  // Half a pixel off the left edge is within the cover tolerance of 1. The 2 percent of the other
  // picture are 3.2 pixels, which rules it out.
  addLayer('wall', paint('blue', 160, 90), 0.5, 0)
  addLayer('shifted', paint('blue', 160, 90), 0, 0)
  const ann = addCharacter('ann', 60)
  director.bindCharactersForRealCamera({ ann: 2 })
  director.setRealCamera({ ...DEFAULT_REAL_CAMERA, active: true, z: 1 })
  // Points spread from the middle of the stage at x 80: ann goes to 80 - 20 * 2 = 40, near to 80 +
  // 20 * 1.5 = 110.
  expect([ann.x, ann.scaleX, near.x, near.scaleX]).toEqual([40, 2, 110, 1.5])
  expect(director.getCharacterDisplayBounds('ann')).toEqual({ x: 40, y: -45, width: 40, height: 80 })
  // The edges are those at rest, not as projected. The posts are too small to cover the stage, and
  // the wall lies at 2.6, behind ann at 2, although 1 was asked for.
  expect(director.getRealCameraCoverLayers(1)).toEqual([{ left: 0.5, top: 0, right: 160.5, bottom: 90, depth: 2.6 }])

  const bottomWith = (height: number) => {
    ann.texture = paint('red', 20, height)
    return director.getRealCameraSubject('ann')?.bottom
  }
  expect(director.getRealCameraSubject('ann')).toEqual({ centerX: 70, top: 0, bottom: 40, depth: 2 })
  // The first measurement locked a height of 40, which allows changes up to 10. 48 differs by 8
  // and keeps the old bounds, 52 differs by 12 and replaces them.
  expect([bottomWith(48), bottomWith(52)]).toEqual([40, 52])
  director.setRealCamera({ ...DEFAULT_REAL_CAMERA, active: true, z: 1.9 })
  // The camera at 1.9 has come within 0.1 of ann at depth 2, where she is faded out entirely.
  expect(ann.getCameraFade()).toBe(0)
  director.resetRealCamera()
  expect([ann.x, ann.getCameraFade()]).toEqual([60, 1])
})

test('a portrait that is anchored by its pivot is measured where it is drawn', async () => {
  const { director, addCharacter } = await setUp()
  // The pivot is the middle of the lower edge of the 20 by 40 picture, so it spans -10 to 10
  // across and -40 to 0 down around x 60. Without the pivot the centre would come out as 70.
  addCharacter('ann', 60).rawSprite.pivot.set(10, 40)
  director.bindCharactersForRealCamera({ ann: 1 })
  expect(director.getRealCameraSubject('ann')).toEqual({ centerX: 60, top: -40, bottom: 0, depth: 1 })
})
