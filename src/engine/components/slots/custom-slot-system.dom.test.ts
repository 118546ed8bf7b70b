import { normalizePortraitMotion } from '@engine/content/portrait/motion'
import { QEVSprite } from '@engine/stage/sprite/qev-sprite'
import { muteConsole } from '@engine/testing/probes/console'
import { createTestEngine } from '@engine/testing/test-engine'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { QEVObjectType } from '@engine/types/kinds'
import { QEVSlotType, SlotActionType } from '@engine/types/slots'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { QEVCustomSlotSystem } from './custom-slot-system'
import { QEVSlot } from './slot'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

function createSlots() {
  const { engine } = createTestEngine({ parts: { CustomSlotSystem: (engine) => new QEVCustomSlotSystem(engine) } })
  const slots = engine.getSubSystem(QEVEngineSubSystem.CustomSlotSystem)
  slots.initialize()
  const sprite = new QEVSprite('hero', QEVObjectType.Character)
  sprite.x = 500
  const groups = [engine.sceneTweenGroup, engine.uiTweenGroup]
  const advance = (ms: number) => {
    vi.advanceTimersByTime(ms)
    for (const group of groups) group.update(performance.now())
  }
  return { slots, sprite, advance, isIdle: () => groups.every((group) => group.isEmpty) }
}

describe("a slot's data", () => {
  test('is its defaults, then custom data, the primary hook and the chain in order', () => {
    const { slots } = createSlots()
    muteConsole('error')
    slots.addSlotHook('ShowScene', (_, { duration }) => ({ duration: duration * 10, end: { y: 7 } }))
    slots.addSlotHook('ShowScene', () => {
      throw new Error('broken')
    })
    slots.addSlotHook('ShowScene', () => null)
    slots.addSlotHook('ShowScene', (_, { duration }) => ({ duration: duration + 3 }))
    slots.setSlotHook('ShowScene', (_, { duration }) => ({ duration: duration + 1 }))
    slots.updateSlotData('ShowScene', { duration: 1 })
    const preview = slots.updateSlotData('ShowScene', { start: { x: 10 } })

    expect(preview).toEqual({ duration: 100, start: { alpha: 0, x: 10 }, end: { alpha: 1 } })
    expect(slots.resolveSlotData('ShowScene')).toEqual({ ...preview, duration: 23, end: { alpha: 1, y: 7 } })
    expect(slots.getSlotBaseData('ShowScene').duration).toBe(1)
  })

  test('counts as built in only while nothing is laid over it', () => {
    const { slots } = createSlots()
    expect(Object.values(QEVSlotType).filter((type) => !slots.isSlotUsingBuiltInDefaults(type))).toEqual([])
    const remove = slots.addSlotHook('Choice', () => null)
    expect(slots.isSlotUsingBuiltInDefaults('Choice')).toBe(false)
    remove()
    expect(slots.isSlotUsingBuiltInDefaults('Choice')).toBe(true)
    slots.updateSlotData('Choice', { choice_spacing: 1 })
    expect(slots.isSlotUsingBuiltInDefaults('Choice')).toBe(false)
  })

  test('starts afresh with a replacement class', async () => {
    const { slots } = createSlots()
    slots.updateSlotData('Choice', { choice_spacing: 1 })
    slots.registerSlot(
      class extends QEVSlot<'Choice'> {
        constructor() {
          super('Choice', SlotActionType.Default)
        }
        use = () => ({ chioce_text_size: 12 })
      },
    )
    expect(await slots.useSlot('Choice')).toEqual({ chioce_text_size: 12 })
    expect(slots.isSlotUsingBuiltInDefaults('Choice')).toBe(false)
  })

  test('is not changed for good by a hook that writes into it', async () => {
    const { slots } = createSlots()
    slots.setSlotHook('DialogueBox', (_, data) => void Object.assign(data.styles ?? {}, { backdrop_opacity: 1 }))
    expect((await slots.useDialogueBoxSlotV2()).appearance.box.backdrop_opacity).toBe(1)
    slots.setSlotHook('DialogueBox', null)
    expect((await slots.useDialogueBoxSlotV2()).appearance.box.backdrop_opacity).toBe(0)
  })
})

