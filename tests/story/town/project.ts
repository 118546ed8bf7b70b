/*
 * Builds the files of a small town game in memory, keyed by path as a project on disk would be.
 * Small helpers make blocks, the blocks make fragments, and townFiles turns the resulting chapters
 * into one JSON entry each, next to a manifest and a meta file that refer to them by id. The
 * database rows find their event fragments through ids made by the same function. The two variants
 * at the end take finished files and return a copy with one chapter replaced.
 */
import { block } from '@engine/testing/fixtures/blocks'
import type { ChapterBlock } from '@engine/types/chapter'
import type { ProjectFiles } from '../launch'

/**
 * Used in call targets, the database binding and the schedule's strategy, so it has to be the id
 * under which the extension is registered.
 */
const EXTENSION_ID = 'wistral.ferrowick'
const PLACES = ['archive', 'arcade', 'riverside', 'atelier', 'market', 'coffee', 'company']
/**
 * Gives the empty visits their ids, names and lines. Nothing here pairs it with PLACES by index.
 */
const EMPTY_PLACE_NAMES = ['旧书馆', '模型展馆', '河岸步道', '美术教室', '商业街', '栗窗', '岚渡科技']

const say = (text: string): ChapterBlock => ({ ...block('narration', {}, text), content: [{ type: 'text', text }] })
/**
 * Parameters travel as a JSON string inside the block's props; a call without any sends {}.
 */
const call = (method: string, params: Record<string, unknown> = {}): ChapterBlock =>
  block('callExtensionFunction', { target: `${EXTENSION_ID}/${method}`, paramsJson: JSON.stringify(params) }, method)
/**
 * Takes the text and content from say; the type and props after the spread must stay there to
 * override the narration's.
 */
const talk = (characterId: string, text: string): ChapterBlock => ({
  ...say(text),
  type: 'dialogue',
  props: { characterId },
})

/** Two days of the eight have a second event. */
const EVENT_PLACES = [...PLACES, 'archive', 'market', 'coffee']
/**
 * Both the fragments and the database rows take their ids from here, which keeps a rule pointing
 * at its own event. The second archive event is event-7.
 */
const eventId = (index: number) => `event-${index}`

/**
 * The index, not the place, picks the speaker: coffee stands at 5 and 9, both odd, so c-ena speaks
 * there. The grants run before the leaving line and the settling comes last, so a stop at that
 * line lies between gains and settlement.
 */
const event = (place: string, index: number) => ({
  id: eventId(index),
  blocks: [
    call('reveal-scene'),
    talk(index % 2 === 0 ? 'c-makoto' : 'c-ena', `Meeting at the ${place}.`),
    call('grant-event-stats', { 能力: 'art', 增量: 2, 好感: 1 }),
    call('grant-item', { 物品标识: 'tea' }),
    say(`Leaving the ${place}.`),
    call('settle-event'),
  ],
})
/**
 * Has the same frame as an event but grants nothing.
 */
const emptyVisit = (name: string) => ({
  id: `empty-${name}`,
  name: `空场 · ${name}`,
  blocks: [call('reveal-scene'), say(`Nobody at ${name}.`), call('settle-event')],
})

/** `after` is the line that follows a chapter's screen. */
const chaptersOf = (after: (text: string) => ChapterBlock[]) => ({
  start: ['开场', [{ id: 'start', blocks: [call('initialize'), say('The first morning.')] }]],
  map: ['小镇地图', [{ id: 'map', blocks: [call('show-map'), ...after('On the road.')] }]],
  studio: ['Tallowby 工作室', [{ id: 'studio', blocks: [call('workshop'), ...after('The studio door closes.')] }]],
  ending: ['试玩会', [{ id: 'ending', blocks: [call('playtest-report'), ...after('The town sleeps.')] }]],
  events: ['事件', EVENT_PLACES.map(event)],
  empty: ['空场事件', EMPTY_PLACE_NAMES.map(emptyVisit)],
})

