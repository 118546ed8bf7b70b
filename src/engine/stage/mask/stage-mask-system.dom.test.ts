/*
 * Runs StageMaskSystem inside a test engine with real scene and character layers and a real
 * StageDirector, under fake timers. The tests look at it from outside: the overlay snapshot, the
 * filters found on sprites, the images still held by the test assets, and the warnings. Fades are
 * moved either by seeking the preview animation to an exact time or by advancing the timers frame
 * by frame.
 */
import { filtersOf } from '@engine/application/render/filter-list'
import { QEVCharacterLayer } from '@engine/application/render/plain-layers'
import { listPerformancePreviewAnimations } from '@engine/application/render/preview-animations'
import { QEVSceneLayer } from '@engine/application/render/scene-layer'
import { createTestEngine } from '@engine/testing/test-engine'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { QEVObjectType } from '@engine/types/kinds'
import { QEV_SPRITE_ID_WITH_SCENE } from '@engine/types/render'
import type { StageSprite } from '@engine/types/sprite'
import { Container } from 'pixi.js'
import { expect, onTestFinished, test, vi } from 'vitest'
import { StageDirector } from '../direction/stage-director'
import { QEVSprite } from '../sprite/qev-sprite'
import { StageMaskSystem } from './stage-mask-system'

const ON_MIO = {
  mode: 'clip',
  scope: 'selected',
  targets: [{ kind: 'character' as const, characterId: 'mio' }],
} as const
/**
 * The const assertion makes the tuple readonly, so each call spreads it into a mutable array of
 * its own. Without an id in `more`, repeated calls address the same mask.
 */
const clipOnMio = (more = {}) => ({ ...ON_MIO, targets: [...ON_MIO.targets], ...more })
const imageClip = (image: string, more = {}) => clipOnMio({ shape: 'image', image, ...more })

/** The strength of each mask that cuts the sprite. */
const cuts = ({ rawSprite }: StageSprite) =>
  filtersOf(rawSprite).map(({ resources }) => resources.maskUniforms.uniforms.uOpacity)

/**
 * Builds a fresh engine for each test. The real timers come back when the test finishes, whether
 * it passed or not.
 */
function setUp() {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const { engine, assets } = createTestEngine({
    parts: {
      Scene: (owner) => new QEVSceneLayer(owner),
      NormalCharacter: (owner) => new QEVCharacterLayer(owner),
      StageDirector: () => new StageDirector(),
      StageMaskSystem: (owner) => new StageMaskSystem(owner),
    },
  })
  const masks = engine.getSubSystem(QEVEngineSubSystem.StageMaskSystem)
  // Subscribes to the layers and the director; without it, sprites added later would not be picked
  // up by a clip.
  void masks.initialize()
  const clock = engine.getPerformanceAnimationClock()
  return {
    engine,
    assets,
    masks,
    clock,
    // Moves the first listed fade only, and does nothing when no fade is running.
    seek: (ms: number) => listPerformancePreviewAnimations(clock)[0]?.seek(ms),
    // A mask at full strength carries no transitionOpacity, so a missing one reads as 1.
    overlays: () => masks.getOverlaySnapshot().map(({ id, transitionOpacity = 1 }) => [id, transitionOpacity]),
    add(id: string, type: QEVObjectType = QEVObjectType.Character) {
      const sprite = new QEVSprite(id, type)
      void engine.getRenderLayer(sprite.isCharacter() ? 'NormalCharacter' : 'Scene').addSprite(sprite, false)
      return sprite
    },
  }
}

// The easing is cubic: at 200 of 500 ms the show has reached 1 - 0.6³ = 0.784. Hiding starts from
// there, and halfway through an eighth of it is left.
test('a fade turns round where it stands, and whoever it overtook goes on', async () => {
  const { masks, overlays, seek } = setUp()
  const showing = masks.showMask({}, 500)
  seek(200)
  // The same definition is already on its way in, so this returns at once and the first fade runs
  // on.
  await masks.showMask({}, 500)
  expect(overlays()).toEqual([['mask', expect.closeTo(0.784)]])
  const hiding = masks.hideMask('mask', 500)
  // Would hang if the hide did not settle the promise of the fade it stopped.
  await showing
  seek(250)
  expect(overlays()).toEqual([['mask', expect.closeTo(0.784 / 8)]])
  void masks.showMask({}, 500)
  await hiding
  expect(overlays()).toEqual([['mask', expect.closeTo(0.784 / 8)]])
  // The fade ends on the first frame at or after 500 ms, so 20 ms are added. The timer count then
  // proves that no frame loop is left.
  await vi.advanceTimersByTimeAsync(520)
  expect([overlays(), vi.getTimerCount()]).toEqual([[['mask', 1]], 0])
})

test('a fade stops while the game is paused', async () => {
  const { masks, clock, add } = setUp()
  const mio = add('mio')
  await masks.showMask(clipOnMio({ opacity: 0.8 }))
  // The id is trimmed to nothing, which hides every mask.
  void masks.hideMask(' ', 1000)
  await vi.advanceTimersByTimeAsync(160)
  const [reached] = cuts(mio)
  // After 160 of 1000 ms the fade stands at 0.84³, and for a clip that multiplies the mask's own
  // opacity of 0.8.
  expect(reached).toBeCloseTo(0.8 * 0.84 ** 3)
  clock.pause('menu')
  await vi.advanceTimersByTimeAsync(5000)
  expect(cuts(mio)).toEqual([reached])
  clock.resume('menu')
  // 840 ms of the fade are left after the pause; the rest is room for the last frame.
  await vi.advanceTimersByTimeAsync(860)
  expect(cuts(mio)).toEqual([])
})

