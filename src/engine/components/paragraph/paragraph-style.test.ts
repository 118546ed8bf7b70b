/*
 * Checks where a paragraph page gets its pace and its look. The playback tests cover the cleaning
 * of raw values, the merging of patches and the fixed baseline. The others set looks at the
 * script, project and dialogue levels and read back which one wins, who is told, and what remains
 * to be drawn beside the paragraphs.
 */
import { createTestEngine } from '@engine/testing/test-engine'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { QEVSlotType } from '@engine/types/slots'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { describe, expect, test, vi } from 'vitest'
import { setActiveDialogueBoxVisualUIStyle } from '../dialogue-box/style/binding'
import { QEVCustomSlotSystem } from '../slots/custom-slot-system'
import { QEVParagraphSystem } from './paragraph-system'
import {
  getParagraphPlaybackBaseline,
  getParagraphPlaybackOverride,
  normalizeParagraphPlaybackOverride,
  patchParagraphPlaybackOverride,
  setParagraphPlaybackOverride,
} from './playback'
import { paragraphSupplementalVisualUIToProjection } from './visual-ui-binding'
import {
  getParagraphVisualUIProjection,
  setParagraphScriptVisualUIOverride,
  setParagraphVisualUIOverride,
  subscribeParagraphVisualUIProjection,
} from './visual-ui-overrides'

/**
 * Vitest moves `vi.mock` above the imports, so the mock that its factory uses has to be created up
 * there too.
 */
const fetchWidgets = vi.hoisted(() => vi.fn())
vi.mock('@engine/ui/visual-ui/widgets/table', () => ({ fetchWidgets }))
vi.mock('@engine/ui/visual-ui/renderer/renderer', () => ({}))

/**
 * The id defaults to the type, so expectations can name an element by its type. Absent children
 * are undefined, which `toEqual` ignores.
 */
const element = (type: string, id = type, children?: VisualUIElement[]): VisualUIElement => ({
  id,
  type,
  rect: { x: 0, y: 0, w: 100, h: 100 },
  children,
})
const page = (...elements: VisualUIElement[]): VisualUIDocument => ({
  version: 2,
  name: 'page',
  canvas: { width: 1920, height: 1080 },
  elements,
})

describe('playback', () => {
  // Invalid fields are dropped, and null is the result when no field is left. Numbers out of range
  // are limited instead: 250.7 becomes 100 and a blur of 40 becomes 12. Fractions are cut, 3.9 to
  // 3, and a speed of 0 is valid.
  test.each([
    [undefined, null],
    [{ textSpeed: -1, charFadeIn: '3', revealEffect: 'fade', revealParameters: { blur_px: NaN } }, null],
    [{ historyLimit: 250.7 }, { historyLimit: 100 }],
    [
      { historyLimit: 3.9, textSpeed: 0 },
      { historyLimit: 3, textSpeed: 0 },
    ],
    [{ revealParameters: { blur_px: 40 } }, { revealParameters: { blur_px: 12 } }],
  ])('reads %j as %j', (raw, expected) => expect(normalizeParagraphPlaybackOverride(raw)).toEqual(expected))

  test('a patch merges reveal parameters by key and drops a field that it makes invalid', () => {
    const { engine } = createTestEngine()
    setParagraphPlaybackOverride(engine, { charFadeIn: 80, textSpeed: 30, revealParameters: { distance_px: 10 } })
    // The patch's -1 replaces the old speed of 30 and is then dropped as invalid, so 30 does not
    // come back.
    patchParagraphPlaybackOverride(engine, { textSpeed: -1, revealParameters: { scale_percent: 50 } })
    expect(getParagraphPlaybackOverride(engine)).toEqual({
      charFadeIn: 80,
      revealParameters: { distance_px: 10, scale_percent: 50 },
    })
  })

  test('the baseline is the style of the first start, whatever the script switches to later', async () => {
    // The real slot system is needed, since the baseline is read from the slot data set below.
    const { engine } = createTestEngine({ parts: { CustomSlotSystem: (owner) => new QEVCustomSlotSystem(owner) } })
    await engine.initSubSystems()
    const slots = engine.getSubSystem(QEVEngineSubSystem.CustomSlotSystem)
    const paragraphs = new QEVParagraphSystem(engine)
    // The first round stores 12. In the second a baseline exists already, so 99 is never read.
    for (const text_speed of [12, 99]) {
      slots.updateSlotData(QEVSlotType.DialogueBox, { text_speed })
      await paragraphs.ensurePlaybackBaseline()
    }
    expect(getParagraphPlaybackBaseline(engine)?.textSpeed).toBe(12)
  })
})

