/*
 * Plays whole paragraph pages in a test story under fake timers. `tellPage` runs a script of a
 * page, its hiding and a line of dialogue; `press` moves it on as a player would, and `place`
 * reads the status together with the paragraph index. Time stands still unless a test passes it,
 * so work that needs timers is started first and awaited, if at all, after `pass`.
 */
import { ENGINE_FACTORIES } from '@engine/create-engine'
import { OPDialogue } from '@engine/scripting/operations/dialogue/dialogue'
import { OPShowParagraph } from '@engine/scripting/operations/dialogue/show-paragraph'
import { OPHideParagraph } from '@engine/scripting/operations/stage/paragraph-control'
import { attachBarePage } from '@engine/testing/fakes/bare-page'
import { muteConsole } from '@engine/testing/probes/console'
import { createSpokenStory } from '@engine/testing/rigs/spoken-story'
import { act } from '@engine/testing/rigs/story-game'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { ContentUIStatus } from '@engine/types/kinds'
import type { ParagraphShowData } from '@engine/types/paragraph'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { QEVParagraphSystem } from './paragraph-system'

const INTERVAL_MS = 100
const { Destroyed, Typing, Wait, WaitingForInput } = ContentUIStatus

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * The async form also lets promises settle between timers, which the controller needs as it awaits
 * its rows and each typewriter.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

function setUp() {
  const story = createSpokenStory({ ParagraphSystem: ENGINE_FACTORIES.ParagraphSystem })
  const paragraphs = story.engine.getSubSystem(QEVEngineSubSystem.ParagraphSystem)
  if (!(paragraphs instanceof QEVParagraphSystem)) throw new Error('The paragraph system was replaced.')
  const page = attachBarePage(story.engine)
  return {
    ...story,
    paragraphs,
    async tellPage(data: Partial<ParagraphShowData>) {
      const show = new OPShowParagraph({ texts: ['One', 'Two', 'Three'], speed: INTERVAL_MS, ...data })
      // The run is not awaited, as the script stays at the page until something moves it on.
      void story.engine.run([show, new OPHideParagraph(), new OPDialogue({ text: 'After' })])
      await pass(10)
    },
    // The 20 ms are less than one glyph interval, so a paragraph that this press begins is still
    // being typed afterwards.
    async press() {
      void page.advance()
      await pass(20)
    },
    /** Such as [Typing, 1]: the second paragraph is being typed. */
    place: () => [paragraphs.getParagraphStatus(), paragraphs.store.state.currentDisplayingParagraphIndex],
  }
}

test('a page is read step by step, and then the script goes on', async () => {
  const { tellPage, press, place, paragraphs, shownText, historyTexts } = setUp()
  await tellPage({ texts: ['On[wait]e', 'Two'] })
  const places = [place()]
  for (let presses = 0; presses < 5; presses++) {
    await press()
    places.push(place())
  }
  // The index rises when a paragraph finishes, not when the next one begins. The third press
  // therefore gives 1 while 'Two' is still untouched, and the fourth changes the status alone.
  expect(places).toEqual([
    [Typing, 0],
    [Wait, 0],
    [Typing, 0],
    [WaitingForInput, 1],
    [Typing, 1],
    [WaitingForInput, 2],
  ])
  expect(paragraphs.getCurrentParagraphText()).toBe('Two')
  await press()
  expect([paragraphs.getParagraphStatus(), paragraphs.getCurrentParagraphText()]).toEqual([Destroyed, null])
  expect(shownText()).toBe('After')
  expect(historyTexts()).toEqual(['One', 'Two', 'After'])
})

// The second case closes the page while the controller still waits for its rows. The run must then
// end without attaching typewriters.
test.each([
  ['while it types', 150],
  ['before its rows are drawn', 0],
])('a page that a load closes %s never comes back', async (_, afterMs) => {
  const { engine, paragraphs, tellPage } = setUp()
  if (afterMs > 0) await tellPage({})
  else void paragraphs.paragraph({ texts: ['One'] })
  await pass(afterMs)
  await paragraphs.destroyParagraph(false)
  // The listener is added after the closing, so the Destroyed status itself is not counted. Five
  // seconds outlast both the typing and the controller's timer for missing rows.
  const statuses = vi.fn()
  paragraphs.on('status', { callback: statuses })
  await pass(5000)
  expect(statuses).not.toHaveBeenCalled()
  expect([paragraphs.isParagraphHidden(), paragraphs.store.state.allParagraphStrings]).toEqual([true, []])
  expect(engine.isDestroyed()).toBe(false)
})

test.each([50, 100])('auto mode turns the paragraphs at text speed %i', async (autoModeTextSpeed) => {
  const { settings, scripting, tellPage, place, shownText } = setUp()
  settings.autoModeTextSpeed = autoModeTextSpeed
  // At speed 0 a paragraph is finished at once, so the only time left to measure is the pause of
  // auto mode between paragraphs.
  await tellPage({ speed: 0 })
  scripting.setAutoMode(true)
  for (let finished = 1; finished <= 3; finished++) {
    expect(place()).toEqual([WaitingForInput, finished])
    await pass(scripting.getAutoModeInterval() + 20)
  }
  expect(shownText()).toBe('After')
})

