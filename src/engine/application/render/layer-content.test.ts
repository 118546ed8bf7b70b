import { fake } from '@engine/testing/fakes/fake'
import { fakeSprite } from '@engine/testing/fakes/fake-sprite'
import { createTestEngine } from '@engine/testing/test-engine'
import { QEV_SPRITE_ID_WITH_SCENE, type QEVEffect } from '@engine/types/render'
import type { CustomSlotSystemApi } from '@engine/types/slots'
import { Container } from 'pixi.js'
import { expect, test, vi } from 'vitest'
import { LayerContent } from './layer-content'
import { applyCharacterPoseLayerOrder } from './stage-order'

/** The content of a layer in a bare container, since there is no WebGL here. */
class BareLayer extends LayerContent {
  private readonly container = new Container()
  markRenderDirty() {}
  getOffscreenContainer = () => this.container
  order = () => this.container.children.map((child) => child.label)

  frame() {
    this.updateContent(1)
    this.placeAnchoredEffects(this.container)
  }

  seek(replay: () => void) {
    this.isInSeekMode = true
    replay()
    this.isInSeekMode = false
    this.reloadSpritesAfterSeek(this.container)
  }
}

function setUp() {
  const playing: (() => void)[] = []
  const useSlot = vi.fn().mockImplementation(() => new Promise<void>((resolve) => playing.push(resolve)))
  const { engine } = createTestEngine({ parts: { CustomSlotSystem: () => fake<CustomSlotSystemApi>({ useSlot }) } })
  return { layer: new BareLayer(engine), useSlot, finishSlot: () => playing.shift()?.() }
}

function effect(id: string, members: Partial<QEVEffect> = {}): QEVEffect {
  return { parentSprite: fakeSprite(id), getId: () => id, onUpdate: vi.fn(), dispose: vi.fn(), ...members }
}

const posed = (id: string, poseLayer: number) => fakeSprite(id, { getCharacterPoseLayer: () => poseLayer })

test('a sprite that takes over an id is untouched by the removal still under way', async () => {
  const { layer, finishSlot } = setUp()
  const [leaving, arriving] = [fakeSprite('mio'), fakeSprite('mio')]
  await layer.addSprite(leaving)
  const removal = layer.removeSprite('mio')
  await layer.addSprite(arriving)
  finishSlot()
  await removal
  expect(layer.getSprite('mio')).toBe(arriving)
  expect(layer.order()).toEqual(['mio'])
  expect(leaving.dispose).toHaveBeenCalledOnce()
  expect(arriving.dispose).not.toHaveBeenCalled()
})

test('of two removals only the later one removes', async () => {
  const { layer, finishSlot } = setUp()
  await layer.addSprite(fakeSprite('mio'))
  const [earlier, later] = [layer.removeSprite('mio'), layer.removeSprite('mio')]
  finishSlot()
  await earlier
  expect(layer.order()).toEqual(['mio'])
  finishSlot()
  await later
  expect(layer.order()).toEqual([])
})

test('a sprite whose exit animation fails leaves all the same', async () => {
  const { layer, useSlot } = setUp()
  await layer.addSprite(fakeSprite('mio'))
  useSlot.mockRejectedValue(new Error('broken hook'))
  await expect(layer.removeSprite('mio')).rejects.toThrow('broken hook')
  expect(layer.getSpriteList()).toEqual([])
})

test('an addition that fails half way leaves nothing behind', () => {
  const { layer } = setUp()
  const sprite = fakeSprite('mio')
  vi.spyOn(layer, 'markRenderDirty').mockImplementation(() => {
    throw new Error('broken')
  })
  expect(() => layer.addSprite(sprite)).toThrow('broken')
  expect([layer.getSprite('mio'), layer.getSpriteList(), layer.order()]).toEqual([undefined, [], []])
  expect(sprite.dispose).toHaveBeenCalledOnce()
})

test('a seek plays no exits and orders its sprites when it ends, effects on top', () => {
  const { layer, useSlot } = setUp()
  layer.seek(() => {
    layer.addEffect(effect('snow'))
    for (const sprite of [posed('front', 1), posed('gone', 0), posed('back', -1)]) void layer.addSprite(sprite)
    void layer.removeSprite('gone')
    expect(layer.order()).toEqual([])
  })
  expect(layer.order()).toEqual(['back', 'front', 'snow'])
  expect(useSlot).not.toHaveBeenCalled()
})

test('anchored effects stand around their scene layer, hide without it and come back with it', async () => {
  const { layer } = setUp()
  const wall = QEV_SPRITE_ID_WITH_SCENE('room', 'wall')
  const anchored = (id: string, side: 'before' | 'after') =>
    effect(id, { scenePlacement: { sceneId: 'room', layerId: 'wall', side } })
  const effects = [anchored('a1', 'after'), anchored('b1', 'before'), anchored('a2', 'after'), anchored('b2', 'before')]
  for (const one of effects) layer.addEffect(one)
  const shown = () => effects.map(({ parentSprite: { rawSprite } }) => rawSprite.visible && rawSprite.alpha)
  expect(shown()).toEqual([false, false, false, false])

  await layer.addSprite(fakeSprite(wall, { rawSprite: new Container({ label: 'wall', alpha: 0.5 }) }))
  await layer.addSprite(fakeSprite('table'))
  layer.frame()
  expect(layer.order()).toEqual(['b1', 'b2', 'wall', 'a1', 'a2', 'table'])
  expect(shown()).toEqual([0.5, 0.5, 0.5, 0.5])
})

test('effects removed during a frame neither cost the next one its update nor are updated themselves', () => {
  const { layer } = setUp()
  const [second, third] = [effect('second'), effect('third')]
  const first: QEVEffect = effect('first', {
    onUpdate() {
      layer.removeEffect(first)
      layer.removeEffect(third)
    },
  })
  for (const one of [first, second, third]) layer.addEffect(one)
  layer.frame()
  expect(second.onUpdate).toHaveBeenCalledOnce()
  expect(third.onUpdate).not.toHaveBeenCalled()
})

test('the late removal of a replaced effect spares its successor', () => {
  const { layer } = setUp()
  const [old, successor] = [effect('snow'), effect('snow')]
  layer.addEffect(old)
  layer.addEffect(successor)
  layer.removeEffect(old)
  expect(layer.getSprite('snow')).toBe(successor.parentSprite)
  expect(old.parentSprite.dispose).toHaveBeenCalledOnce()
})

test('pose layers reorder characters within the places they hold', () => {
  const sprites = [posed('two', 2), posed('zero', 0), posed('one', 1)]
  const parent = new Container()
  for (const sprite of sprites) parent.addChild(sprite.rawSprite, new Container({ label: '-' }))
  expect(applyCharacterPoseLayerOrder(sprites)).toBe(true)
  expect(parent.children.map((child) => child.label)).toEqual(['zero', '-', 'one', '-', 'two', '-'])
})

test('a scene that comes after an effect stands beneath it, as it does after a seek', async () => {
  const { layer } = setUp()
  layer.addEffect(effect('snow'))
  await layer.addSprite(fakeSprite('sky'), false)
  expect(layer.order()).toEqual(['sky', 'snow'])
})
