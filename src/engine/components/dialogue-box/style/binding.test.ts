/*
 * Checks which of several sources decides the dialogue box style of an engine. inForce reads the
 * name of the source together with the text speed, and as each document has a speed of its own,
 * the pair shows both who won and whose values apply. The tests cover the order of the sources,
 * missing documents, what a change of style resets, and when listeners are told.
 */
import { createTestEngine } from '@engine/testing/test-engine'
import { DEFAULT_DIALOGUE_BOX_V2_CONFIG as SLOT_STYLE } from '@engine/ui/built-in/default-styles'
import { visualUIDocumentToProjection } from '@engine/ui/visual-ui/style-projection/project-document'
import { expect, test, vi } from 'vitest'
import {
  applyDialogueBoxVisualUIOverride,
  applyDialogueBoxVisualUIStyleOverride,
  ensureBinding,
  getDialogueMotionPlan,
  getDialogueVisualUIRuntimeIdentity,
  patchDialogueBoxRuntimeOverride,
  setActiveDialogueBoxVisualUIStyle,
  setCharacterDialogueBoxVisualUIStyle,
  subscribeDialoguePortraitVisualUIOverride,
} from './binding'

const DUSK = { source: 'user', id: 'dusk' }
const FRAME = { id: 'frame', type: 'dialogue-frame', rect: { x: 0, y: 0, w: 10, h: 10 } }

/** Documents are told apart by their text speed. */
const documentOf = (text_speed: number) => ({ elements: [FRAME], dialogueBehavior: { text_speed } })
/**
 * Turns a null projection into undefined for the binding fields it is assigned to.
 */
const projectionOf = (speed: number) => visualUIDocumentToProjection(documentOf(speed)) ?? undefined
const characterStyle = (document?: object) => ({ key: 'user:mio', config: SLOT_STYLE, document })

function setUp() {
  const { engine } = createTestEngine()
  // A function, so that each call reads the state afresh. A speed of 30 is the slot style's own,
  // seen when no document applies.
  const inForce = () => [
    getDialogueVisualUIRuntimeIdentity(engine),
    applyDialogueBoxVisualUIOverride(engine, SLOT_STYLE).behavior.text.char_interval,
  ]
  return { engine, inForce }
}

test('each source hides the weaker ones, and the runtime override lies over all', () => {
  const { engine, inForce } = setUp()
  expect(inForce()).toEqual([null, 30])
  ensureBinding(engine).legacyFallback = projectionOf(1)
  expect(inForce()).toEqual(['legacy', 1])
  setActiveDialogueBoxVisualUIStyle(engine, DUSK, documentOf(2))
  expect(inForce()).toEqual(['style:user:dusk', 2])
  setCharacterDialogueBoxVisualUIStyle(engine, characterStyle(documentOf(3)))
  expect(inForce()).toEqual(['character:user:mio', 3])
  // This variant passes over the character's style, so it gives the 2 of the active style while 3
  // is in force.
  expect(applyDialogueBoxVisualUIStyleOverride(engine, SLOT_STYLE).behavior.text.char_interval).toBe(2)
  ensureBinding(engine).direct = projectionOf(4)
  expect(inForce()).toEqual(['direct', 4])
  patchDialogueBoxRuntimeOverride(engine, { behavior: { text: { char_interval: 5 } } })
  // The second patch names another field and must not undo the first, so 5 still holds. The
  // override changes values but not the identity, which stays direct.
  patchDialogueBoxRuntimeOverride(engine, { behavior: { text: { char_fade_in: 0 } } })
  expect(inForce()).toEqual(['direct', 5])
  // A second engine starts out empty, because bindings are kept per engine.
  expect(setUp().inForce()).toEqual([null, 30])
})

test('an absent document leaves the legacy fallback in force, a null one does not', () => {
  const { engine, inForce } = setUp()
  ensureBinding(engine).legacyFallback = projectionOf(1)
  // With null the style itself is in force and has no document, so the speed falls to 30. Left
  // out, as below, the legacy document shows through with its 1.
  expect(setActiveDialogueBoxVisualUIStyle(engine, DUSK, null)).toBeNull()
  expect(inForce()).toEqual(['style:user:dusk', 30])
  setActiveDialogueBoxVisualUIStyle(engine, DUSK)
  expect(inForce()).toEqual(['legacy', 1])
})

test("setting the active style drops the character's unless told not to, and the override with a new key", () => {
  const { engine, inForce } = setUp()
  setActiveDialogueBoxVisualUIStyle(engine, DUSK, documentOf(2))
  setCharacterDialogueBoxVisualUIStyle(engine, characterStyle())
  // A character style without a document gives no plan at all, not that of the active style
  // beneath it.
  expect(getDialogueMotionPlan(engine)).toBeNull()
  patchDialogueBoxRuntimeOverride(engine, { behavior: { text: { char_interval: 5 } } })
  setActiveDialogueBoxVisualUIStyle(engine, DUSK, documentOf(2), { keepCharacterStyle: true })
  expect(inForce()).toEqual(['character:user:mio', 5])
  // The id is the same but the source is not, which makes a new key. Both the character's style
  // and the override of 5 go, and 6 shows.
  setActiveDialogueBoxVisualUIStyle(engine, { source: 'preset', id: 'dusk' }, documentOf(6))
  expect(inForce()).toEqual(['style:preset:dusk', 6])
})

test("a character's document is projected once for all its lines, and listeners hear only real changes", () => {
  const { engine } = setUp()
  const listener = vi.fn()
  subscribeDialoguePortraitVisualUIOverride(engine, listener)
  const style = characterStyle(documentOf(3))
  setCharacterDialogueBoxVisualUIStyle(engine, style)
  const plan = getDialogueMotionPlan(engine)
  // The first call clears the style and reports a change. The second finds nothing to clear.
  expect([null, null].map((none) => setCharacterDialogueBoxVisualUIStyle(engine, none))).toEqual([true, false])
  setCharacterDialogueBoxVisualUIStyle(engine, style)
  expect(plan).not.toBeNull()
  // The very same object comes back, so the document was not projected a second time.
  expect(getDialogueMotionPlan(engine)).toBe(plan)
  // Setting, clearing and setting again make three. The second clearing stays silent.
  expect(listener).toHaveBeenCalledTimes(3)
})
