/*
 * Benchmarks for long stories in the whole engine: compiling, seeking to the end, restoring a save
 * there, and memory, then the same questions for nested stories, speaking rules and play
 * statistics. Most tests generate a story, seek to its last node and wait for the closing line
 * before they go on. Growth is reported as a ratio between two lengths, and added features as a
 * ratio to a run without them, which makes those figures depend less on the speed of the machine.
 */
import { collectArchiveState } from '@engine/application/archive/archive-state'
import { snapshotArchiveForRestore } from '@engine/scripting/runtime/restore/archive-snapshot'
import { block } from '@engine/testing/fixtures/blocks'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { ContentUIStatus } from '@engine/types/kinds'
import type { OPNode } from '@engine/types/operation'
import { expect, test, vi } from 'vitest'
import { openGame, PATIENCE } from '../tests/stage/game'
import { compile } from '../tests/stage/sample'
import { elapsedMs, median, report } from './figures'
import { retainedBytes } from './heap'
import { compileNestedStory, compileRoads, FIRST_LINE, generateStory, LAST_LINE, NESTED_ROUNDS } from './long-story'
import { countWorkWhileOff, openStatistics } from './statistics'

const LENGTHS = [5_000, 10_000, 20_000]
const REPEATS = 3
/**
 * The keys are both the names in the report and the fields of a Sample, so a new figure needs an
 * entry here and a value in measure.
 */
const UNITS = { compile: 'ms', 'seek to the end': 'ms', 'restore a save at the end': 'ms', memory: 'MB' }
const SPEAKING_RULE = block('portraitStyleRule', {
  performanceStateVersion: 1,
  stateSpeaking: 'set',
  stateCamera: 'spatial',
})

type Sample = Record<keyof typeof UNITS, number>

function seekToTheEnd(engine: QEVEngine, nodes: OPNode[]): Promise<void> {
  // Settles through the callback, not through what reload returns, so it waits for good if the
  // target is not reached.
  return new Promise((onTargetReached) => void engine.reload(nodes, nodes.length - 1, { onTargetReached }))
}

/** The stage never rests there, because a character on it breathes. */
async function standAtTheEnd(engine: QEVEngine): Promise<void> {
  const dialogue = engine.getSubSystem(QEVEngineSubSystem.DialogueSystem)
  await expect
    .poll(() => [dialogue.getCurrentLine()?.text, dialogue.getDialogueStatus()], PATIENCE)
    .toEqual([LAST_LINE, ContentUIStatus.WaitingForInput])
}

/**
 * Runs one story through its whole life in a fresh game: compile, seek, save, start over, restore.
 * The order matters, as the second memory reading has to come before the save and the second
 * compile add objects of their own.
 */
async function measure(operations: number): Promise<Sample> {
  const { rounds, blocks } = generateStory(operations)
  const { engine, restAt, close } = await openGame()
  const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
  const bytesBefore = await retainedBytes()

  let nodes: OPNode[] = []
  // Generating the blocks is done by now, so the time is that of compile alone.
  const compileMs = await elapsedMs(() => {
    nodes = compile([blocks])
  })
  const seekMs = await elapsedMs(() => seekToTheEnd(engine, nodes))
  await standAtTheEnd(engine)
  const bytesAfter = await retainedBytes()
  // Going through JSON leaves plain data that shares no objects with the running engine, as with a
  // save read from storage.
  const save = snapshotArchiveForRestore(JSON.parse(JSON.stringify(await collectArchiveState(engine))))

  // New nodes, as after a new start: the played ones have their signatures worked out already.
  void engine.reload(compile([blocks]))
  // The restore has to start from a story standing at its first line, not from the end that the
  // save describes.
  await restAt(FIRST_LINE)
  // The expectation inside the timing makes a refused save fail the test instead of counting as a
  // very fast one.
  const restoreMs = await elapsedMs(async () => expect(await engine.reloadFromArchive(save)).toBe(true))
  await standAtTheEnd(engine)
  // Each round adds 1 to sent in its first choice arm, so equality shows that this arm was taken
  // in every round and that the total came back with the save.
  expect(variables.getValue('sent')).toBe(rounds)
  close()

  // Covers what is retained since the game opened: the compiled nodes as well as the engine's
  // state after the seek.
  const memory = (bytesAfter - bytesBefore) / 1e6
  return { compile: compileMs, 'seek to the end': seekMs, 'restore a save at the end': restoreMs, memory }
}

test('long stories in the whole engine', async () => {
  // The first story also pays for compiling the engine's own code.
  await measure(1_000)
  const runs: { operations: number; sample: Record<string, number> }[] = []
  // In turns, so that a busy moment of the machine does not fall on one length alone.
  for (let repeat = 0; repeat < REPEATS; repeat++) {
    for (const operations of LENGTHS) runs.push({ operations, sample: await measure(operations) })
  }
  for (const [figure, unit] of Object.entries(UNITS)) {
    // Median over the repeats of one length; the empty array makes flatMap drop the runs of other
    // lengths.
    const at = (length: number) =>
      median(runs.flatMap(({ operations, sample }) => (operations === length ? (sample[figure] ?? []) : [])))
    for (const length of LENGTHS)
      report(`story: ${figure}, ${length.toLocaleString('en')} operations`, unit, at(length))
    // 20,000 over 5,000 is 4 times the length, so work in step with the length gives about 4, and
    // quadratic work about 16.
    report(`story: ${figure}, growth over 4 times the length`, 'x', at(20_000) / at(5_000))
  }
})

/**
 * Times the restoring alone, for a story of one nested kind. Seeking and saving come first, as
 * preparation, and each call opens and closes a game of its own.
 */
