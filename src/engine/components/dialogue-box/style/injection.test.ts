/*
 * Injection is run on a test engine with a real slot system and a fake dialogue system that
 * records the style, size and position it is given. The cases cover rewritten positions, replaced
 * and preserved slot data, characters' own boxes coming on and off, background CSS, and the style
 * documents of the shell and the sample game. Expected pixels follow from the mocked viewport,
 * which is 1920 by 1080 unless a test makes it taller.
 */
import { readFileSync } from 'node:fs'
import { fake } from '@engine/testing/fakes/fake'
import { muteConsole } from '@engine/testing/probes/console'
import { createTestEngine } from '@engine/testing/test-engine'
import type { CharacterRecord } from '@engine/types/character-record'
import type { DialogueBoxState, DialogueSystemApi } from '@engine/types/dialogue'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { ContentUIStatus } from '@engine/types/kinds'
import type { ManifestDataSource } from '@engine/types/project'
import { parseVisualUIDocument } from '@engine/ui/visual-ui/document/parse-document'
import { afterEach, describe, expect, test, vi } from 'vitest'
import { QEVCustomSlotSystem } from '../../slots/custom-slot-system'
import {
  getDialogueMotionPlan,
  getDialoguePortraitVisualUIOverride,
  setActiveDialogueBoxVisualUIStyle,
} from './binding'
import { applyCharacterDialogueStyle } from './character-style'
import { getEngineActiveStyleTextSpeed, injectDialogueBoxToEngine } from './injection'
import { parseBackgroundSlotDataToCSS } from './layer-css'
import { normalizeV1PositionForEngine } from './legacy-positions'

function setUp() {
  const box: Partial<DialogueBoxState> = {}
  // The setters write into `box`, which stays empty until something is injected. A test may set
  // `box.status` itself; otherwise the dialogue counts as typing.
  const dialogue = fake<DialogueSystemApi>({
    setBoxStyle: (slotConfigV2) => Object.assign(box, { slotConfigV2 }),
    setBoxSize: (size) => Object.assign(box, { size }),
    setBoxPos: (pos) => Object.assign(box, { pos }),
    getDialogueStatus: () => box.status ?? ContentUIStatus.Typing,
  })
  const { engine } = createTestEngine({
    parts: { CustomSlotSystem: (owner) => new QEVCustomSlotSystem(owner), DialogueSystem: () => dialogue },
  })
  engine.getSubSystem(QEVEngineSubSystem.CustomSlotSystem).initialize()
  vi.spyOn(engine, 'getUIViewport').mockReturnValue({ width: 1920, height: 1080, scale: 1 })
  const warn = muteConsole('warn')
  return { engine, box, warn, speed: () => box.slotConfigV2?.behavior.text.char_interval }
}

afterEach(() => vi.restoreAllMocks())

// At a width of 1920, "right-200" gives 1720 and "right-10%" gives 1920 - 192 = 1728. A position
// without "right" comes back as the same string, its space included, whereas "(right-far, 0)" is
// put together again around a unit that cannot be read and so loses the space.
test.each([
  ['(right-200, 100)', '(1720,100)'],
  ['(RIGHT-10%, center)', '(1728,center)'],
  ['(center, bottom-40)', '(center, bottom-40)'],
  ['(right-far, 0)', '(right-far,0)'],
  ['right', 'right'],
])('the stored position %s becomes %s', (position, expected) => {
  expect(normalizeV1PositionForEngine(position, '(400, 100)')).toBe(expected)
})

test('an injected style replaces the one before and places the box', () => {
  const { engine, box, speed } = setUp()
  const dialogue = { box_size: '(50%, 200)', box_position: '(right-1000, center)' }
  injectDialogueBoxToEngine(engine, { text_speed: 12, styles: { dialogue } })
  // Half of 1920 is 960, and 1920 - 1000 = 920. The centre takes the height into account: (1080 -
  // 200) / 2 = 440.
  expect(box).toMatchObject({ size: { width: 960, height: 200 }, pos: { x: 920, y: 440 } })
  injectDialogueBoxToEngine(engine, { text_speed: 99 }, { preserveTextSpeed: true })
  // The second style has no size, so the width returns to the default's 1920 and nothing of the
  // first style lingers. Its speed of 99 reaches neither the slot nor the remembered value.
  expect([speed(), getEngineActiveStyleTextSpeed(engine), box.size?.width]).toEqual([12, 12, 1920])
})

test('a position that cannot be read is logged, and the rest of the style stays', () => {
  const { engine, box, warn } = setUp()
  injectDialogueBoxToEngine(engine, { styles: { dialogue: { box_size: '(10, 20)', box_position: '(here, 0)' } } })
  // The size is set before the position is read, which is why it survives the failure.
  expect(box.size).toEqual({ width: 10, height: 20 })
  expect(warn).toHaveBeenCalledExactlyOnceWith('[personalization] sync pos/size failed', expect.any(Error))
})

