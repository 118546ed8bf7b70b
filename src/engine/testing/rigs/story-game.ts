/*
 * Runs scripts on the real scripting runtime and lets a test move through them line by line, while
 * small builders make the nodes of such scripts. `play` or `advance` sets the script going, and
 * `waitsAt` then reports where it stopped. An open choice is held in `asked`, which the fake slot
 * host fills and `advance` answers. Builders that need engine state look it up when their node
 * runs, so the same nodes can be used with another engine, for example to restore a save.
 */
import { collectArchiveState } from '@engine/application/archive/archive-state'
import type { EngineFactories } from '@engine/application/engine/engine-parts'
import { QEVHistorySystem } from '@engine/application/history/history-system'
import { QEVVariableSystem } from '@engine/application/variable/variable-system'
import { onAbort, yieldToEventLoop } from '@engine/base/signals'
import { OPBranch } from '@engine/scripting/operations/control/branch'
import { OPIf } from '@engine/scripting/operations/control/if'
import { OPExecuteClosure } from '@engine/scripting/operations/execute-closure'
import { OPNodeBase } from '@engine/scripting/operations/node-base'
import { snapshotArchiveForRestore } from '@engine/scripting/runtime/restore/archive-snapshot'
import { QEVScriptingSystem } from '@engine/scripting/runtime/scripting-system'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { type OPNode, OPType } from '@engine/types/operation'
import type { ChoiceInvocation } from '@engine/types/system-slots'
import { fake } from '../fakes/fake'
import { createTestEngine } from '../test-engine'

const scriptingOf = (engine: QEVEngine) => engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
const variablesOf = (engine: QEVEngine) => engine.getSubSystem(QEVEngineSubSystem.VariableSystem)

/** The real runtime, variables and history, with a player whom the test moves. */
export function createStoryGame(parts: Partial<EngineFactories> = {}) {
  // Holds the open choice, or undefined when none waits. Both `waitsAt` and `advance` decide by it
  // what the player faces.
  let asked: { invocation: ChoiceInvocation; close(): void } | undefined
  const showChoice = (_slot: string, invocation: ChoiceInvocation, options?: { signal?: AbortSignal }) =>
    new Promise<void>((resolve) => {
      const close = () => {
        // Only the choice that is still the current one may clear `asked`. If a second choice has
        // opened meanwhile, a late abort of the first resolves its own promise and leaves the
        // second in place.
        if (asked?.invocation === invocation) asked = undefined
        resolve()
      }
      asked = { invocation, close }
      onAbort(options?.signal, close)
    })
  const { engine } = createTestEngine({
    config: { autoShowSeekLoadingMask: false },
    parts: {
      ScriptingSystem: (owner) => new QEVScriptingSystem(owner),
      VariableSystem: (owner) => new QEVVariableSystem(owner),
      HistorySystem: (owner) => new QEVHistorySystem(owner),
      systemSlotHost: () => fake({ invoke: showChoice }),
      ...parts,
    },
  })
  const scripting = scriptingOf(engine)
  const history = engine.getSubSystem(QEVEngineSubSystem.HistorySystem)

  /** Lets the script go on until it waits. Returns the line, or "?" and the choice id; undefined when the run is over. */
  async function waitsAt(): Promise<string | undefined> {
    // The event loop gets at least one turn, and further ones while a running script still has an
    // active seek boundary. Without the loop, a test could read a position that the seek is only
    // passing through.
    do await yieldToEventLoop()
    while (scripting.isRunning() && scripting.hasActiveSeekBoundary())
    const node = scripting.getCurrentRunningNode()
    // The choice is checked before the node. A choice with id "door" gives "?door"; a running node
    // that is not a `Line` gives undefined.
    if (asked) return `?${asked.invocation.branchId}`
    return node instanceof Line ? node.data.text : undefined
  }

  return {
    engine,
    scripting,
    history,
    variables: variablesOf(engine),
    waitsAt,
    offered: () => asked?.invocation,
    historyTexts: () => history.getHistoryData().map(({ text }) => text),
    // The JSON round trip gives the restore a separate copy that holds only what JSON can carry:
    // functions and undefined fields are gone, as they would be from a stored save.
    save: async () => snapshotArchiveForRestore(JSON.parse(JSON.stringify(await collectArchiveState(engine)))),
    play(nodes: readonly OPNode[]) {
      void engine.run(nodes)
      return waitsAt()
    },
    /** Leaves the line, or takes this option of the choice. */
    advance(option = 0) {
      if (!asked) void engine.continue()
      // The option is passed on before `close` resolves the promise of `showChoice`, so whoever
      // awaits that promise finds the selection already made. `close` also empties `asked`, so the
      // next `waitsAt` does not report this choice again.
      void asked?.invocation.onSelect(option)
      asked?.close()
      return waitsAt()
    },
  }
}