const collection = (documents: object[]) => ({ runtimePolicy: 'readonly', schema: { columns: [] }, documents })

/** A small town game: an event for every place, two heroines, one item. */
export function townFiles({ saysMore = true } = {}): ProjectFiles {
  // Without saysMore the map, studio and ending chapters end with the call that opens their
  // screen. Events and empty visits keep their lines either way.
  const chapters = Object.entries(chaptersOf((text) => (saysMore ? [say(text)] : []))).map(
    ([id, [name, fragments]]) => ({ id, name, fragments }),
  )
  const variable = (name: string) => ({ name, type: 'string', kind: 'project', persistence: 'slot', defaultValue: '' })
  // A new object for each call, which matters because tests delete entries and put them back. A
  // chapter added to chaptersOf gets its file and manifest entry by itself, but its id must be
  // added to the schedule by hand.
  return {
    'config.json': {
      version: 1,
      title: 'Town',
      gameId: 'test.town',
      assetsUrl: './assets/',
      resolution: { width: 1920, height: 1080 },
    },
    'assets/meta.json': {
      characters: {
        characters: [
          { id: 'c-makoto', name: '真琴', expressions: [] },
          { id: 'c-ena', name: '惠娜', expressions: [] },
        ],
      },
      narrative: { variables: ['下一章节目的地', '工作室名称'].map(variable) },
      projectDatabase: {
        bindings: { [EXTENSION_ID]: { items: 'items', roles: 'roles', events: 'events' } },
        collections: {
          items: collection([{ id: 'tea', name: '茶包', art: 1 }]),
          roles: collection([
            { id: 'r1', key: 'makoto', character: 'c-makoto', stat: 'writing', moveDaily: false },
            { id: 'r2', key: 'ena', character: 'c-ena', stat: 'budgeting', moveDaily: false },
          ]),
          events: collection(
            EVENT_PLACES.map((place, index) => ({
              id: `rule-${index}`,
              name: place,
              location: place,
              fragment: { chapterId: 'events', fragmentId: eventId(index) },
            })),
          ),
        },
      },
    },
    'assets/manifest.json': {
      version: 1,
      gameId: 'test.town',
      entryChapter: 'start',
      chapters: chapters.map(({ id, name }) => ({ id, name, file: `${id}.json` })),
      assets: {},
      meta: { file: 'meta.json' },
      schedule: {
        id: 'days',
        entryChapterIds: ['start'],
        scheduledChapterIds: ['map', 'studio', 'ending', 'events', 'empty'],
        strategy: { type: 'extension', target: `${EXTENSION_ID}/town-schedule` },
      },
    },
    ...Object.fromEntries(chapters.map((chapter) => [`assets/${chapter.id}.json`, chapter])),
  }
}

/** The map's chapter opens the HUD itself, and the map comes under it. */
export function hudFirst(files: ProjectFiles, after = [say('On the road.')]): ProjectFiles {
  const hud = block('showExtensionUI', { target: 'ui:@wistral.ferrowick/varnel-map-hud', modal: 'true' }, 'hud')
  // The HUD block comes first, and the flag tells show-map that the map is already shown. An empty
  // `after` makes show-map the last block.
  const blocks = [hud, call('show-map', { 地图已显示: true }), ...after]
  // The copy is shallow: the caller's object keeps its own map chapter, while the other entries
  // are shared.
  return { ...files, 'assets/map.json': { id: 'map', name: '小镇地图', fragments: [{ id: 'map', blocks }] } }
}

/** The first chapter chooses the way after it has started the schedule. */
export function startingAt(destination: string, files: ProjectFiles): ProjectFiles {
  // The key must match the variable declared in townFiles. The line after it gives the tests a
  // stop at which the choice is already made.
  const choose = block('setver', { key: '下一章节目的地', op: '=', aLit: destination, type: 'string' }, 'choose')
  const blocks = [call('initialize'), choose, say('The first morning.')]
  return { ...files, 'assets/start.json': { id: 'start', name: '开场', fragments: [{ id: 'start', blocks }] } }
}
