/*
 * Runs scripts on the real runtime and records how each node was entered, so that tests can
 * compare whole sequences of runs, replays and skips. The nodes and the event listeners push into
 * one shared `trace` array, and `settle` hands out its entries and empties it. Lines pause the
 * engine and choices wait for an answer, while steps finish as their optional effect decides.
 */
import type { EngineFactories } from '@engine/application/engine/engine-parts'
import { yieldToEventLoop } from '@engine/base/signals'
import { OPNodeBase } from '@engine/scripting/operations/node-base'
import { OPBranchWaitForDecisionError } from '@engine/scripting/runtime/errors'
import { QEVScriptingSystem } from '@engine/scripting/runtime/scripting-system'
import type { QEVEngine } from '@engine/types/engine'
import {
  type BranchNode,
  type ControlOutcome,
  type DialogueNode,
  type NarrationSnapshot,
  type OPBranchData,
  type OPCompletion,
  type OPNode,
  OPType,
} from '@engine/types/operation'
import type { ScriptingEvents } from '@engine/types/scripting'
import { createTestEngine } from '../test-engine'

/** The real runtime in a test engine, with small nodes that write how they were run into `trace`. */
export function createTestRuntime(parts: Partial<EngineFactories> = {}) {
  let created: QEVScriptingSystem | undefined
  const { engine } = createTestEngine({
    config: { autoShowSeekLoadingMask: false },
    parts: {
      ...parts,
      // This stands after `parts`, so a caller cannot replace the runtime that the rig captures.
      ScriptingSystem(application) {
        created = new QEVScriptingSystem(application)
        return created
      },
    },
  })
  // The capture relies on the engine calling its scripting factory while it is being constructed.
  // If that call came later, this would throw.
  if (!created) throw new Error('The engine made no script runtime')
  const runtime = created
  const trace: string[] = []

  return {
    engine,
    runtime,
    trace,
    step: (name: string, effect?: () => OPCompletion) => new Step(trace, name, effect),
    line: (text: string, isNarration = true) => new Line(trace, { text, isNarration }),
    choice: (id: string, ...arms: OPNode[][]) => new Choice(trace, id, arms),
    /** Adds these events to the trace, as "name" or "name=payload". */
    traceEvents(...events: (keyof ScriptingEvents)[]) {
      for (const event of events) {
        // An event without payload is traced by its name alone. Other payloads are turned into
        // text, so an object would show up only as "[object Object]".
        runtime.on(event, { callback: (payload) => trace.push(payload === undefined ? event : `${event}=${payload}`) })
      }
    },
    /** Lets the script go on until it waits. Returns what was traced since the last call. */
    async settle() {
      await yieldToEventLoop()
      // `splice` empties the array in place. The nodes keep a reference to this array, so putting
      // a new one in its stead would cut them off from the test.
      return trace.splice(0)
    },
  }
}

/**
 * A step for watching control flow. The runtime's three ways of entering a node lead to `perform`,
 * so the effect also happens on replay and skip.
 */
class Step extends OPNodeBase<{ name: string }> {
  constructor(
    private readonly trace: string[],
    name: string,
    private readonly effect?: () => OPCompletion,
  ) {
    super(OPType.OP_SetValue, { name })
  }

  run() {
    return this.perform('run')
  }

  override runImmediately() {
    return this.perform('replay')
  }

  override skip() {
    return this.perform('skip')
  }

  private perform(how: string): OPCompletion {
    // The entry is written before the effect runs, so anything the effect traces comes after it.
    this.trace.push(`${how} ${this.data.name}`)
    return this.effect?.()
  }
}

class Line extends OPNodeBase<{ text: string; isNarration: boolean }> implements DialogueNode {
  constructor(
    private readonly trace: string[],
    data: Line['data'],
  ) {
    super(OPType.OP_Dialogue, data)
  }

  run(engine: QEVEngine) {
    this.trace.push(`run ${this.data.text}`)
    return engine.pause()
  }

  override runImmediately() {
    this.trace.push(`replay ${this.data.text}`)
  }

  runImmediatelyAsLastDialogue() {
    this.trace.push(`last ${this.data.text}`)
  }

  runAfterReplaySafeRewind(engine: QEVEngine, snapshot: NarrationSnapshot) {
    // The snapshot's values are joined with commas, so the entry depends on the order of its
    // fields.
    this.trace.push(`again ${Object.values(snapshot)}`)
    return engine.pause()
  }

  getLastReplaySafeNarrationData() {
    // A line made with `isNarration` false offers no text to rewind to.
    return this.data.isNarration ? { text: this.data.text } : null
  }

  getArchiveRestoreDialogueAnchor() {
    return { speaker: '', text: this.data.text }
  }

  setContentNodeId() {}

  keepHistoryPlace() {
    return { index: 0, count: 0 }
  }
}

class Choice extends OPNodeBase<OPBranchData> implements BranchNode {
  readonly controlKind = 'branch'
  /** What a replay takes; without one the replay stops here. */
  decision: number | undefined = 0
  /** Answers the waiting choice. */
  choose: (index: number) => void = () => {}

  constructor(
    private readonly trace: string[],
    id: string,
    arms: OPNode[][],
  ) {
    super(OPType.OP_Branch, { id, choices: arms.map((nodes) => ({ text: '', nodes })) })
  }

  async run(): Promise<ControlOutcome> {
    this.trace.push(`ask ${this.data.id}`)
    // The node waits here until the test calls `choose`, which does nothing before `run` has
    // reached this point. The answer stays in `decision`, so a later replay takes the same arm.
    this.decision = await new Promise<number>((resolve) => {
      this.choose = resolve
    })
    return this.runImmediately()
  }

  override async runImmediately(): Promise<ControlOutcome> {
    // The test is against undefined because 0 is a valid decision, the first arm.
    if (this.decision === undefined) throw new OPBranchWaitForDecisionError(this.data.id)
    return this.arm(this.decision)
  }

  async runImmediatelyForArchivedFrame(_engine: QEVEngine, savedIndex = 0): Promise<ControlOutcome> {
    // The saved index wins over `decision`, which is neither read nor changed here.
    return this.arm(savedIndex)
  }

  override shouldBreakSkipMode() {
    return true
  }

  override shouldBreakAutoMode() {
    return true
  }

  private arm(branchChoiceIndex: number): ControlOutcome {
    // An index with no arm gives an empty list: with two arms, index 5 yields no nodes but is
    // still reported as the index.
    const nodes = this.data.choices[branchChoiceIndex]?.nodes ?? []
    return { id: this.data.id, type: 'branch', nodes, cursorIndex: 0, branchChoiceIndex }
  }
}
