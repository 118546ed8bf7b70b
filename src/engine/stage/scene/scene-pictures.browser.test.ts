/*
 * Draws scenes on a 320 by 180 test stage and judges the resulting pixels: transitions part of the
 * way, lighting, rule images, and a seek compared with normal play. setUp builds the stage and
 * freezes the page's clock, so tweens move only when pictureAt advances it. Within pictureAt the
 * order matters: start the change, wait until it is under way, move the clock, capture, then
 * settle and await the change.
 */
import { resolveBuiltinTransitionRuleUrl } from '@engine/application/assets/builtin-transition-rules'
import { registerTextureResidency } from '@engine/application/assets/textures/texture-residency'
import { DEFAULT_SCENE_LIGHTING } from '@engine/content/stage/lighting'
import { OPChangeScene } from '@engine/scripting/operations/stage/change-scene'
import { fake } from '@engine/testing/fakes/fake'
import { expectContactSheet, loadImage, paint } from '@engine/testing/probes/pictures'
import { createTestStage, pixelAt } from '@engine/testing/rigs/test-stage'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { SCENE_TRANSITION_MODES, type SceneData, type SceneLayerData } from '@engine/types/scene'
import { Texture } from 'pixi.js'
import { expect, test, vi } from 'vitest'
import { StageRenderSubsystem } from '../direction/projection/stage-render-subsystem'
import { StageDirector } from '../direction/stage-director'
import { QEVSceneSystem } from './scene-system'
// Fetched ahead, as the clock stands still.
import '../transition/advanced-transition'

const PICTURES = 'src/engine/stage/scene/pictures'
const WIDTH = 320
const HEIGHT = 180
/**
 * In milliseconds of the frozen clock, so a share of 0.25 moves it by 250,000.
 */
const DURATION = 1_000_000

function landscape(sky: string, ground: string, disc: string, discX: number): Texture {
  return Texture.from(
    paint(WIDTH, HEIGHT, (pen) => {
      pen.fillStyle = sky
      pen.fillRect(0, 0, WIDTH, HEIGHT)
      pen.fillStyle = ground
      // Eight columns climb to the right: the top is at y = 150 for x = 0 and at 115 for x = 280.
      // The picture is thus lopsided, and a mirrored or shifted one would look different.
      for (let x = 0; x < WIDTH; x += 40) pen.fillRect(x, 150 - x / 8, 30, HEIGHT)
      pen.fillStyle = disc
      pen.arc(discX, 55, 30, 0, 2 * Math.PI)
      pen.fill()
    }),
  )
}

/** A picture whose left and right halves each have one colour. */
function halves(left: string, right = left): Texture {
  // 64 by 36 has the stage's proportions at a fifth of its size. Stretched over the stage, the two
  // colours meet at x = 160.
  return Texture.from(
    paint(64, 36, (pen) => {
      pen.fillStyle = left
      pen.fillRect(0, 0, 32, 36)
      pen.fillStyle = right
      pen.fillRect(32, 0, 32, 36)
    }),
  )
}

async function setUp() {
  const stage = createTestStage({
    config: { width: WIDTH, height: HEIGHT },
    parts: {
      SceneSystem: (engine) => new QEVSceneSystem(engine),
      StageDirector: () => new StageDirector(),
      stageRender: (engine) => new StageRenderSubsystem(engine),
      // Claiming the built-in defaults sends a cover through the group fade instead of a slot
      // animation for each sprite.
      CustomSlotSystem: () => fake({ isSlotUsingBuiltInDefaults: () => true }),
    },
  })
  const { engine, assets, ticker, scene: layer } = stage
  await engine.initSubSystems()
  const scenes = engine.getSubSystem(QEVEngineSubSystem.SceneSystem)
  assets.provide('night', landscape('#16214d', '#3d5a99', '#dfe8ff', 70))
  assets.provide('day', landscape('#ffc978', '#3f9b52', '#e8442e', 230))

  // Tweens run on the page's clock, and this way they stand still until the test moves them.
  let now = performance.now()
  vi.spyOn(performance, 'now').mockImplementation(() => now)

  function picture(): HTMLCanvasElement {
    // The step comes before the capture, so tweens take up the current clock value and the picture
    // shows it.
    ticker.step()
    return layer.captureScreenshotCanvas({ width: WIDTH, height: HEIGHT }) ?? expect.fail('The layer has no picture.')
  }
  async function show(layers: SceneData['layers'], record: Partial<SceneData> = {}): Promise<void> {
    // The spread order lets record replace the duration of 0, but not the layers.
    await scenes.changeScene({ transition_duration: 0, ...record, layers })
    ticker.step()
  }
  /** From night to day; returns the picture at that share of the duration, and leaves the transition finished. */
  async function pictureAt(share: number, record: Partial<SceneData>): Promise<HTMLCanvasElement> {
    await show({ uri: 'night' })
    const change = scenes.changeScene({ layers: { uri: 'day' }, transition_duration: DURATION, ...record })
    // A cut starts no tween, so there the topmost sprite showing 'day' is the sign; other modes
    // are recognised by a running tween. Moving the clock before a tween has started would lose
    // the share, as the tween would count from the later time.
    await vi.waitUntil(
      () => layer.getSpriteList().at(-1)?.texture === assets.texture('day') || !engine.sceneTweenGroup.isEmpty,
      { timeout: 20_000 },
    )
    now += share * DURATION
    const midway = picture()
    // The clock stands still again, so an unfinished change would never resolve by itself; its
    // tweens have to be ended first.
    await scenes.settleSceneTransitions()
    await change
    return midway
  }
  return { ...stage, layer, scenes, picture, show, pictureAt }
}

