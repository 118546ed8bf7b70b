// @vitest-environment jsdom
import { convertBlocksToOPNodes } from '@engine/scripting/compiler/compile'
import { OPSchedule } from '@engine/scripting/flow/schedule/schedule-node'
import { ScheduleStrategyHost } from '@engine/scripting/flow/schedule/schedule-strategy-host'
import { fake } from '@engine/testing/fakes/fake'
import { block } from '@engine/testing/fixtures/blocks'
import { textBlock } from '@engine/testing/fixtures/project'
import type { ChapterBlock } from '@engine/types/chapter'
import { QEVEngineSubSystem, SAVED_STORY_KEY } from '@engine/types/engine'
import {
  EXTENSION_BLOCK_HOST_KEY,
  type ExtensionMethodHostApi,
  type ExtensionRecord,
  SCHEDULE_STRATEGY_HOST_KEY,
} from '@engine/types/extension'
import type { ScheduleStrategyEntry } from '@engine/types/schedule'
import { expect, test } from 'vitest'
import type { ScheduleExtensionAccess } from '../../src/engine/scripting/flow/schedule/extension-strategies'
import { createScheduleRuntime } from '../../src/studio/player/start/story/chapter-executor'
import { createRuntimeFragmentFlowHost } from '../../src/studio/player/start/story/fragment-flow-host'
import { createSavedStory } from '../../src/studio/player/start/story/saved-story'
import { createPlayerStoryProvider } from '../../src/studio/player/start/story/story-provider'
import { chapter, storyProject } from '../../src/studio/player/testing/story-project'
import { launch } from './launch'
import { placesOf, playOn } from './playthrough'
import { filesOf, oneChapter } from './random/project'

const say = (text: string) => textBlock('narration', text, {}, text)
const option = (text: string) => block('choiceOption', { text }, text)

/**
 * 'Look' has nothing under it, while 'Sold.' belongs to 'Buy'. The playthroughs below answer with
 * index 1, which is 'Buy', and so pass through 'Sold.' before main goes on with 'Outside again.'.
 */
const PROJECT = storyProject({
  shop: chapter('shop', {
    main: [block('callExtensionFunction', { target: 'town/shop' }, 'enter'), say('Outside again.')],
    counter: [
      say('Welcome.'),
      block('choiceStart', {}, 'offer'),
      option('Look'),
      option('Buy'),
      say('Sold.'),
      block('choiceEnd', {}, 'offer-end'),
    ],
  }),
})

/**
 * Cycle 0 names the shop and later cycles end the story, so the chapter is played once.
 */
const ONE_DAY: ScheduleStrategyEntry = {
  extensionId: 'town',
  localId: 'days',
  globalType: 'town/days',
  moduleCtor: class {},
  def: { resolve: (_context, { cycle }) => (cycle === 0 ? { kind: 'chapter', chapterId: 'shop' } : { kind: 'end' }) },
}

const TOWN: ScheduleExtensionAccess = {
  resolver: { loadRecordModule: async () => ({ ui: [], blocks: [], modules: [] }) },
  // The id has to equal the extensionId of ONE_DAY, which ties the strategy to this record.
  listRecords: () => [fake<ExtensionRecord>({ manifest: fake({ id: 'town' }) })],
  collectStrategies: () => [ONE_DAY],
  createContext: () => ({}),
}

