// @vitest-environment jsdom
import { extensionRecord } from '@engine/testing/fixtures/extensions'
import { muteConsole } from '@engine/testing/probes/console'
import { INTERNAL_SYSTEM_SLOT } from '@engine/types/system-slots'
import { expect, test, vi } from 'vitest'
import manifest from '../../extensions/wistral.ferrowick/extension.json'
import { Ferrowick, TownPanel } from '../../extensions/wistral.ferrowick/src'
import type { EngineSDKContext } from '../../src/sdk/sdk'
import { launch, type ProjectFiles } from './launch'
import { placesOf, playOn } from './playthrough'
import { hudFirst, startingAt, townFiles } from './town/project'
import { ScriptedScreens } from './town/scripted-screens'

/** Decides the seed, and so the eight days. */
const LUCK = 0.3

/**
 * Pins Math.random before the launch, so two games launched from the same files draw alike and a
 * save from one can be compared stop by stop in another. The extension's registration hook is the
 * moment at which the scripted screens take the place of the real UI host, which is why they are
 * built there and not after the launch.
 */
async function launchTown(files: string | ProjectFiles = townFiles()) {
  vi.spyOn(Math, 'random').mockReturnValue(LUCK)
  let screens: ScriptedScreens | undefined
  const onRegister = (context: EngineSDKContext) => {
    screens = new ScriptedScreens(context.getHost().application)
  }
  const { dataDependencies } = manifest
  const town = extensionRecord(manifest.id, { Ferrowick, TownPanel, onRegister }, { dataDependencies })
  const game = await launch(files, undefined, { extensions: [town] })
  if (!screens) throw new Error('The extension was not registered.')
  return { game, screens }
}

/** Loads are tried from every stop, or in a long story from one of several. */
test.each([
  ['the sample', 'town', { stopsPerLoad: 6, report: 'Tallowby 工作室' }],
  ['a map', townFiles(), { stopsPerLoad: 1, report: '111 / 100 试玩版完成 70 真琴、惠娜 · 5 点' }],
  [
    'a HUD that the chapter opens first',
    hudFirst(townFiles()),
    { stopsPerLoad: 3, report: '111 / 100 试玩版完成 70 真琴、惠娜 · 5 点' },
  ],
])('eight days of %s, and loads on the way', async (_, project, { stopsPerLoad, report }) => {
  const original = await launchTown(project)
  const stops = await playOn(original.game, 0)
  original.game.quit()
  const texts = stops.map(({ place }) => place.text ?? '')
  // Takes the digit after 日程 from each work-result text and drops the other stops, so the joined
  // string shows the days in order. A skipped or repeated day would break 12345678.
  const days = texts.flatMap((text) => /^work-result: .* 日程 (\d)/.exec(text)?.[1] ?? [])
  expect(days.join('')).toBe('12345678')
  expect(texts.filter((text) => text.startsWith('guide'))).toHaveLength(1)
  expect(texts.findLast((text) => text.startsWith('playtest-report'))).toMatch(report)

  for (const [index, { save, place }] of stops.entries()) {
    // With 6 stops per load, stops 0, 6, 12 and so on get a fresh game; with 1, each stop does.
    if (index % stopsPerLoad > 0) continue
    const { game } = await launchTown(project)
    await game.load(save)
    // What a job has brought is told once.
    const next = place.text?.startsWith('work-result') ? index + 1 : index
    // Compares four stops. A save at stop 10 is held against stops 10 to 13, or 11 to 14 when stop
    // 10 is a work-result. Near the end the slice is shorter, and the loaded game must then end
    // just as early.
    expect(placesOf(await playOn(game, 0, 4))).toEqual(placesOf(stops.slice(next, next + 4)))
    game.quit()
  }
})

/** Stops before the first screen or line that begins with the text. */
async function launchBefore(text: string, files = townFiles()) {
  // Saves before each advance, so when the text comes up the last save is the one from the stop
  // before it. Loading that save puts the game back there, and the caller's next step leads to the
  // text. The text has to occur on this path, since nothing else ends the loop.
  const town = await launchTown(files)
  let save = await town.game.save()
  while (!town.game.text?.startsWith(text)) {
    save = await town.game.save()
    await town.game.advance()
  }
  await town.game.load(save)
  return { ...town, save }
}

