import { attachFilter, filtersOf } from '@engine/application/render/filter-list'
import { countedTexture, fakeDisplay } from '@engine/testing/fakes/fake-display'
import { muteConsole } from '@engine/testing/probes/console'
import { QEVObjectType, QEVSpriteFilterType } from '@engine/types/kinds'
import { AlphaFilter, Container, Texture } from 'pixi.js'
import { describe, expect, test, vi } from 'vitest'
import { GodraySpriteFilter, OutlineSpriteFilter } from '../filter/special-filters'
import { QEVSprite } from './qev-sprite'

const character = (texture?: Texture) => new QEVSprite('hero', QEVObjectType.Character, texture)
const FRAMES_IN_100_MS = 6

describe('placement', () => {
  test.each([
    ['by_height', 0.54, 0.54],
    ['by_width', 1.92, 1.92],
    ['cover', 1.92, 1.92],
    ['contain', 0.54, 0.54],
    ['stretch', 1.92, 0.54],
    ['center', 1, 1],
  ])('%s', (type, x, y) => {
    const sprite = character(countedTexture(1000, 2000))
    sprite.setDisplayType(type, 1920, 1080)
    expect([sprite.scaleX, sprite.scaleY]).toEqual([x, y])
  })

  test('a sprite without a picture, or a senseless ratio, is not sized', () => {
    const empty = character()
    empty.setDisplayType('cover', 1920, 1080)
    empty.setSize('(50, 50)')
    const sprite = character(countedTexture(1000, 2000))
    sprite.setHeightRatio(0.9, 1080)
    sprite.setHeightRatio(0, 1080)
    sprite.setHeightRatio(1, Number.POSITIVE_INFINITY)
    expect([empty.scaleX, sprite.scaleX]).toEqual([1, 0.486])
  })

  test('a flipped sprite covers the same box and stays flipped when it is sized', () => {
    const sprite = character(countedTexture(100, 200))
    sprite.setPosition('(10%, 20)', 1000, 500)
    sprite.setHorizontalFlip(true)
    sprite.setSize('(50%, 50%)')
    expect(sprite.scaleX).toBe(-0.5)
    expect(sprite.rawSprite.getBounds().rectangle).toMatchObject({ x: 100, y: 20, width: 50, height: 100 })
  })

  test('a seek hides the texture, but not its size', () => {
    const texture = countedTexture(100, 200)
    const sprite = character(texture)
    sprite.setSeekMode(true)
    sprite.setHeightRatio(1, 100)
    expect([sprite.rawSprite.scale.x, sprite.texture, texture.holders]).toEqual([0.5, Texture.EMPTY, 1])
    sprite.setSeekMode(false)
    expect([sprite.height, sprite.texture]).toEqual([100, texture])
  })
})

describe('textures', () => {
  test('no texture is let go of on its way from one role to another, and all are in the end', () => {
    const [a, b] = [countedTexture(), countedTexture()]
    const sprite = character(a)
    sprite.texture = a
    sprite.setPortraitSequence([b, a], { fps: 10, loop: true })
    sprite.setPortraitSequence([a, b], { fps: 10, loop: true })
    expect([a.holders, b.holders, a.freed]).toEqual([1, 1, 0])
    sprite.texture = b
    expect([a.holders, b.holders, b.freed]).toEqual([0, 1, 0])
    sprite.dispose()
    expect(b.holders).toBe(0)
  })

  test('a duration stays with its frame, and a finished sequence draws its last frame and then rests', () => {
    const [a, b, c] = [countedTexture(), countedTexture(), countedTexture()]
    const sprite = character()
    sprite.setPortraitSequence([a, Texture.EMPTY, b, c], { frameDurationsMs: [100, 900, 200, 100], loop: false })
    const frames = Array.from({ length: 4 }, () => [sprite.onUpdate(FRAMES_IN_100_MS), sprite.texture.uid])
    expect(frames).toEqual([
      [true, b.uid],
      [true, b.uid],
      [true, c.uid],
      [false, c.uid],
    ])
    expect(sprite.needsContinuousUpdates()).toBe(false)
  })

  test('a sequence cleared during a seek comes back with its first frame, not a freed one', () => {
    const [a, b] = [countedTexture(), countedTexture()]
    const sprite = character()
    sprite.setPortraitSequence([a, b], { fps: 10, loop: true })
    sprite.onUpdate(FRAMES_IN_100_MS)
    sprite.setSeekMode(true)
    sprite.clearPortraitSequence()
    sprite.setSeekMode(false)
    expect(sprite.texture).toBe(a)
  })
})

