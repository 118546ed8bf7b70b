import { listPerformancePreviewAnimations } from '@engine/application/render/preview-animations'
import { fake } from '@engine/testing/fakes/fake'
import { muteConsole } from '@engine/testing/probes/console'
import { createTestEngine } from '@engine/testing/test-engine'
import type { AnimatedProperties, SpriteAnimationData, SpriteAnimationOptions } from '@engine/types/animation'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { QEVObjectType, QEVSpriteFilterType } from '@engine/types/kinds'
import { QEV_SPRITE_ID_WITH_SCENE, type SceneLayerApi } from '@engine/types/render'
import type { StageSprite } from '@engine/types/sprite'
import { Texture, TextureSource } from 'pixi.js'
import { describe, expect, test } from 'vitest'
import { StageRenderSubsystem } from '../direction/projection/stage-render-subsystem'
import { StageDirector } from '../direction/stage-director'
import { QEVFilterSystem } from '../filter/filter-system'
import { QEVSprite } from '../sprite/qev-sprite'
import { QEVAnimationSystem } from './animation-system'

const { Character, SceneLayer } = QEVObjectType

const to = (properties: AnimatedProperties, duration = 100): SpriteAnimationData => ({ to: { duration, properties } })

/** The clock is paused, so animations move only when the test seeks them, as a preview would. */
async function createStage() {
  const texture = new Texture({ source: new TextureSource({ width: 200, height: 100 }) })
  const hero = new QEVSprite('hero', Character, texture)
  const sky = new QEVSprite(QEV_SPRITE_ID_WITH_SCENE('town', 'sky'), SceneLayer, texture)
  const onStage = new Set<StageSprite>([hero, sky])
  const layerOf = (sprite: StageSprite) => () =>
    fake<SceneLayerApi>({
      getSprite: (id) => (id === sprite.id && onStage.has(sprite) ? sprite : undefined),
      getSpriteList: () => [sprite],
      onSpritesChanged: () => () => {},
    })
  const { engine } = createTestEngine({
    config: { width: 1920, height: 1080 },
    parts: {
      Scene: layerOf(sky),
      NormalCharacter: layerOf(hero),
      AnimationSystem: (engine) => new QEVAnimationSystem(engine),
      FilterSystem: (engine) => new QEVFilterSystem(engine),
      StageDirector: () => new StageDirector(),
      stageRender: (engine) => new StageRenderSubsystem(engine),
    },
  })
  await engine.initSubSystems()
  const director = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
  director.applyScene('town', [{ id: 'sky', assetPath: 'sky.png', distance: 2 }])
  const clock = engine.getPerformanceAnimationClock()
  clock.pause('test')
  const animations = engine.getSubSystem(QEVEngineSubSystem.AnimationSystem)
  const running = () => listPerformancePreviewAnimations(clock)
  return {
    ...{ engine, hero, sky, onStage, director, clock, animations, running },
    moveHero: (data: SpriteAnimationData, options?: SpriteAnimationOptions) =>
      animations.animate('hero', data, options, Character),
    moveSky: (data: SpriteAnimationData, options?: SpriteAnimationOptions) =>
      animations.animate('sky', data, options, SceneLayer, 'town'),
    seek(ms: number) {
      for (const animation of running()) animation.seek(ms)
    },
  }
}