test('a changed overlay goes to the top at once; an unchanged or invisible one changes nothing', async () => {
  const { masks, overlays } = setUp()
  for (const id of ['a', 'b']) await masks.showMask({ id })
  const before = masks.getOverlaySnapshot()
  await masks.showMask({ id: 'a' }, 500)
  await masks.showMask({ id: 'unseen', opacity: 0 }, 500)
  // Checked by identity: the snapshot must be the same array, not merely an equal one.
  expect(masks.getOverlaySnapshot()).toBe(before)
  // The mask is already fully shown, so the change skips the 500 ms fade and both entries read 1.
  await masks.showMask({ id: 'a', color: 'red' }, 500)
  expect(overlays()).toEqual([
    ['b', 1],
    ['a', 1],
  ])
  // As a clip, 'b' leaves the overlays although its id lives on.
  await masks.showMask(clipOnMio({ id: 'b' }))
  expect(overlays()).toEqual([['a', 1]])
})

// The clip is shown before any sprite exists, so only the layer's change event can bring the cut
// to mio. The later change of scope reuses the id, which moves the cut from mio to the effect
// sprite.
test('a clip finds a character who enters later, keeps its filter when it changes, and cuts nobody else', async () => {
  const { masks, add } = setUp()
  await masks.showMask(clipOnMio())
  await masks.showMask(clipOnMio({ id: 'unseen', opacity: 0 }))
  const [mio, ren] = [add('mio'), add('ren')]
  const [filter] = filtersOf(mio.rawSprite)
  await masks.showMask(clipOnMio({ opacity: 0.5 }), 500)
  expect([cuts(mio), cuts(ren)]).toEqual([[0.5], []])
  expect(filtersOf(mio.rawSprite)[0]).toBe(filter)
  await masks.showMask({ mode: 'clip', scope: 'particles' })
  expect([cuts(mio), cuts(add('snow', QEVObjectType.Effect))]).toEqual([[], [1]])
})

test('a clip on a scene cuts its layers for as long as they are drawn', async () => {
  const { engine, masks, add } = setUp()
  const director = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
  const enter = (sceneId: string, id: string) => {
    director.applyScene(sceneId, [{ id, assetPath: `${id}.png`, distance: 1 }])
    return add(QEV_SPRITE_ID_WITH_SCENE(sceneId, id), QEVObjectType.SceneLayer)
  }
  await masks.showMask({ mode: 'clip', scope: 'selected', targets: [{ kind: 'scene', sceneId: 'room' }] })
  // This sprite keeps a parent but is given up by the Scene layer, and a second one then enters
  // under the same id. Both stay cut, even after the director has moved on to the street.
  const standIn = enter('room', 'wall')
  new Container().addChild(standIn.rawSprite)
  engine.getRenderLayer('Scene').disownSprite(standIn)
  const [wall, sky] = [enter('room', 'wall'), enter('street', 'sky')]
  expect([standIn, wall, sky].map(cuts)).toEqual([[1], [1], []])
})

// Each row gives a label, the command that comes in during the wait, and the images that must
// still be held at the end. A lost or doubled release shows up in that list.
test.each<[string, (masks: ReturnType<typeof setUp>['masks']) => unknown, string[]]>([
  ['nothing', () => {}, ['slow.png']],
  ['a newer show', (masks) => masks.showMask(imageClip('other.png')), ['other.png']],
  ['showing the standing mask again', (masks) => masks.showMask(imageClip('old.png')), ['old.png']],
  ['a hide', (masks) => masks.hideMask('mask'), []],
  ['hiding all', (masks) => masks.hideMask(), []],
  ['clearing', (masks) => masks.clear(), []],
])('a show that waits for its image is overtaken by %s', async (_, overtake, held) => {
  const { masks, assets } = setUp()
  await masks.showMask(imageClip('old.png'))
  const arrive = assets.delay('slow.png')
  const waiting = masks.showMask(imageClip('slow.png'))
  await overtake(masks)
  // The image arrives only after the overtaking command, so the waiting show has to notice that it
  // was dropped and release what it got.
  arrive()
  await waiting
  expect(assets.unreleased()).toEqual(held)
})

test.each([
  ['', '图片蒙层未配置素材'],
  ['lost.png', '蒙层纹理无效'],
])('the image "%s" leaves the standing mask, with one warning', async (image, warning) => {
  const { masks, assets, add } = setUp()
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const mio = add('mio')
  assets.remove('lost.png')
  await masks.showMask(imageClip('old.png'))
  // Gives the standing mask a strength of its own: a failed show that replaced it would read 1
  // instead of 0.5. It also uses the same image again, which must still count as one held image.
  await masks.showMask(imageClip('old.png', { opacity: 0.5 }))
  await masks.showMask(imageClip(image))
  expect([cuts(mio), assets.unreleased()]).toEqual([[0.5], ['old.png']])
  expect(warn.mock.calls.map((call) => call.join(' '))).toEqual([expect.stringContaining(warning)])
})