async function ruleImage(number: string): Promise<HTMLImageElement> {
  const url = resolveBuiltinTransitionRuleUrl(`builtin-transition-rules/mask-${number}.png`)
  return loadImage(url ?? expect.fail(`Rule ${number} is not shipped.`))
}

test('every mode has its look part of the way, and leaves nothing but the new scene', async () => {
  const { assets, layer, picture, pictureAt, show } = await setUp()
  assets.provide('rule', Texture.from(await ruleImage('31')))
  await show({ uri: 'day' })
  const day = picture().toDataURL()

  const sheet = new Map<string, HTMLCanvasElement>()
  const shoot = async (name: string, record: Partial<SceneData>) => {
    // Eased-out modes are nearly over at half time, and colour fades are at their blankest.
    const isEarly = /slide|rotate|zoom|page|fade-to/.test(name)
    // Names begin with the mode, so variants follow the same pattern: 'page-turn with …' is taken
    // at 0.25 and 'iris with …' at 0.46.
    sheet.set(name, await pictureAt(isEarly ? 0.25 : 0.46, record))
    // Comparing to a boolean keeps two long data URLs out of a failure message.
    expect(picture().toDataURL() === day, `${name} ends on the new scene`).toBe(true)
    expect(layer.getOffscreenContainer()?.children, name).toHaveLength(1)
  }
  for (const mode of SCENE_TRANSITION_MODES) {
    // The rule_uri goes to every mode, but only 'rule' loads it.
    await shoot(mode, { transition_mode: mode, transition_options: { rule_uri: 'rule' } })
  }
  const variants = [
    ['iris', { edge_softness: 0.1, center_x: 0.25, center_y: 0.75 }],
    ['radial-wipe', { edge_softness: 0.05, direction: 'counterclockwise' }],
    ['page-turn', { direction: 'right-to-left', page_shadow: 1 }],
    ['slide', { direction: 'bottom-to-top' }],
    ['blinds', { direction: 'horizontal', strips: 5 }],
    ['barn-door', { direction: 'vertical', center_y: 0.2 }],
    ['diagonal-wipe', { direction: 'bottom-right-to-top-left' }],
    ['rule', {}],
  ] as const
  for (const [mode, options] of variants) {
    await shoot(`${mode} with ${JSON.stringify(options)}`, { transition_mode: mode, transition_options: options })
  }
  await expectContactSheet(`${PICTURES}/transitions.png`, sheet, 5)
  // Nothing is still held after all these changes, although 'day' stands: holds of the loading
  // step end with each change.
  expect(assets.unreleased()).toEqual([])
})

test('a reveal measures on the stage, also when the camera has moved the whole layer', async () => {
  const { layer, pictureAt } = await setUp()
  // The iris centre is 0.25 × 320 = 80 on the picture, and the shift of 100 puts it at x = 180 in
  // the capture.
  layer.getOffscreenContainer()?.position.set(100, 0)
  const transition_options = { edge_softness: 0.01, center_x: 0.25 }
  const midway = (await pictureAt(0.2, { transition_mode: 'iris', transition_options })).getContext('2d')
  const redAt = (x: number) => midway?.getImageData(x, 90, 1, 1).data[0]
  // At y = 90 both pictures show sky. Red 0xff at 180 is the day inside the opening, and 0x16 at
  // 40 pixels to either side is still the night.
  expect([140, 180, 220].map(redAt)).toEqual([0x16, 0xff, 0x16])
})

test('each of the 41 rule images is a file that runs from black to white', async () => {
  // Numbers 0 to 39 and then 50 make 41; padding turns 5 into '05' for the file name.
  for (const number of [...Array(40).keys(), 50]) {
    const image = await ruleImage(String(number).padStart(2, '0'))
    expect(image.src).not.toMatch(/^data:/)
    const pen = paint(image.width, image.height, (pen) => pen.drawImage(image, 0, 0)).getContext('2d')
    // Every fourth byte is a pixel's red value, which stands for its grey. The set leaves at most
    // 256 values, few enough to spread into Math.min and Math.max.
    const greys = new Set(pen?.getImageData(0, 0, image.width, image.height).data.filter((_, at) => at % 4 === 0))
    expect([Math.min(...greys) < 8, Math.max(...greys), greys.size > 100], image.src).toEqual([true, 255, true])
  }
})