/** An engine whose story is an extension's: its strategy names the chapter, and its method calls the fragment. */
async function launchTown() {
  // The launched project lends its engine; the reload below puts this story in place of its
  // script.
  const game = await launch('chapter-flow')
  const { engine } = game
  const story = createPlayerStoryProvider(PROJECT.manifest, PROJECT.chapters)
  const fragments = createRuntimeFragmentFlowHost({ ...PROJECT, engine, story })
  const runtime = createScheduleRuntime(engine, { ...PROJECT, onChapterReturned() {} }, undefined)
  const methodCalls: unknown[] = []
  const methods = fake<ExtensionMethodHostApi>({
    // Notes the mode and hands back the promise of the fragment call, so whoever runs the method
    // can wait until the counter is done.
    run(_target, _params, mode) {
      methodCalls.push(mode)
      return fragments.callFragment('counter', { chapterId: 'shop' })
    },
  })
  // The saved story and both hosts are registered before the reload, because the nodes it starts
  // look for them there.
  engine.registerExtension(SAVED_STORY_KEY, createSavedStory(PROJECT))
  engine.registerExtension(EXTENSION_BLOCK_HOST_KEY, methods)
  engine.registerExtension(SCHEDULE_STRATEGY_HOST_KEY, new ScheduleStrategyHost(engine, runtime, TOWN))

  const strategy = { type: 'extension', target: ONE_DAY.globalType }
  const schedule = new OPSchedule({ schedulerId: 'town', chapters: PROJECT.manifest.chapters, strategy })
  // 'Morning.' stands before the schedule, which gives a stop outside the chapter, before the
  // strategy has been asked. The reload is not awaited; settling waits until the line is up.
  void engine.reload([...convertBlocksToOPNodes([say('Morning.')]), schedule])
  await game.settle()
  // The list is shared, not copied, so calls made after the launch show up in it.
  return { game, methodCalls }
}

test.each([
  ['a line', say],
  ['a page', (text: string) => textBlock('storyParagraph', text)],
])('a line or a page that a screen covers with %s while it is typed comes back whole', async (_, ring) => {
  const page = ['Rain.', 'Wind.'].map((text) => textBlock('storyParagraph', text))
  const game = await launch(filesOf(oneChapter([say('Dusk.'), say('The lamp is lit.'), ...page]), 'covered'))
  const seen: unknown[] = []
  for (let calls = 0; calls < 2; calls++) {
    // The press goes on to the next line, and the short pass leaves it half typed when the phone's
    // fragment covers it.
    game.press()
    await game.pass(30)
    void game.scripting.callFragment('phone', convertBlocksToOPNodes([ring('The phone rings.')]))
    await game.settle()
    seen.push(game.text)
    await game.advance()
    seen.push(game.text)
  }
  // The first round covers 'The lamp is lit.', which is back after one advance. The second covers
  // 'Rain.', the first paragraph of the page, and by the time the text is read the page has gone
  // on to 'Wind.'.
  expect(seen).toEqual(['The phone rings.', 'The lamp is lit.', 'The phone rings.', 'Wind.'])
  const told = game.engine.getSubSystem(QEVEngineSubSystem.HistorySystem).getHistoryData()
  // A covered line stands after the one that covered it, and once: 'The lamp is lit.' follows 'The
  // phone rings.' although it began first.
  expect(told.map(({ text }) => text)).toEqual([
    'Dusk.',
    'The phone rings.',
    'The lamp is lit.',
    'The phone rings.',
    'Rain.',
    'Wind.',
  ])
})

test.each([
  ['its question', [say('Where to?')], 'Where to?'],
  ['no line', [say('Where to?'), block('closeDialogue')], undefined],
])('a choice that a screen covers with a fragment stands over %s again', async (_, before, expected) => {
  const story = [...before, block('choiceStart', {}, 'way'), option('North'), block('choiceEnd', {}, 'way-end')]
  const game = await launch(filesOf(oneChapter(story), 'crossroads'))
  await game.advance()
  const dialogue = game.engine.getSubSystem(QEVEngineSubSystem.DialogueSystem)
  expect(game.isAsked).toBe(true)
  void game.scripting.callFragment('phone', convertBlocksToOPNodes([say('The phone rings.')]))
  await game.pass(1000)
  expect(dialogue.getCurrentLine()?.text).toBe('The phone rings.')
  void game.engine.continue()
  await game.pass(1000)
  // Both are checked, as the options could return without the line they stood over, or with the
  // phone's line still in its place.
  expect([game.isAsked, dialogue.getCurrentLine()?.text]).toEqual([true, expected])
})

test('of two fragments that a screen calls over a line at once, the later plays first, and the line comes back', async () => {
  const game = await launch(filesOf(oneChapter([say('Dusk.'), say('Night.')]), 'two-calls'))
  for (const text of ['A knock.', 'The phone rings.']) {
    // Neither call is awaited, so the second comes while the first is still under way.
    void game.scripting.callFragment(text, convertBlocksToOPNodes([say(text)]))
  }
  await game.settle()
  const seen = []
  // The text is read before each advance, so the line on screen after settling is the first one
  // seen.
  for (; !game.isOver; await game.advance()) seen.push(game.text)
  expect(seen).toEqual(['The phone rings.', 'A knock.', 'Dusk.', 'Night.'])
})