// Files come as functions, so each case builds its own. They are called with saysMore off, and the
// HUD case passes an empty list itself, so that the screen's call is the last block of its
// chapter.
test.each([
  ['map-hud', 'guide', townFiles],
  ['map-hud', 'guide', () => hudFirst(townFiles(), [])],
  ['workshop', 'workshop', townFiles],
  ['playtest-report', 'playtest-report', townFiles],
])('a chapter that cannot open the %s tries again every second', async (missing, next, makeFiles) => {
  const { game, screens, save } = await launchBefore(next, makeFiles({ saysMore: false }))
  const errors = muteConsole('error')
  // Marked as missing only now, because launchBefore had to open the screen once to find the stop
  // before it.
  screens.missing.add(missing)
  game.press()
  await game.pass(10_000)
  // Ten seconds at one try a second give about ten errors; 6 to 11 are accepted, which leaves room
  // for where the first try falls.
  expect(errors.mock.calls.length).toBeGreaterThan(5)
  expect(errors.mock.calls.length).toBeLessThan(12)
  screens.missing.clear()
  await game.settle()
  expect(game.text).toMatch(next)
  await game.load(save)
})

test('an event whose fragment is gone after an update counts as visited', async () => {
  const { game: before } = await launchBefore('Meeting at the coffee')
  const save = await before.save()
  before.quit()

  const files = townFiles()
  // The events chapter can still be read but holds no fragments, while the database rows go on
  // pointing at them.
  const { game } = await launchTown({ ...files, 'assets/events.json': { id: 'events', name: '事件', fragments: [] } })
  const errors = muteConsole('error')
  await game.load(save)
  const stops = await playOn(game, 0, 7)
  // The scripted player heads for an event as long as the map offers one. Reaching the workshop
  // after three trips therefore shows that the lost events are no longer offered.
  expect(stops.map(({ place }) => place.text)).toEqual([
    expect.stringMatching('map-hud'),
    'On the road.',
    expect.stringMatching('map-hud'),
    'On the road.',
    expect.stringMatching('map-hud'),
    'On the road.',
    expect.stringMatching(/^workshop: .* 1\/8 /),
  ])
  expect(errors).toHaveBeenCalledTimes(2)
})

test('an event settles once though a chapter cannot be read meanwhile', async () => {
  const { save } = await launchBefore('On the road')
  const files = townFiles()
  const { 'assets/empty.json': emptyVisits } = files
  const { game } = await launchTown(files)
  // Removed after the launch, from the same object that the game was given, and put back further
  // down. The chapter is thus unreadable only for the first advance.
  delete files['assets/empty.json']
  muteConsole('error')
  await game.load(save)
  await game.advance()
  expect(game.text).toBe('On the road.')
  files['assets/empty.json'] = emptyVisits
  await game.advance()
  // These are the gains of one pass through the coffee event: 增量 2 gives +2, 好感 1 gives +1, and a
  // single grant-item gives ×1.
  expect(game.text).toBe('map-hud: 1 / 8 天 360 0 / 100 栗窗 艺术修养 +2 · 惠娜好感 +1 · 获得 茶包 ×1')
})

test('a save made while an event fades out comes back with the event and its gains', async () => {
  const { game } = await launchBefore('On the road')
  game.press()
  // A short wait instead of settling, so that the save falls inside the fade. The first game then
  // runs on to show which text the reloaded one must come back with.
  await game.pass(100)
  const save = await game.save()
  await game.settle()
  const { text } = game
  const { game: reloaded } = await launchTown()
  await reloaded.load(save)
  expect(reloaded.text).toBe(text)
  await reloaded.advance()
  expect(reloaded.text).toMatch('栗窗 艺术修养 +2 ·')
})

test('a load keeps the way that the save had chosen, though its chapter starts the schedule', async () => {
  const files = townFiles()
  const { game } = await launchTown(startingAt('studio', files))
  // The start chapter has already set the destination when its line is on screen, so this save
  // holds the choice. The load must not let the schedule's start replace it.
  const save = await game.save()
  await game.advance()
  const { text } = game
  expect(text).toMatch('workshop')
  await game.load(save)
  await game.advance()
  expect(game.text).toBe(text)
})

test('the town does without empty visits whose chapter is missing, and asks to try again for its events', async () => {
  const files = townFiles()
  const { 'assets/events.json': events } = files
  delete files['assets/events.json']
  delete files['assets/empty.json']
  const errors = muteConsole('error')
  const warnings = muteConsole('warn')
  const { game } = await launchTown(files)
  await game.advance()
  expect(game.text).toBe(INTERNAL_SYSTEM_SLOT.Message)
  // Screens that fail are tried again each second, but here the player is asked first, so ten
  // seconds must add no second error.
  await game.pass(10_000)
  expect(errors, 'nothing is tried behind the question').toHaveBeenCalledTimes(1)

  // Put back before the question is answered, so that the new try finds the chapter.
  files['assets/events.json'] = events
  await game.advance()
  expect(game.text).toMatch('guide')
  expect(warnings).toHaveBeenCalledWith('[ferrowick] 空场事件读取失败', expect.anything())
})
