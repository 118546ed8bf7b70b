import { filtersOf } from '@engine/application/render/filter-list'
import { Mover } from '@engine/base/mover'
import { countedTexture } from '@engine/testing/fakes/fake-display'
import { QEVObjectType, QEVSpriteFilterType } from '@engine/types/kinds'
import { expect, test, vi } from 'vitest'
import { QEVSprite } from './qev-sprite'

const WIPE = { kind: 'wipe', direction: 'left', edgeSoftness: 0 } as const

function halfSizedCharacter() {
  const sprite = new QEVSprite('hero', QEVObjectType.Character, countedTexture(100, 200))
  sprite.setHeightRatio(1, 100)
  return sprite
}

test('style, pose and motion multiply, and a finished motion leaves the other two', () => {
  const sprite = halfSizedCharacter()
  sprite.applyCharacterStyle({ alpha: 0.8, scale: 2 })
  sprite.beginPortraitMotion({ alpha: 0.8, scaleX: 1, scaleY: 1 }, { alpha: true, scaleX: true })
  sprite.applyPortraitMotionFrame({ alpha: 0.4, scaleX: 0.5, scaleY: 9 })
  sprite.setCharacterPoseAlpha(0.5)
  sprite.setCharacterPoseScale(3)
  expect([sprite.alpha, sprite.scaleX, sprite.scaleY]).toEqual([0.2, 1.5, 3])
  sprite.endPortraitMotion()
  sprite.resetCharacterPose()
  expect([sprite.alpha, sprite.scaleX, sprite.scaleY]).toEqual([0.8, 1, 1])
})

test('style, pose and motion wait while an animation has the opacity', () => {
  const sprite = halfSizedCharacter()
  const animation = new Mover()
  animation.isAnimating = true
  animation.take(sprite, ['alpha', 'height'])
  sprite.beginPortraitMotion({ alpha: 1, scaleX: 0.5, scaleY: 0.5 }, { alpha: true, scaleX: true, scaleY: true })
  sprite.alpha = 0.4
  sprite.scaleY = 3
  sprite.applyPortraitMotionFrame({ alpha: 0.1, scaleX: 0.25, scaleY: 0.25 })
  sprite.applyCharacterStyle({ alpha: 0.8, scale: 2 })
  expect([sprite.alpha, sprite.scaleX, sprite.scaleY]).toEqual([0.4, 0.5, 3])
  animation.isAnimating = false
  sprite.endPortraitMotion()
  expect([sprite.alpha, sprite.scaleX, sprite.scaleY]).toEqual([0.8, 1, 1])
})

test('a scale that the camera writes is only stored', () => {
  const sprite = halfSizedCharacter()
  sprite.applyCharacterStyle({ scale: 2 }, { applyScale: false })
  sprite.setCharacterPoseScale(3, { applyScale: false })
  expect([sprite.scaleX, sprite.getCharacterStyleScale()]).toEqual([0.5, 6])
})

test('a new picture keeps the style but not its tint; a failed layout changes nothing', () => {
  const sprite = halfSizedCharacter()
  const style = { alpha: 0.5, scale: 2, brightness: 0.7, saturation: 1, contrast: 1, blur: 3 }
  sprite.applyCharacterStyle({ ...style, tint: '#0000ff' })
  expect(() => sprite.updateCharacterBaseLayout(() => sprite.setSize('nonsense'))).toThrow()
  expect([sprite.alpha, sprite.scaleX, sprite.tint]).toEqual([0.5, 1, 0x0000ff])

  sprite.updateCharacterBaseLayout(() => {
    sprite.texture = countedTexture(200, 400)
    sprite.setHeightRatio(1, 100)
    sprite.setHorizontalFlip(true)
  })
  expect([sprite.alpha, sprite.scaleX, sprite.height, sprite.tint]).toEqual([0.5, -0.5, 200, 0xffffff])
  expect(sprite.getCharacterStyleSnapshot()).toEqual(style)
})

test('style blur and depth blur share one filter, clamped only for the style', () => {
  const sprite = halfSizedCharacter()
  const blur = () => sprite.getFilter(QEVSpriteFilterType.KawaseBlur)?.rawFilter()
  sprite.applyCharacterStyle({ blur: 3 })
  sprite.setDepthBlur(4)
  expect(blur()).toMatchObject({ strength: 5, clamp: true })
  sprite.applyCharacterStyle({})
  expect(blur()).toMatchObject({ strength: 4, clamp: false })
  sprite.setDepthBlur(0)
  expect(blur()).toBeUndefined()
})

test('an unchanged camera fade or depth blur asks for no picture', () => {
  const sprite = halfSizedCharacter()
  sprite.setCameraFade(0.5)
  const invalidate = vi.fn()
  sprite.setRenderInvalidationCallback(invalidate)
  sprite.setCameraFade(0.5)
  sprite.setDepthBlur(0)
  expect(invalidate).not.toHaveBeenCalled()
  sprite.setCameraFade(0.9995)
  sprite.setRenderInvalidationCallback(invalidate.mockClear())
  sprite.setCameraFade(1)
  expect([sprite.getCameraFade(), filtersOf(sprite.rawSprite), invalidate.mock.calls]).toEqual([1, [], []])
})

test.each([
  ['an unfinished exit stays hidden', false, 0],
  ['an entrance ends fully shown', true, 1],
])('%s', (_, commit, alpha) => {
  const sprite = halfSizedCharacter()
  sprite.beginPortraitMotion({ alpha: 1, scaleX: 0.5, scaleY: 0.5 }, { revealEffect: WIPE })
  sprite.applyPortraitMotionFrame({ revealProgress: 0.3 })
  sprite.endPortraitMotion(commit)
  expect([sprite.alpha, filtersOf(sprite.rawSprite)]).toEqual([alpha, []])
})