describe('a sprite animation', () => {
  test('slides a character in and leaves no tween behind', async () => {
    const { slots, sprite, advance, isIdle } = createSlots()
    const shown = slots.useSlot('ShowCharacter', { sprite })
    advance(150)
    expect([sprite.x, sprite.alpha]).toEqual([475, 0.5])
    advance(150)
    await shown
    expect([sprite.x, sprite.alpha, isIdle()]).toEqual([500, 1, true])
  })

  test('gives alpha a curve of its own under an overshooting motion', () => {
    const { slots, sprite, advance } = createSlots()
    const portraitMotion = normalizePortraitMotion({ preset: 'drop', durationMs: 400 }, 'enter')
    void slots.useSlot('ShowCharacter', { sprite, portraitMotion })
    advance(200)
    expect(sprite.alpha).toBeCloseTo(0.75)
    expect(sprite.y).toBeGreaterThan(0)
  })

  test.each(['ShowCharacter', 'DestroyCharacter'] as const)('%s hands over from the resting pose', async (type) => {
    const { slots, sprite, advance } = createSlots()
    const portraitMotion = normalizePortraitMotion({ preset: 'swoop', durationMs: 400 }, 'enter')
    const first = slots.useSlot(type, { sprite, portraitMotion })
    advance(200)
    const second = slots.useSlot('ShowCharacter', { sprite, portraitMotion })
    await first
    advance(400)
    await second
    expect([sprite.x, sprite.y, sprite.scaleX, sprite.alpha]).toEqual([500, 0, 1, 1])
    expect(sprite.isPortraitMotionActive()).toBe(false)
  })

  test('of a character, but not of a scene, jumps to its end under reduced motion', async () => {
    const { slots, sprite, advance } = createSlots()
    const left = slots.useSlot('DestroyCharacter', { sprite })
    vi.stubGlobal('matchMedia', () => ({ matches: true }))
    advance(10)
    await left
    expect([sprite.x, sprite.alpha]).toEqual([350, 0])
    void slots.useSlot('ShowScene', { sprite })
    advance(50)
    expect(sprite.alpha).toBe(0.5)
  })

  test('that is cancelled stays where it stands and releases its caller', async () => {
    const { slots, sprite, advance, isIdle } = createSlots()
    const left = slots.useSlot('ChangeSceneTransition', { sprite, type: 'leave', durationOverride: 100 })
    advance(25)
    slots.cancelAllAnimations()
    await left
    expect([sprite.alpha, isIdle()]).toEqual([0.75, true])
    await slots.useSlot('ChangeSceneTransition', { sprite, type: 'leave', skipAnimation: true })
    expect(sprite.alpha).toBe(0)
  })

  test('whose sprite is disposed still ends', async () => {
    const { slots, sprite, advance, isIdle } = createSlots()
    muteConsole('warn')
    const shown = slots.useSlot('ShowCharacter', { sprite })
    sprite.dispose()
    advance(100)
    advance(200)
    await shown
    expect(isIdle()).toBe(true)
  })
})

test('an element fades from its present opacity, and custom properties keep their names', async () => {
  const { slots, advance } = createSlots()
  const element = document.createElement('div')
  slots.updateSlotData('ShowDialogueBox', { end: { '--boxGlow': 8 } })
  await slots.useSlot('ShowDialogueBox', { element, animated: true })
  advance(100)
  expect([element.style.opacity, element.style.getPropertyValue('--boxGlow')]).toEqual(['0.5', '4'])

  const replaced = slots.waitForHTMLElementAnimation(element)
  await slots.useSlot('DestroyDialogueBox', { element, animated: true })
  await replaced
  advance(100)
  expect(element.style.opacity).toBe('0.25')

  await slots.useSlot('ShowDialogueBox', { element, animated: false })
  await slots.waitForHTMLElementAnimation(element)
  advance(100)
  expect(element.style.opacity).toBe('1')
})
