/*
 * Plays short stories of style switches against fake dialogue and paragraph systems and compares
 * what reaches `applyStyleSwitch`. A dialogue case runs twice: live, where a switch is applied as
 * the story passes it, and started beyond the last switch, where only the combined result may
 * arrive. Paragraph cases run live and also check the warnings. The outcome of a case follows from
 * the ids it asks for, since most tests share one data source that answers by id.
 */
import { fake } from '@engine/testing/fakes/fake'
import { muteConsole } from '@engine/testing/probes/console'
import { createStoryGame, line } from '@engine/testing/rigs/story-game'
import type { DialogueStyleSwitch } from '@engine/types/dialogue-style'
import type { ParagraphStyleSwitch } from '@engine/types/paragraph'
import type { ManifestDataSource } from '@engine/types/project'
import { beforeEach, expect, test, vi } from 'vitest'
import type { SwitchDialogueStyleData } from './prepare-dialogue-style'
import type { SwitchParagraphStyleData } from './prepare-paragraph-style'
import { OPSwitchDialogueStyle } from './switch-dialogue-style'
import { OPSwitchParagraphStyle } from './switch-paragraph-style'

const box = { text_speed: 1 }
const page = { version: 2, canvas: { width: 1920, height: 1080 }, elements: [] }

const dataSource: ManifestDataSource = {
  // `lost` is not found at all, while `shell only` is found but brings no `dialogueBox`; the
  // dialogue cases expect both to leave the style as it is.
  getUserDialoguePreset: (id) => (id === 'lost' ? null : { id, ...(id !== 'shell only' && { dialogueBox: box }) }),
  // The system style is found under any id, an extension's only as `neon`. An extension switch to
  // `gone` therefore gets null and ends at the system style.
  getDialogueStyle: ({ source, styleId }) =>
    source === 'system' || styleId === 'neon' ? { dialogueBox: box, dialogueBoxVisualUI: page } : null,
  // One id for each way a user's style can turn out: `diary` has its own page, `broken` holds JSON
  // that cannot be parsed, `sharp` leans on a preset of that name, and `plain` leans on one that
  // does not exist.
  getParagraphUserStyle: (id) =>
    ({
      diary: { id, paragraphVisualUI: page },
      broken: { id, paragraphVisualUI: '{' },
      sharp: { id, basedOnPresetId: 'sharp' },
      plain: { id, basedOnPresetId: 'unknown' },
    })[id] ?? null,
  getParagraphExtensionStyle: (_, styleId) => (styleId === 'neon' ? { document: page } : null),
  async loadVisualUIDocument(name) {
    // Thrown in an async method, this reaches the caller as a rejected promise, which the
    // `literary` row expects to end in a warning and not in a failed story.
    if (name.endsWith('literary')) throw new Error('gone')
    return { ...page, name }
  },
}

/** A game whose dialogue box and page note what is put on. */
function createGame() {
  const applied: unknown[] = []
  // `void` drops the length that `push` returns, so the fake answers nothing.
  const note = (change: DialogueStyleSwitch | ParagraphStyleSwitch) => void applied.push(describe(change))
  const game = createStoryGame({
    DialogueSystem: () => fake({ applyStyleSwitch: note, getCharacterStyleRevision: () => 0 }),
    ParagraphSystem: () => fake({ applyStyleSwitch: note }),
  })
  // `applied` is the live array, not a copy, so a test may take it out before it plays and read it
  // afterwards.
  return { ...game, applied }
}

/**
 * Reduces a change to what the cases compare: a patch becomes `[values]`, a whole style `[name,
 * values]`. The name joins the property values in their order, so source `user` with id `a` reads
 * `user a`.
 */
function describe(change: DialogueStyleSwitch | ParagraphStyleSwitch): unknown[] {
  const values = 'override' in change ? change.override : change.playback
  if (change.kind === 'patch') return [values]
  return [
    'identity' in change ? Object.values(change.identity).join(' ') : Object.values(change.source).join(' '),
    values,
  ]
}

/**
 * The shape in which a switch's `textSpeed` arrives: 5 becomes a `char_interval` of 5. `fadeIn`
 * does the same for `charFadeIn`.
 */
const speed = (char_interval: number) => ({ behavior: { text: { char_interval } } })
const fadeIn = (char_fade_in: number) => ({ behavior: { text: { char_fade_in } } })

let warn: ReturnType<typeof muteConsole>
beforeEach(() => {
  warn = muteConsole('warn')
})