describe('a transition', () => {
  test.each<[AnimatedProperties, object]>([
    [{ x: 0 }, { x: 0, y: 20 }],
    [
      { x: '50%', y: 'bottom-80' },
      { x: 960, y: 1000 },
    ],
    [{ x: 'center' }, { x: 0 }],
    [{ x: 1e-12 }, { x: 0 }],
    [
      { width: 100, alpha: 0.5, anchor: 'center' },
      { width: 100, alpha: 0.5, x: 10 },
    ],
  ])('without a duration lands on %o at once, even on a paused clock', async (properties, expected) => {
    const { hero, moveHero } = await createStage()
    Object.assign(hero, { x: 10, y: 20 })
    await moveHero(to(properties, 0), { waitForComplete: true })
    expect(hero).toMatchObject(expected)
  })

  test('follows the custom curve in everything but alpha, and keeps a character mirrored', async () => {
    const { hero, moveHero, seek } = await createStage()
    hero.setHorizontalFlip(true)
    await moveHero(to({ x: 100, alpha: 0, scaleX: 5 }), { easingFunction: (t) => t * t })
    seek(50)
    expect([hero.x, hero.alpha, hero.scaleX]).toEqual([25, 0.5, -2])
  })

  test('that only sets an anchor takes its time', async () => {
    const { moveHero, seek, running } = await createStage()
    await moveHero(to({ anchor: 'center' }))
    seek(50)
    expect(running()).toHaveLength(1)
    seek(100)
    expect(running()).toHaveLength(0)
  })

  test('takes over from the running one where it stands, and releases its caller', async () => {
    const { hero, moveHero, seek, running } = await createStage()
    const first = moveHero(to({ x: 100 }), { waitForComplete: true })
    seek(40)
    await moveHero(to({ x: 0 }))
    await first
    seek(50)
    expect(hero.x).toBe(20)
    expect(running()).toHaveLength(1)
  })

  test('lets the running one reach its end in what it leaves alone, unless that would never end', async () => {
    const { hero, moveHero, seek, running } = await createStage()
    await moveHero(to({ alpha: 0 }), { loop: Infinity })
    await moveHero(to({ x: 100, y: 100, width: 50 }))
    seek(40)
    await moveHero(to({ x: 0, scaleX: 1 }))
    expect(running()).toHaveLength(2)
    seek(100)
    expect(hero).toMatchObject({ x: 0, y: 100, scaleX: 1, alpha: 1 })
  })

  test.each([
    [-1, 100],
    [Number.NaN, 100],
    [1.9, 200],
  ])('with loop %d ends after %d ms', async (loop, length) => {
    const { hero, moveHero, seek, running } = await createStage()
    const ended = moveHero(to({ x: 100 }), { loop, waitForComplete: true })
    seek(length - 25)
    expect(hero.x).toBe(75)
    seek(length)
    await ended
    expect([hero.x, running()]).toEqual([100, []])
  })

  test('that never ends is not waited for, and stops with its sprite', async () => {
    const { hero, moveHero, seek, running, onStage } = await createStage()
    await moveHero(to({ x: 100 }), { loop: Infinity, waitForComplete: true })
    running()[0]?.settle?.()
    seek(1030)
    expect(hero.x).toBe(30)
    onStage.delete(hero)
    seek(1060)
    expect([hero.x, running()]).toEqual([30, []])
  })

  test('held by the clock runs to its end once the clock goes on', async () => {
    const { hero, moveHero, clock } = await createStage()
    const ended = moveHero(to({ x: 100 }, 5), { waitForComplete: true })
    await new Promise((resolve) => setTimeout(resolve, 40))
    expect(hero.x).toBe(0)
    clock.resume('test')
    await ended
    expect(hero.x).toBe(100)
  })

  test('is cancelled where it stands by a reset', async () => {
    const { hero, moveHero, seek, animations, running } = await createStage()
    const ended = moveHero(to({ x: 100 }), { waitForComplete: true })
    seek(10)
    animations.cancelAllRecorded()
    await ended
    expect([hero.x, running()]).toEqual([10, []])
  })

  test('fails without a sprite or without data', async () => {
    const { animations, moveHero } = await createStage()
    await expect(animations.animate('ghost', to({}), {}, Character)).rejects.toThrow('Sprite ghost not found')
    await expect(moveHero({ frames: [] })).rejects.toThrow('Invalid animate data: {"frames":[]}')
  })
})