describe('dynamic displays', () => {
  test('a display takes over place, order, anchor, tint and filters, and hands them back', () => {
    const texture = countedTexture()
    const sprite = character(texture)
    const stage = new Container({ children: [new Container(), sprite.rawSprite, new Container()] })
    const mask = new AlphaFilter()
    Object.assign(sprite, { x: 30, anchor: { x: 0.25, y: 1 }, tint: '#ff0000' })
    sprite.setHorizontalFlip(true)
    sprite.setExternalFilter('mask', mask)

    const display = fakeDisplay()
    sprite.setDynamicDisplay(display)
    expect(stage.children[1]).toBe(display.displayObject)
    expect(display.displayObject).toMatchObject({ x: 30, pivot: { x: 25, y: 0 }, scale: { x: -1 }, filters: [mask] })
    expect(display.setTint).toHaveBeenCalledWith(0xff0000)
    expect(texture.holders).toBe(0)

    sprite.x = 40
    sprite.texture = texture
    expect(stage.children[1]).toBe(sprite.rawSprite)
    expect(sprite.rawSprite).toMatchObject({ x: 40, filters: [mask] })
    expect(display.destroy).toHaveBeenCalledOnce()
  })

  test('a composite display fades through a filter that is there only below full alpha', () => {
    const sprite = character()
    sprite.alpha = 0.5
    sprite.setDynamicDisplay(fakeDisplay({ compositeAlpha: true }))
    const state = () => [sprite.alpha, sprite.rawSprite.alpha, filtersOf(sprite.rawSprite).length]
    expect(state()).toEqual([0.5, 1, 1])
    sprite.alpha = 1
    expect(state()).toEqual([1, 1, 0])
    sprite.alpha = 0.25
    sprite.clearDynamicDisplay()
    expect(state()).toEqual([0.25, 0.25, 0])
  })

  test('a display that throws while it is installed stays, and its predecessor still goes', () => {
    const warn = muteConsole('warn')
    const sprite = character()
    const first = fakeDisplay()
    const second = fakeDisplay({ setTint: () => expect.unreachable() })
    sprite.setDynamicDisplay(first)
    sprite.setDynamicDisplay(second)
    expect(sprite.ownsDynamicDisplay(second)).toBe(true)
    expect(first.destroy).toHaveBeenCalledOnce()
    expect(warn.mock.calls.join()).toContain('动态显示接管后同步色调失败（继续保留新显示）')
  })

  test('a display that reports no change spares the drawing, unless a filter runs', () => {
    const sprite = character()
    const update = vi.fn(() => false)
    sprite.setDynamicDisplay(fakeDisplay({ update }))
    expect([sprite.needsContinuousUpdates(), sprite.onUpdate(30), sprite.onUpdate(-1)]).toEqual([true, false, false])
    expect(update.mock.calls).toEqual([[0.5], [0]])
    sprite.addFilter(new GodraySpriteFilter({}))
    expect(sprite.onUpdate(1)).toBe(true)
  })
})

test('filters keep their order behind those of others, and only owned ones are destroyed', () => {
  const sprite = character()
  const [foreign, external, owned, successor] = [
    new AlphaFilter(),
    new AlphaFilter(),
    new AlphaFilter(),
    new AlphaFilter(),
  ]
  const destroyed: AlphaFilter[] = []
  for (const filter of [foreign, external, owned, successor]) filter.on('destroy', () => destroyed.push(filter))
  const outline = new OutlineSpriteFilter({})
  const uids = (filters: readonly { uid: number }[]) => filters.map(({ uid }) => uid)

  sprite.setExternalFilter('mask', external)
  sprite.addFilter(outline)
  attachFilter(sprite.rawSprite, foreign)
  sprite.setOwnedPersistentFilter('light', owned)
  sprite.setOwnedPersistentFilter('light', owned)
  sprite.removeExternalFilter('mask', owned)
  expect(uids(filtersOf(sprite.rawSprite))).toEqual(uids([foreign, owned, outline.rawFilter(), external]))

  sprite.setOwnedPersistentFilter('light', successor)
  sprite.removeFilter(QEVSpriteFilterType.Outline)
  expect(uids(filtersOf(sprite.rawSprite))).toEqual(uids([foreign, successor, external]))
  sprite.dispose()
  expect(uids(destroyed)).toEqual(uids([owned, successor]))
})
