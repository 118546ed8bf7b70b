// @vitest-environment jsdom
import { block } from '@engine/testing/fixtures/blocks'
import { textBlock } from '@engine/testing/fixtures/project'
import { muteConsole } from '@engine/testing/probes/console'
import type { ArchiveRecord } from '@engine/types/archive'
import type { ChapterBlock } from '@engine/types/chapter'
import { ARCHIVE_DATA_TABLE, SHARED_PROFILE_TABLE } from '@engine/types/datastore'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { assert, expect, test, vi } from 'vitest'
import { whileTimePasses } from './game'
import { launch, type ProjectFiles } from './launch'
import { placeOf, placesOf, playOn, playThrough } from './playthrough'
import { Dice } from './random/dice'
import { EXTENSIONS } from './random/extension-statements'
import { filesOf, oneChapter } from './random/project'

const TO_THE_END = Number.POSITIVE_INFINITY

const realSetImmediate = setImmediate

/** Lets the script run up to its next timer, without moving the fake clock. */
const untilOnlyTimersAreLeft = () => new Promise((resolve) => realSetImmediate(resolve))

const WAYS_IN = {
  'named in the address': launch,
  async 'loaded over a new game'(project: string | ProjectFiles, save: ArchiveRecord) {
    const game = await launch(project)
    await game.load(save)
    return game
  },
}

test.each([
  ['chapter-flow', 'named in the address', 0, TO_THE_END],
  ['chapter-flow', 'loaded over a new game', 1, TO_THE_END],
  ['fragment-flow', 'named in the address', 0, TO_THE_END],
  ['fragment-flow', 'loaded over a new game', 1, TO_THE_END],
  ['demo', 'named in the address', 0, 2],
  ['demo', 'loaded over a new game', 1, 2],
] as const)('every save of %s, %s, goes on alike in a fresh engine', async (project, wayIn, option, stopsCompared) => {
  const stops = await playThrough(project, option)
  expect(stops.length).toBeGreaterThan(10)
  for (const [index, { save, place }] of stops.entries()) {
    const fresh = await WAYS_IN[wayIn](project, save)
    const resumed = await playOn(fresh, option, stopsCompared)
    expect(placesOf(resumed), `saved at ${place.text}`).toEqual(placesOf(stops.slice(index, index + stopsCompared)))
    fresh.quit()
  }
})

test.each(['chapter-flow', 'fragment-flow'])(
  'a save of %s made while the story moves on, as between two chapters, goes on from the next line',
  async (project) => {
    const stops = await playThrough(project, 1)
    const game = await launch(project)
    for (const [index, { save, place }] of stops.slice(0, -1).entries()) {
      await game.load(save)
      game.press(1)
      await untilOnlyTimersAreLeft()
      await game.load(await game.save())
      expect(await placeOf(game), `saved after ${place.text}`).toEqual(stops[index + 1]?.place)
    }
  },
)

test.each([
  ['no ids', undefined],
  ['numbers for ids', 1],
])('where blocks have %s, a save goes on from its own line, though another says the same', async (_, firstId) => {
  const story = [
    block('choiceStart'),
    block('choiceOption', { text: 'Knock' }),
    ...['Knock, knock.', 'Knock, knock.', 'Who is there?'].map((text) => textBlock('narration', text)),
    block('choiceEnd'),
  ]
  const blocks = story.map((each, index) => ({ ...each, id: firstId && firstId + index }))
  const files = {
    ...filesOf({ seed: 1, chapters: [{ id: 'c0', fragments: [] }] }, 'nameless'),
    'assets/c0.json': { id: 'c0', fragments: [{ id: 'main', blocks }] },
  }
  const stops = await playOn(await launch(files), 0)
  expect(stops).toHaveLength(4)
  for (const [index, { save }] of stops.entries()) {
    const resumed = await playOn(await launch(files, save), 0)
    expect(placesOf(resumed)).toEqual(placesOf(stops.slice(index)))
  }
})