describe("a character's own box", () => {
  const character = (id: string, dialogueStyle?: object) => fake<CharacterRecord>({ id, dialogueStyle })
  // Each character takes another way through the lookup: "mio" has an id that must be trimmed,
  // "plain" has no reference, "lost" points to a style that is gone, "odd" is refused by the
  // parser and "broken" makes the source throw. None refers to an extension, so a speed of 1 would
  // reveal a wrong lookup.
  const dataSource: ManifestDataSource = {
    getCharacters: () => [
      character('mio', { source: 'user', id: ' letter ' }),
      character('plain'),
      character('lost', { source: 'user', id: 'deleted' }),
      character('odd', { source: 'system', id: 'other' }),
      character('broken', { source: 'preset', id: 'any' }),
    ],
    getUserDialoguePreset: (id) => (id === 'letter' ? { id, dialogueBox: { text_speed: 80 } } : null),
    getDialogueStyle: () => ({ dialogueBox: { text_speed: 1 } }),
    getPresetDialoguePreset: () => {
      throw new Error('unreadable')
    },
  }

  // The empty id stands for a line without a speaker. In every case the speed returns to 12, which
  // the slot has kept because a character's style is never stored there.
  test.each(['', 'plain', 'lost', 'odd', 'broken'])(
    'gives way to the active style when "%s" speaks next',
    async (next) => {
      const { engine, speed } = setUp()
      injectDialogueBoxToEngine(engine, { text_speed: 12 })
      await applyCharacterDialogueStyle(engine, dataSource, 'mio')
      expect(speed()).toBe(80)
      await applyCharacterDialogueStyle(engine, dataSource, next)
      expect(speed()).toBe(12)
    },
  )

  test('is not put on when a newer line has begun meanwhile', async () => {
    const { engine, box } = setUp()
    let isCurrent = true
    // Not awaited yet: the call runs up to its load and hands control back, so the flag changes
    // while the style is still on its way. The empty box then shows that nothing was injected.
    const applying = applyCharacterDialogueStyle(engine, dataSource, 'mio', () => isCurrent)
    isCurrent = false
    await applying
    expect(box).toEqual({})
  })
})

test("the shell's page keeps its box on the lower edge of a taller picture, and is projected once", async () => {
  const { engine, box } = setUp()
  vi.spyOn(engine, 'getUIViewport').mockReturnValue({ width: 1920, height: 1440, scale: 1 })
  const page = JSON.parse(readFileSync('src/internal-extensions/default-shell/ui/dialogue-box.json', 'utf8'))
  const dataSource: ManifestDataSource = {
    getCharacters: () => [fake<CharacterRecord>({ id: 'mio', dialogueStyle: { source: 'system', id: 'landing' } })],
    loadVisualUIDocument: async () => page,
  }
  await applyCharacterDialogueStyle(engine, dataSource, 'mio')
  // 1240 + 200 = 1440, so the box ends exactly at the bottom of the taller viewport.
  expect(box).toMatchObject({ pos: { x: 0, y: 1240 }, size: { width: 1920, height: 200 } })
  const motion = getDialogueMotionPlan(engine)
  await applyCharacterDialogueStyle(engine, dataSource, 'mio')
  // `toBe` compares identity, so the plan must come from the cached projection. The cache is only
  // used for the same document object, hence the one `page` for both loads.
  expect(getDialogueMotionPlan(engine)).toBe(motion)
})

test("broken authored CSS costs a background neither its place nor its image, and a closed box's is clear", () => {
  const { engine, box, warn } = setUp()
  box.status = ContentUIStatus.Destroyed
  const image = { uri: 'paper.png', size: '(cover, cover)', position: '(10, 50%)' }
  const data = { box_size: '(100, 50)', box_position: '(center, 0)', css: '} body { color: red', image }
  const css = parseBackgroundSlotDataToCSS('.frame', 'image', data, engine, 'z-index: 2;')
  // The left edge is (1920 - 100) / 2 = 910, the doubled "cover" shrinks to one word, and the bare
  // 10 becomes 10px. The pattern also fixes the order, with the extra CSS last, and its `s` flag
  // lets `.*` run across lines.
  expect(css).toMatch(/left: 910px.*paper\.png.*size: cover; background-position: 10px 50%.*opacity: 0.*z-index: 2/s)
  expect(css).not.toContain('body')
  expect(warn).toHaveBeenCalledOnce()
})

test("the sample game's style is the one in its metadata and projects without a warning", () => {
  const read = (file: string) => JSON.parse(readFileSync(`samples/demo/${file}`, 'utf8'))
  const { activeDialogueBox: preset } = read('assets/meta.json').personalization
  // The metadata holds a copy of the style file, so a change to one has to be made in the other
  // too.
  expect(preset.dialogueBoxVisualUI).toEqual(read('styles/dusk-dialogue.json'))
  expect(parseVisualUIDocument(preset.dialogueBoxVisualUI).warnings).toEqual([])

  const { engine, box, warn } = setUp()
  // The style must be active before the injection, which reads the projection in force at that
  // moment. Setting it only notifies the listeners and does not restyle the box.
  setActiveDialogueBoxVisualUIStyle(engine, preset, preset.dialogueBoxVisualUI)
  injectDialogueBoxToEngine(engine, preset.dialogueBox)
  expect(box).toMatchObject({ pos: { x: 320, y: 736 }, size: { width: 1280, height: 228 } })
  // Compares the order of the layers as well as their names.
  expect(Object.keys(box.slotConfigV2?.layout.layer_rects ?? {})).toEqual(['frame', 'text', 'name', 'wait_cursor'])
  expect(getDialoguePortraitVisualUIOverride(engine)).not.toBeNull()
  const motion = getDialogueMotionPlan(engine)
  expect(motion).toMatchObject({ enabled: true, diagnostics: [] })
  expect(motion?.targets.filter(({ animation }) => animation.enter && animation.exit)).toHaveLength(5)
  expect(warn).not.toHaveBeenCalled()
})