test('the history keeps the lines of a choice in a fragment that a screen calls over a line of another', async () => {
  // A choice of one option with the line under it, so a single press takes the option and leads to
  // the line.
  const asked = (id: string, line: ChapterBlock) => [
    block('choiceStart', {}, id),
    option(id),
    line,
    block('choiceEnd', {}, `${id}-end`),
  ]
  const game = await launch(filesOf(oneChapter(asked('North', say('Snow.'))), 'arms'))
  // Takes 'North', so 'Snow.' is on screen when the other choice covers it.
  await game.advance()
  void game.scripting.callFragment('phone', convertBlocksToOPNodes(asked('Answer', say('Hello?'))))
  await game.settle()
  // The first press takes 'Answer' and shows 'Hello?'; the second leaves the fragment and brings
  // 'Snow.' back.
  for (let press = 0; press < 2; press++) await game.advance()
  const told = game.engine.getSubSystem(QEVEngineSubSystem.HistorySystem).getHistoryData()
  // 'Snow.' comes last and once, although it was already on screen before 'Answer' was offered.
  expect(told.map(({ text }) => text)).toEqual(['North', 'Answer', 'Hello?', 'Snow.'])
})

test('of two fragments that a screen calls over a choice at once, neither gets into a save', async () => {
  const story = [block('choiceStart', {}, 'way'), option('North'), block('choiceEnd', {}, 'way-end')]
  const game = await launch(filesOf(oneChapter(story), 'twice'))
  // One call sets a variable without showing anything and the other shows a line, so a silent
  // fragment is covered as well as a visible one.
  for (const called of [block('setver', { key: 'rung', aLit: '1' }), say('The phone rings.')]) {
    // A rejected call is ignored here, since vitest would count an unhandled rejection as a failed
    // run.
    game.scripting.callFragment('phone', convertBlocksToOPNodes([called])).catch(() => {})
  }
  await game.pass(1000)
  await game.load(await game.save())
  // For a choice the text is its options, so this says that the loaded game stands at the question
  // and not at the phone's line.
  expect(game.text).toBe('North')
})

test('a line comes back that a fragment without any text has closed', async () => {
  const game = await launch(filesOf(oneChapter([say('Dusk.'), say('Night.')]), 'closed'))
  void game.scripting.callFragment('flash', convertBlocksToOPNodes([block('closeDialogue')]))
  await game.settle()
  expect(game.text).toBe('Dusk.')
  await game.advance()
  // One advance is enough, so the line that came back is not waiting for a second press.
  expect(game.text).toBe('Night.')
})

test("a save inside a fragment that an extension's method called comes back with one live call of it", async () => {
  const original = await launchTown()
  // Each stop carries a save and the place where it was made, so this one run supplies the
  // starting points for the loads below.
  const stops = await playOn(original.game, 1)
  original.game.quit()
  expect(stops.map(({ place }) => place.text)).toEqual([
    'Morning.',
    'Welcome.',
    'Look | Buy',
    'Sold.',
    'Outside again.',
  ])
  // The counter's three stops belong to a single call of the method.
  expect(original.methodCalls).toEqual(['run'])

  for (const [index, { save, place }] of stops.entries()) {
    // A fresh engine for each save, so its list of calls starts empty and holds nothing from the
    // first run.
    const { game, methodCalls } = await launchTown()
    await game.load(save)
    // The rest of the story must follow from the loaded stop on: the save at index 3 gives 'Sold.'
    // and then 'Outside again.'.
    expect(placesOf(await playOn(game, 1))).toEqual(placesOf(stops.slice(index)))
    // From 'Morning.' the call still lies ahead, and inside the counter it is made anew to bring
    // the fragment back; both are a 'run'. At 'Outside again.' it is already past and is just
    // caught up with 'runImmediately'. A list of one also rules out a second call.
    expect(methodCalls).toEqual([place.text === 'Outside again.' ? 'runImmediately' : 'run'])
    game.quit()
  }
})