describe('the look of the page', () => {
  // The id goes to the paragraph element, so the projection's `elementId` tells which level won.
  const setDialogueStyle = (engine: QEVEngine, id: string) =>
    setActiveDialogueBoxVisualUIStyle(engine, { source: 'user', id }, page(element('paragraph', id)))

  test("is the script's, else the project's, else the dialogue style's; a load drops the script's", () => {
    const { engine } = createTestEngine()
    const look = () => getParagraphVisualUIProjection(engine)?.elementId
    setDialogueStyle(engine, 'dialogue')
    expect(look()).toBe('dialogue')
    setParagraphVisualUIOverride(engine, page(element('paragraph', 'project')))
    // Null is a choice of its own: the look becomes undefined and does not fall back to the
    // project's.
    setParagraphScriptVisualUIOverride(engine, null)
    setParagraphPlaybackOverride(engine, { textSpeed: 1 })
    expect(look()).toBeUndefined()

    new QEVParagraphSystem(engine).clearScriptOverrides()
    expect([look(), getParagraphPlaybackOverride(engine)]).toEqual(['project', null])
  })

  test('listeners hear of the dialogue style only while the page has none of its own', () => {
    const { engine } = createTestEngine()
    const listener = vi.fn()
    const unsubscribe = subscribeParagraphVisualUIProjection(engine, listener)
    // Style 'a' is the first call and the project's null the second. That null counts as a look of
    // the page's own, so 'b' stays silent, and the last change comes after unsubscribing.
    setDialogueStyle(engine, 'a')
    setParagraphVisualUIOverride(engine, null)
    setDialogueStyle(engine, 'b')
    unsubscribe()
    setParagraphScriptVisualUIOverride(engine, null)
    expect(listener).toHaveBeenCalledTimes(2)
  })

  test('what is drawn over the page holds no paragraph, at any depth', () => {
    const group = element('group', 'group', [element('paragraph'), element('text')])
    const supplemental = paragraphSupplementalVisualUIToProjection(
      page(element('paragraph'), group, element('toolbar')),
    )
    // The numbers are places in the whole page, counted from 1. The removed paragraph keeps place
    // 1, so the group has 2 and the toolbar 3.
    expect(supplemental?.zIndexByElementId).toEqual({ group: 2, toolbar: 3 })
    expect(supplemental?.document.elements[0]?.children).toEqual([element('text')])
    expect(paragraphSupplementalVisualUIToProjection(page(element('paragraph')))).toBeNull()
  })
})

test('the code of what a style draws beside the paragraphs is fetched before the page shows', async () => {
  const { engine } = createTestEngine()
  // This page has nothing beside its paragraph and must cause no fetch, which the exact list of
  // calls below proves.
  setParagraphScriptVisualUIOverride(engine, page(element('paragraph')))
  setParagraphScriptVisualUIOverride(engine, page(element('paragraph'), element('cg-gallery')))
  await expect.poll(() => fetchWidgets).toHaveBeenCalled()
  // The mock is shared by the whole file and not cleared here, so a test above that sets a look
  // with further elements would add calls to this list.
  expect(fetchWidgets.mock.calls).toEqual([[[expect.objectContaining({ type: 'cg-gallery' })]]])
})