test('after a timed wait the paragraph counts as being typed again, so that a press completes it', async () => {
  const { tellPage, press, place } = setUp()
  await tellPage({ texts: ['O[wait time="500"]ne more'] })
  await pass(2 * INTERVAL_MS)
  // The 'O' is out and the timed wait runs. Once it ends, seven glyphs at 100 ms are left, so the
  // press finds the paragraph unfinished.
  expect(place()).toEqual([Wait, 0])
  await pass(500)
  expect(place()).toEqual([Typing, 0])
  await press()
  expect(place()).toEqual([WaitingForInput, 1])
})

// The start is rounded down and kept within the page: 1.9 becomes 1, 7 becomes 2 and -4 becomes 0.
// A start above 0 shows its own paragraph at once as well, so 1 ends with the index at 2 and both
// texts in the history.
test.each([
  [0, [Typing, 0], ['One']],
  [1.9, [WaitingForInput, 2], ['One', 'Two']],
  [7, [WaitingForInput, 3], ['One', 'Two', 'Three']],
  [-4, [Typing, 0], ['One']],
])('a start at paragraph %d', async (startAtIndex, expected, told) => {
  const { tellPage, place, historyTexts } = setUp()
  await tellPage({ startAtIndex })
  expect([place(), historyTexts()]).toEqual([expected, told])
})

test('a save loads at its own paragraph, and the page begins anew when the story comes back to it', async () => {
  const { engine, scripting, save, press, place, historyTexts } = setUp()
  const show = new OPShowParagraph({ texts: ['One', 'Two', 'Three'], speed: INTERVAL_MS })
  show.blockSource = { blockId: 'a', paragraphBlockIds: ['a', 'b', 'c'] }
  void engine.run([show, new OPHideParagraph(), act(() => scripting.unsafe_jumpByCursorIndex(0))])
  await pass(10)
  // The strings only name what each press does. The save is made while 'Two' is being typed, at
  // index 1.
  for (const _ of ['One is whole', 'Two begins']) await press()
  const saved = await save()
  const loading = engine.reloadFromArchive(saved)
  // Time has to pass before the load is awaited, since nothing else moves the fake timers.
  await pass(1000)
  await loading
  expect([place(), historyTexts()]).toEqual([
    [WaitingForInput, 2],
    ['One', 'Two'],
  ])
  // The last press ends the page and the script jumps back to its start. The page then begins at
  // 0, not at the paragraph of the save.
  for (const _ of ['Three begins', 'Three is whole', 'the page comes again']) await press()
  expect(place()).toEqual([Typing, 0])
})

test('a timed page is moved on by its group alone, and never back', async () => {
  const warnings = muteConsole('warn')
  const { paragraphs, place } = setUp()
  const showing = paragraphs.paragraph({
    texts: ['O[wait]ne', 'Two', 'Three', 'Four'],
    speed: 100,
    timed: true,
    groupId: 'g',
  })
  await pass(200)
  await showing
  expect([place(), paragraphs.getTimedParagraphGroupId()]).toEqual([[Wait, 0], 'g'])

  const move = async (group: string, index: number, mode?: 'instant') => {
    const moving = paragraphs.advanceTimedParagraph(group, index, mode)
    await pass(50)
    return [await moving, ...place()]
  }
  // The move completes 'One' past its wait, shows 'Two' whole and types 'Three'. The later move to
  // 1 lies behind and changes nothing, yet reports true. The instant move to 2 finishes 'Three',
  // and 9 is limited to 3, the last paragraph.
  expect(await move('g', 2)).toEqual([true, Typing, 2])
  expect(await move('g', 1)).toEqual([true, Typing, 2])
  expect(await move('g', 2, 'instant')).toEqual([true, WaitingForInput, 3])
  expect(await move('g', 9, 'instant')).toEqual([true, WaitingForInput, 4])
  expect(warnings).not.toHaveBeenCalled()
  expect((await move('other', 1))[0]).toBe(false)
  // The controller alone would read NaN as 0 and return true, so the refusal has to come before
  // the call reaches it.
  expect((await move('g', Number.NaN))[0]).toBe(false)

  void paragraphs.paragraph({ texts: ['New'], speed: 100 })
  await pass(10)
  expect(paragraphs.hasTimedParagraphGroup('g')).toBe(false)
})

test('closing a timed page first completes what it is typing', async () => {
  const { paragraphs } = setUp()
  void paragraphs.paragraph({ texts: ['O[wait]n[wait]e'], speed: 100, timed: true, groupId: 'g' })
  await pass(10)
  const statuses: ContentUIStatus[] = []
  paragraphs.on('status', { callback: (status) => statuses.push(status) })
  await paragraphs.destroyParagraph(false, { completeTyping: true })
  // Passing the two waits reports statuses of its own, so only the last two are compared: the
  // paragraph ends before the page closes.
  expect(statuses.slice(-2)).toEqual([WaitingForInput, Destroyed])
})

test('a page without paragraphs is passed over', async () => {
  const { tellPage, shownText } = setUp()
  await tellPage({ texts: [] })
  // No press is made here, so the script must get past the empty page by itself.
  expect(shownText()).toBe('After')
})