/**
 * Two start chapters and a scheduled one. An update has added a line to the beginning and the end of each, and between the
 * paragraphs of every page.
 */
function growingStory({ isUpdated }: { isUpdated: boolean }): ProjectFiles {
  const line = (text: string) => textBlock('narration', text, {}, text)
  const chapter = (id: string, ...story: ChapterBlock[]) => {
    const blocks = isUpdated ? [line(`${id} prologue`), ...story, line(`${id} epilogue`)] : story
    return { id, fragments: [{ id: `${id} story`, blocks }] }
  }
  const page = (...texts: string[]) =>
    texts.flatMap((text, index) => [
      ...(isUpdated
        ? [index > 0 ? line(`${text} interlude`) : textBlock('storyParagraph', 'Once.', {}, `${text} first`)]
        : []),
      textBlock('storyParagraph', text, {}, text),
    ])
  const choice = [
    block('choiceStart', {}, 'door'),
    block('choiceOption', { text: 'Open it' }, 'open'),
    line('It creaks.'),
    line('It falls.'),
    ...page('Dust.', 'Silence.'),
    block('choiceEnd', {}, 'door end'),
  ]
  const schedule = {
    id: 'days',
    entryChapterIds: ['c0', 'c1'],
    scheduledChapterIds: ['c2'],
    strategy: { type: 'linear' },
  }
  const chapters = [
    chapter('c0', line('Night.')),
    chapter('c1', ...choice, line('Dawn.'), ...page('Birds.', 'Bells.', 'Bread.')),
    chapter('c2', line('Noon.'), ...page('Heat.', 'Haze.')),
  ]
  return filesOf({ seed: 1, chapters, schedule }, 'growing')
}

test.each(Object.entries(WAYS_IN))('a save %s finds its place again after an update of the story', async (_, wayIn) => {
  const stops = await playOn(await launch(growingStory({ isUpdated: false })), 0)
  expect(stops.map(({ place }) => place.text).join(' ')).toBe(
    'Night. Open it It creaks. It falls. Silence. Dawn. Bread. Noon. Haze.',
  )
  for (const { save, place } of stops) {
    const game = await wayIn(growingStory({ isUpdated: true }), save)
    expect(game.text).toBe(place.text)
    game.quit()
  }
})

test('a damaged save named in the address is reported, and a new game starts', async () => {
  muteConsole('error')
  const alert = vi.fn()
  vi.stubGlobal('alert', alert)
  const [first, second] = await playOn(await launch('chapter-flow'), 0, 2)
  assert(first && second)
  const game = await launch('chapter-flow', { ...second.save, cursorIndex: Number.NaN })
  expect(alert).toHaveBeenCalledExactlyOnceWith('Unable to load archived: 1.save')
  expect(await placeOf(game)).toEqual(first.place)
})

test('a save that stands in a fragment which an update has removed is refused, and the running game stays', async () => {
  const stop = (await playOn(await launch(growingStory({ isUpdated: false })), 0)).at(-1)
  assert(stop)
  const fragments = [{ id: 'another', blocks: [textBlock('narration', 'Evening.')] }]
  const updated = { ...growingStory({ isUpdated: true }), 'assets/c2.json': { id: 'c2', fragments } }
  const game = await launch(updated)
  const archive = game.engine.getSubSystem(QEVEngineSubSystem.ArchiveSystem)
  await game.engine.getSubSystem(QEVEngineSubSystem.DataStoreSystem).put(ARCHIVE_DATA_TABLE, { ...stop.save, id: 1 })
  const place = await placeOf(game)
  await expect(whileTimePasses(archive.load(1))).rejects.toThrow('存档所在的片段已不在项目中')
  expect(await placeOf(game)).toEqual(place)

  const alert = vi.fn()
  vi.stubGlobal('alert', alert)
  muteConsole('error')
  expect(await placeOf(await launch(updated, stop.save))).toEqual(place)
  expect(alert).toHaveBeenCalledExactlyOnceWith('Unable to load archived: 1.save')
})