// After a load the switches are searched backwards. In the first case `charFadeIn: 7` is kept,
// then `b` is found and the search ends, so `a` and `textSpeed: 5` are never reached. In the
// third, `lost` yields nothing and its 9 goes with it; 3 then wins over the earlier 1, while
// `showWaitForIcon: false` survives because nothing later sets it.
test.each<[string, Partial<SwitchDialogueStyleData>[], live: unknown[][], afterLoad: unknown[][]]>([
  [
    'later values lie over the last style, and earlier ones went with the style before',
    [{ source: 'user', targetId: 'a' }, { textSpeed: 5 }, { source: 'user', targetId: 'b' }, { charFadeIn: 7 }],
    [['user a', null], [speed(5)], ['user b', null], [fadeIn(7)]],
    [['user b', fadeIn(7)]],
  ],
  [
    'a style that is missing changes nothing, and takes its values with it',
    [
      { source: 'user', targetId: 'a' },
      { source: 'user', targetId: 'lost', textSpeed: 5 },
      { source: 'user', targetId: 'shell only' },
    ],
    [['user a', null]],
    [['user a', null]],
  ],
  [
    'the latest of each value counts where no style was switched',
    [{ textSpeed: 1, showWaitForIcon: false }, { source: 'user', targetId: 'lost', textSpeed: 9 }, { textSpeed: 3 }],
    [[{ ...speed(1), layout: { wait_cursor: { visible: false } } }], [speed(3)]],
    [[{ ...speed(3), layout: { wait_cursor: { visible: false } } }]],
  ],
  [
    "the game's own style stands in for a missing extension's",
    [{ source: 'extension', extensionId: 'ext', targetId: 'gone' }],
    [['system landing', null]],
    [['system landing', null]],
  ],
])('dialogue styles: %s', async (_, switches, live, afterLoad) => {
  // Builds new nodes on each call, so the two games share none. The empty `source` comes before
  // the spread, which makes a row without one a switch of values only.
  const nodes = () => [
    ...switches.map((data) => new OPSwitchDialogueStyle({ source: '', targetId: '', ...data }, dataSource)),
    line('end'),
  ]
  const played = createGame()
  await played.play(nodes())
  expect(played.applied).toEqual(live)

  const loaded = createGame()
  // Starts at the index of `end`, directly after the last switch, so the switches are replayed as
  // a seek and not played.
  void loaded.engine.run(nodes(), switches.length)
  await loaded.waitsAt()
  expect(loaded.applied).toEqual(afterLoad)
})

// For the source `system`, a null from `getDialogueStyle` is no failure: the switch is still
// applied, with null for its values. A missing user preset, by contrast, changes nothing.
test("a game that stores no style of its own switches back to the shell's", async () => {
  const { play, applied } = createGame()
  const madeByHand = { ...dataSource, getDialogueStyle: () => null }
  const landing = new OPSwitchDialogueStyle({ source: 'system', targetId: 'landing' }, madeByHand)
  await play([landing, line('end')])
  expect(applied).toEqual([['system landing', null]])
})

// Only `literary` may arrive. A host that has the preset method is taken at its word when it
// answers null, even for `sharp`, and `constructor` must not be found as a member that plain
// objects inherit.
test('the built-in dialogue presets serve a host whose projects keep none', async () => {
  const { play, waitsAt, applied } = createGame()
  const switchTo = (targetId: string, source?: ManifestDataSource) =>
    new OPSwitchDialogueStyle({ source: 'preset', targetId }, source)
  const keepsPresets: ManifestDataSource = { getPresetDialoguePreset: () => null }
  await play([switchTo('sharp', keepsPresets), switchTo('constructor'), switchTo('literary'), line('end')])
  // Waits for dynamic imports that are still loading, so that the comparison does not come before
  // a preset that arrives this way.
  await vi.dynamicImportSettled()
  expect([await waitsAt(), applied]).toEqual(['end', [['preset literary', null]]])
})

// An `undefined` expectation means that nothing is applied, and a row without a warning demands
// silence. The `plain` row shows the fallback: its unknown base preset gives way to `cinematic`.
test.each<[Partial<SwitchParagraphStyleData>, unknown[] | undefined, warning?: string]>([
  [{ source: 'preset', targetId: 'sharp', revealBlur: 2 }, ['preset sharp', { revealParameters: { blur_px: 2 } }]],
  [{ source: 'preset', targetId: 'unknown', textSpeed: 2 }, undefined, '段落预设不可用: id=unknown'],
  [{ source: 'preset', targetId: 'literary' }, undefined, '段落预设加载失败: id=literary'],
  [{ source: 'user', targetId: 'diary' }, ['user diary', null]],
  [{ source: 'user', targetId: 'sharp' }, ['preset sharp', null]],
  [{ source: 'user', targetId: 'plain' }, ['preset cinematic', null]],
  [{ source: 'user', targetId: 'broken' }, undefined, '段落样式无法解析: broken'],
  [{ source: 'extension', targetId: 'neon' }, undefined, '扩展段落样式缺少扩展 id 或样式 id'],
  [{ source: 'extension', extensionId: 'ext', targetId: 'neon' }, ['extension ext:neon', null]],
  [{ readMode: 'hide' }, [{ readMode: 'hide' }]],
])('the paragraph style %j', async (data, expected, warning) => {
  const { play, applied } = createGame()
  await play([new OPSwitchParagraphStyle({ source: '', targetId: '', ...data }, dataSource), line('end')])
  expect(applied).toEqual(expected ? [expected] : [])
  // Only the first argument of a warning is compared, so an error object logged after the text
  // does not matter.
  expect(warn.mock.calls.map(([text]) => text)).toEqual(warning ? [`[switchParagraphStyle] ${warning}`] : [])
})

test('a style that arrives after the player has loaded a save is not put on', async () => {
  const arrivals: (() => void)[] = []
  const slow: ManifestDataSource = {
    // The promise stays open until the test calls the stored function, which lets the document
    // arrive after the reset.
    loadVisualUIDocument: () => new Promise((resolve) => arrivals.push(() => resolve(page))),
  }
  const { play, scripting, applied, waitsAt } = createGame()
  await play([new OPSwitchParagraphStyle({ source: 'preset', targetId: 'sharp' }, slow), line('end')])
  // Must come before the arrivals: `apply` checks the run's signal once the style is prepared, and
  // the reset has to have ended that run by then.
  scripting.beginSoftReset()
  for (const arrive of arrivals) arrive()
  await waitsAt()
  // The count of 1 proves that the document was asked for; without it, an empty `applied` would
  // also pass if the switch had never begun to load.
  expect([arrivals.length, applied]).toEqual([1, []])
})