describe('a timeline', () => {
  const frames = [100, 300].map((x) => ({ duration: 100, properties: { x } }))

  test.each([
    ['moveHero', 'hero', 1, [50, 50, 200, 200, 300]],
    ['moveHero', 'hero', Infinity, [50, 50, 50, 50, 0]],
    ['moveSky', 'sky', 1, [50, 200, 50, 200, 300]],
  ] as const)('%s of the %s with loop %d', async (move, sprite, loop, expected) => {
    const stage = await createStage()
    await stage[move]({ frames }, { loop })
    const positions = [50, 150, 250, 350, 400].map((ms) => {
      stage.seek(ms)
      return stage[sprite].x
    })
    expect(positions).toEqual(expected)
  })
})

describe('under a moved camera', () => {
  test('a scene layer starts without a jump, and only the given fields of its base change', async () => {
    const { sky, director, moveSky, seek } = await createStage()
    await director.applyCamera({ offsetX: 200, offsetY: 100, zoom: 2 })
    const shown = { x: sky.x, y: sky.y }
    expect(shown.x).not.toBe(0)
    await moveSky(to({ x: 100, height: 50 }))
    seek(50)
    expect([sky.x, sky.y]).toEqual([shown.x + 50, shown.y])
    seek(100)
    expect(director.getLayerBase('town', 'sky')).toEqual({ baseX: 100, baseY: 0, baseScaleX: 1, baseScaleY: 0.5 })
  })

  test('a bound character stays where it was moved', async () => {
    const { hero, director, moveHero, seek } = await createStage()
    director.stageCharacter.showCharacter({ id: 'hero', assetPath: 'hero.png', cameraBound: true })
    await director.applyCamera({ offsetX: 200, zoom: 2 })
    await moveHero(to({ x: 100 }))
    seek(100)
    await director.applyCamera({ offsetX: 0, zoom: 1 })
    expect([hero.x, hero.scaleX]).toEqual([100, 1])
  })
})

describe('a filter animation', () => {
  const filter_type = QEVSpriteFilterType.Adjustment

  async function createFilteredStage() {
    const stage = await createStage()
    const filters = stage.engine.getSubSystem(QEVEngineSubSystem.FilterSystem)
    filters.addFilter('hero', { filter_type, sprite_type: Character, config: { brightness: 1 } })
    return stage
  }

  test('repeats from the options it began with, until the filter is taken off', async () => {
    const { hero, animations, seek, running } = await createFilteredStage()
    const data = { filter_type, to: { brightness: 3 }, duration: 100, loop: Infinity }
    await animations.simpleAnimateFilter('hero', data, Character)
    seek(50)
    seek(125)
    expect(hero.getFilter(filter_type)?.getFilterData().brightness).toBe(1.5)
    hero.removeFilter(filter_type)
    seek(150)
    expect([hero.hasFilter(filter_type), running()]).toEqual([false, []])
    await expect(animations.simpleAnimateFilter('hero', data, Character)).rejects.toThrow('must have a filter')
  })

  test('keeps the mask of its filter', async () => {
    const { engine, hero, animations, seek } = await createFilteredStage()
    const mask_config = { rect: { position: '(10,0)', size: '(50,50)' } }
    const filters = engine.getSubSystem(QEVEngineSubSystem.FilterSystem)
    filters.addFilter('hero', { filter_type, sprite_type: Character, config: { brightness: 1 }, mask_config })
    await animations.simpleAnimateFilter('hero', { filter_type, to: { brightness: 3 }, duration: 100 }, Character)
    for (const ms of [50, 100]) seek(ms)
    expect(hero.getFilter(filter_type)).toMatchObject({ maskConfig: mask_config })
    expect(hero.getFilter(filter_type)?.getFilterData().brightness).toBe(3)
  })

  test('towards an option of the wrong kind is reported once and ends', async () => {
    const { animations, seek, running } = await createFilteredStage()
    const report = muteConsole('error')
    await animations.simpleAnimateFilter('hero', { filter_type, to: { brightness: [1] }, duration: 100 }, Character)
    seek(50)
    expect([report.mock.calls.length, running()]).toEqual([1, []])
    report.mockRestore()
  })
})