test('a save named in the address that only its replay can refuse is reported, and a new game starts', async () => {
  const story = (visited: string) => {
    const visit = { target: 'town/visit', paramsJson: JSON.stringify({ fragmentId: visited }) }
    const opening = [textBlock('narration', 'Evening.', {}, 'opening'), block('callExtensionFunction', visit, 'visit')]
    const rooms = ['hall', 'attic'].map((id) => ({ id, blocks: [textBlock('narration', id, {}, id)] }))
    const chapters = [{ id: 'c0', fragments: [{ id: 'main', blocks: opening }, ...rooms] }]
    return filesOf({ seed: 1, chapters }, 'visits')
  }
  const [first, second] = await playOn(await launch(story('hall'), undefined, { extensions: EXTENSIONS }), 0)
  assert(first && second?.place.text === 'hall')
  muteConsole('error')
  const alert = vi.fn()
  vi.stubGlobal('alert', alert)
  const game = await launch(story('attic'), second.save, { extensions: EXTENSIONS })
  expect(alert).toHaveBeenCalledExactlyOnceWith('Unable to load archived: 1.save')
  expect(await placeOf(game)).toEqual(first.place)
})

test('a save made before a chapter that an update has removed is refused', async () => {
  const chapter = (id: string) => ({ id, fragments: [{ id, blocks: [textBlock('narration', id, {}, id)] }] })
  const story = (...ids: string[]) => {
    const schedule = { id: 'days', entryChapterIds: [], scheduledChapterIds: ids, strategy: { type: 'linear' } }
    const chapters = ['c0', ...ids].map(chapter)
    return filesOf({ seed: 1, chapters, schedule, preprocessingChapterId: 'c0' }, 'shrinking')
  }
  const [stop] = await playOn(await launch(story('monday', 'tuesday')), 0, 1)
  assert(stop)
  const game = await launch(story('tuesday'))
  await game.advance()
  await expect(whileTimePasses(game.engine.reloadFromArchive(stop.save))).rejects.toThrow('未知章节：monday')
  expect(game.text).toBe('tuesday')
})

test.each(['chapter-flow', 'fragment-flow'])(
  'a save of %s whose frames come from several either loads or leaves the running game where it was',
  async (project) => {
    muteConsole('error')
    const dice = new Dice(1)
    const saves = (await playThrough(project, 1)).map(({ save }) => save)
    const game = await launch(project)
    const outcomes = new Set<boolean>()
    for (let round = 0; round < 40; round++) {
      const save = structuredClone(dice.pick(saves))
      const frames = save.internalSystemDatas.scriptingSystem?.frames ?? []
      const others = dice.pick(saves).internalSystemDatas.scriptingSystem?.frames ?? []
      frames.splice(dice.roll(frames.length + 1), dice.roll(3), ...others.slice(dice.roll(others.length + 1)))
      const left = game.text
      const isLoaded = await whileTimePasses(game.engine.reloadFromArchive(save)).catch(() => false)
      await game.settle()
      expect(game.isOver).toBe(false)
      if (!isLoaded) expect(game.text).toBe(left)
      outcomes.add(isLoaded)
    }
    expect(outcomes.size).toBe(2)
  },
)

test('what is won just before the story returns to its entry is stored when the page goes', async () => {
  const win = block('setver', { key: 'shared', aLit: '7' })
  const story = [textBlock('narration', 'The end.'), win, block('returnToEntry')]
  const game = await launch(filesOf(oneChapter(story), 'ending'))
  const store = game.engine.getSubSystem(QEVEngineSubSystem.DataStoreSystem)
  const stored = new Promise((resolve) => {
    location.reload = () => resolve(store.getAll(SHARED_PROFILE_TABLE))
  })
  await game.advance()
  expect(await stored).toMatchObject([{ variables: { shared: 7 } }])
})