async function measureNestedLoad(kind: string, rounds: number): Promise<number> {
  const { engine, restAt, close } = await openGame()
  const nodes = compileNestedStory(kind, rounds)
  await seekToTheEnd(engine, nodes)
  await standAtTheEnd(engine)
  const save = snapshotArchiveForRestore(JSON.parse(JSON.stringify(await collectArchiveState(engine))))
  void engine.reload(nodes)
  await restAt(FIRST_LINE)
  const loadMs = await elapsedMs(async () => expect(await engine.reloadFromArchive(save)).toBe(true))
  await standAtTheEnd(engine)
  close()
  return loadMs
}

test.each(Object.keys(NESTED_ROUNDS))('a long story of nothing but %s', async (kind) => {
  // A warm-up whose figure is dropped, so that the first measured run does not also pay for
  // compiling the engine's code.
  await measureNestedLoad(kind, 1_000)
  const runs = []
  for (let repeat = 0; repeat < REPEATS; repeat++) {
    runs.push({ short: await measureNestedLoad(kind, 5_000), long: await measureNestedLoad(kind, 20_000) })
  }
  const name = `story of nothing but ${kind}: restore a save at the end`
  report(`${name}, 20,000 of them`, 'ms', ...runs.map(({ long }) => long))
  // Divides within each repeat, so both lengths of a ratio were measured one right after the
  // other.
  report(`${name}, growth over 4 times the length`, 'x', ...runs.map(({ short, long }) => long / short))
})

test('a story whose choices lead on, ahead and back', async () => {
  const roadsMs: number[] = []
  for (let repeat = 0; repeat < REPEATS; repeat++) roadsMs.push(await elapsedMs(() => void compileRoads(500)))
  report('story of 500 fragments that lead back to each other: compile', 'ms', ...roadsMs)
})

/** The same blocks either way: the operations that the rule adds come on top. */
async function measureSpeaking(operations: number, { underRule }: { underRule: boolean }) {
  const { blocks } = generateStory(operations)
  const { engine, close } = await openGame()
  const acquireTexture = vi.spyOn(engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem), 'acquireTexture')

  let nodes: OPNode[] = []
  const compileMs = await elapsedMs(() => {
    // The rule goes in front, so that it is in force for every line after it.
    nodes = compile([underRule ? [SPEAKING_RULE, ...blocks] : blocks])
  })
  const seekMs = await elapsedMs(() => seekToTheEnd(engine, nodes))
  // Taken as soon as the seek reaches its target, before the wait for the closing line, so loads
  // during that wait stay out. The pattern keeps the pictures of the two speaking characters and
  // leaves out backgrounds.
  const portraits = acquireTexture.mock.calls.filter(([uri]) => /images\/(mio|tang)\//.test(uri)).length
  await standAtTheEnd(engine)
  const { portraitCamera } = engine.getSubSystem(QEVEngineSubSystem.StageDirector).getSnapshot()
  // The portrait camera is off centre exactly when the rule is there, which shows that the rule
  // took effect and that the plain run is free of it.
  expect(portraitCamera.offsetX !== 0).toBe(underRule)
  expect(portraits).toBeGreaterThan(0)
  close()
  return { compileMs, seekMs, portraits }
}

test('a long story under a speaking rule with focus camera', async () => {
  await measureSpeaking(1_000, { underRule: true })
  const runs = []
  for (let repeat = 0; repeat < REPEATS; repeat++) {
    const plain = await measureSpeaking(20_000, { underRule: false })
    runs.push({ plain, ruled: await measureSpeaking(20_000, { underRule: true }) })
  }
  // Beside the 20,000 runs, this tells whether the number of loads grows with the story.
  const short = await measureSpeaking(5_000, { underRule: true })

  const name = 'story under a speaking rule'
  report(`${name}: compile, over none`, 'x', ...runs.map(({ ruled, plain }) => ruled.compileMs / plain.compileMs))
  report(`${name}: seek, over none`, 'x', ...runs.map(({ ruled, plain }) => ruled.seekMs / plain.seekMs))
  report(`${name}: portraits loaded, 5,000 operations`, 'loads', short.portraits)
  report(`${name}: portraits loaded, 20,000 operations`, 'loads', ...runs.map(({ ruled }) => ruled.portraits))
})

test('a long story with play statistics', async () => {
  const { blocks } = generateStory(20_000)
  const nodes = compile([blocks])
  const { engine } = await openGame()
  // Reuses one compiled list and one engine for all seeks, so the two kinds of run differ in
  // nothing but the open statistics.
  const seek = () => elapsedMs(() => seekToTheEnd(engine, nodes))
  // The engine's own code gets faster until it has run a few times.
  for (let warmUp = 0; warmUp < 4; warmUp++) await seek()
  const plainMs: number[] = []
  const countedMs: number[] = []
  let writes = 0
  async function seekCounted(): Promise<void> {
    const statistics = openStatistics(engine, nodes.length)
    countedMs.push(await seek())
    // Keeps the highest count of any seek, so that one seek with many writes is not averaged away.
    writes = Math.max(writes, statistics.writesInSeeks())
    statistics.close()
  }
  // Six pairs: plain goes first in rounds 0, 2 and 4, counted in rounds 1, 3 and 5.
  for (let repeat = 0; repeat < 2 * REPEATS; repeat++) {
    // Either goes first in turn, as a seek is slower or faster for what came before it.
    if (repeat % 2) await seekCounted()
    plainMs.push(await seek())
    if (repeat % 2 === 0) await seekCounted()
  }
  report('services: seek with play statistics, over none', 'x', median(countedMs) / median(plainMs))
  report('services: storage writes in that seek', 'writes', writes)
  report('services: work of statistics that are off', 'calls', countWorkWhileOff(engine))
})