// The light hangs over the middle. At (80, 90) and (240, 90) it is 0.444 to the side and 0.5 above the surface.
test.each<[string, Partial<SceneLayerData>, [left: number, right: number]]>([
  ['no map leaves the picture unlit', {}, [255, 255]],
  ['a map that is missing counts as absent', { normal_uri: 'lost' }, [255, 255]],
  ['normals turn one half to the light and the other away', { normal_uri: 'facing-right' }, [148, 9]],
  ['normals of strength 0 are flat', { normal_uri: 'facing-right', normal_strength: 0 }, [111, 111]],
  ['depth moves the surface towards the light', { depth_uri: 'near-far', depth_strength: 0.5 }, [88, 99]],
  ['depth can be inverted', { depth_uri: 'near-far', depth_strength: 0.5, invert_depth: true }, [99, 88]],
])('lighting: %s', async (_, maps, expected) => {
  const { assets, layer, show } = await setUp()
  assets.provide('white', halves('#fff'))
  // Read as a normal, #da80da is about (0.71, 0, 0.71): tilted 45 degrees to the right. The left
  // half therefore faces the central light and the right half turns away from it.
  assets.provide('facing-right', halves('#da80da'))
  assets.provide('near-far', halves('#fff', '#000'))
  assets.remove('lost')
  // Without ambient light and with a pure red lamp, the red channel of a white picture gives the
  // strength of the light alone.
  const lighting = { enabled: true, ambient: 0, intensity: 1, color: '#ff0000', position: [0.5, 0.5, 0.5] } as const
  await show({ uri: 'white', ...maps }, { lighting })
  const reds = [80, 240].map((x) => pixelAt(layer, x, 90)[0])
  // A precision of -0.8 allows a difference of 10^0.8 / 2, about 3 levels out of 255.
  expect(reds).toEqual(expected.map((red) => expect.closeTo(red, -0.8)))
})

test('a seek lands on the picture that playing gives, with camera, depth and light', async () => {
  const { engine, assets, layer, scenes, picture } = await setUp()
  const director = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
  // The pen's default black on a transparent ground leaves a block through which the day layer
  // shows, so a wrong offset between the two distances would be visible.
  const rock = paint(64, 36, (pen) => pen.fillRect(20, 10, 20, 20))
  assets.provide('rock', Texture.from(rock))
  assets.provide('slopes', halves('#da80da', '#2580da'))
  const change = new OPChangeScene({
    layers: [
      { uri: 'day', distance: 4, normal_uri: 'slopes' },
      { uri: 'rock', offset: '(10%,0%)' },
    ],
    lighting: DEFAULT_SCENE_LIGHTING,
    transition_mode: 'wipe',
    transition_duration: 0,
    wait_for_complete: true,
  })
  // The camera is set once and stays, so the played and the sought picture are taken through the
  // same view.
  await director.applyCamera({ offsetX: 200, zoom: 1.2 })
  await change.run(engine)
  const played = picture().toDataURL()

  // Night goes up in between, so the seek has to build the day scene anew instead of finding it
  // there.
  await new OPChangeScene({ layers: { uri: 'night' }, transition_duration: 0, wait_for_complete: true }).run(engine)
  expect(picture().toDataURL() === played).toBe(false)
  // The seek brackets are opened before the operation runs and closed after the flush has built
  // the sprites. Seek mode ends before the capture, so the picture is drawn as in play.
  layer.setSeekMode(true)
  director.beginSeekPresentationBatch()
  scenes.beginSeekSceneTransaction()
  await change.runImmediately(engine)
  await scenes.flushPendingSeekScenes()
  director.completeSeekPresentationBatch()
  scenes.completeSeekSceneTransaction()
  layer.setSeekMode(false)
  expect(picture().toDataURL() === played).toBe(true)
})

test('a lit layer keeps its maps loaded for as long as it stands', async () => {
  const { assets, show } = await setUp()
  const map = halves('#8080ff')
  let holds = 0
  registerTextureResidency(map, { retain: () => holds++, release: () => holds-- })
  assets.provide('map', map)
  await show({ uri: 'day', normal_uri: 'map' }, { lighting: DEFAULT_SCENE_LIGHTING })
  // The hold of the loading step is released when the change ends, so the one left belongs to the
  // standing layer.
  expect(holds).toBe(1)
  await show({ uri: 'night' })
  expect(holds).toBe(0)
})