/**
 * A minimal dialogue line. Both ways of running it write its text to the history, but only `run`
 * pauses the engine, so a replay passes over it without waiting.
 */
class Line extends OPNodeBase<{ text: string }> {
  run(engine: QEVEngine) {
    this.runImmediately(engine)
    return engine.pause()
  }

  override runImmediately(engine: QEVEngine) {
    engine.getSubSystem(QEVEngineSubSystem.HistorySystem).addHistoryData(this.data)
  }
}

export function line(text: string): OPNode {
  const node = new Line(OPType.OP_Dialogue, { text })
  // The text doubles as the block id, so two lines with equal text count as the same block. Use
  // distinct texts where that matters.
  node.blockSource = { fragmentId: 'story', blockId: text }
  return node
}

export const act = (closure: OPExecuteClosure['data']['closure']) => new OPExecuteClosure({ closure })

/** Adds one to a variable, but not on the way to a save, which holds the sum already. */
export const count = (name: string) =>
  act((engine) => {
    if (scriptingOf(engine).isRestoringSavedExecution()) return
    variablesOf(engine).setValue(name, Number(variablesOf(engine).getValue(name) ?? 0) + 1)
  })

/**
 * Each arm is a list of nodes and gets its text from its position: the second arm of "door" reads
 * "door option 1".
 */
export const choice = (id: string, ...arms: OPNode[][]) =>
  new OPBranch({ id, choices: arms.map((nodes, index) => ({ text: `${id} option ${index}`, nodes })) })

export const ifEquals = (name: string, value: unknown, trueStatment?: OPNode[], falseStatment?: OPNode[]) =>
  new OPIf({
    id: `${name}=${value}`,
    // The comparison is strict, so a variable holding the number 1 does not match the string "1".
    condition: (engine) => variablesOf(engine).getValue(name) === value,
    conditionVariableKeys: [name],
    trueStatment,
    falseStatment,
  })

export const call = (fragmentId: string, nodes: OPNode[], chapterId?: string) =>
  act((engine) => scriptingOf(engine).callFragment(fragmentId, nodes, { chapterId }))

export const returnFromCall = () => act((engine) => void scriptingOf(engine).requestCurrentFragmentReturn())

/** Plays each list as a chapter, keeping its place in a schedule frame. */
export const schedule = (id: string, ...chapters: OPNode[][]) =>
  act((engine) =>
    scriptingOf(engine).withScheduleFrame(id, async (frame) => {
      // The slice skips chapters that the frame has finished. With three chapters and a cursor at
      // 1, the second and third play as "chapter-1" and "chapter-2", and the cursor ends at 3.
      for (const nodes of chapters.slice(frame.linearCursor)) {
        frame.phase = 'chapter'
        frame.activeChapterId = `chapter-${frame.linearCursor}`
        await scriptingOf(engine).callFragment('main', nodes, { chapterId: frame.activeChapterId })
        // The cursor moves only after the chapter has returned. A save made inside a chapter thus
        // still points at that chapter, not at the next one.
        frame.linearCursor++
      }
    }),
  )
