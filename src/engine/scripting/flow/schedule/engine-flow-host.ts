import { errorMessage } from '@engine/base/errors'
import { getOrCreate } from '@engine/base/maps'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { ChapterFlowGraph, ChapterFlowState, ScheduleDecision } from '@engine/types/schedule'
import { OPBranch } from '../../operations/control/branch'
import { shouldSkipVariableWriteDuringRestore } from '../../operations/state/restore-write-guard'
import { isAbortError, OPBranchWaitForDecisionError } from '../../runtime/errors'
import { compileChapterFlowExpression, type FlowPredicate } from '../expression/compile-expression'
import { ChapterFlowExpressionError, getChapterFlowExpressionErrorMessage } from '../expression/expression-error'
import { ChapterFlowError, flowError } from '../flow-error'
import { DEFAULT_MAX_AUTOMATIC_STEPS } from '../walk/chapter-flow-runtime'
import type { ChapterFlowHost, FlowChoiceRequest, FlowExtensionRequest, FlowVisit } from '../walk/flow-host'
import { createStrategyInput, enabledChapters, isRestore, type Schedule } from './chapter-source'

/**
 * Gives a walk the engine's variables, player and extensions. Every turn it takes goes into the history, so that a
 * replay of the chapter follows the same route without asking and whatever the variables hold by then.
 */
export class EngineFlowHost implements ChapterFlowHost {
  private readonly predicates = new Map<string, FlowPredicate>()
  private guessedChoices = 0

  constructor(
    private readonly schedule: Schedule,
    graph: ChapterFlowGraph,
    private readonly state: Readonly<ChapterFlowState>,
  ) {
    // A broken expression is reported at the start, not hours later when the route comes to it.
    for (const node of graph.nodes) {
      if (node.kind === 'code') atCodeNode(node.id, () => this.predicateOf(node.expression))
    }
  }

  readVariable(name: string): unknown {
    return this.variables.getValue(name)
  }

  setVariable(name: string, value: unknown): void {
    if (!shouldSkipVariableWriteDuringRestore(this.schedule.engine, name)) this.variables.setValue(name, value)
  }

  evaluateCode(expression: string): boolean {
    return atCodeNode(this.state.nodeId, () => this.predicateOf(expression)((name) => this.readVariable(name)))
  }

  recallResult(at: FlowVisit): boolean | undefined {
    if (!this.scripting.isCurrentCallerInSeek()) return undefined
    const key = this.historyKey(at)
    const recalled = this.scripting.recallDecision(key)
    if (typeof recalled === 'boolean') return recalled
    const remembered = this.history.getHistoryIfStatmentResult(key)
    if (remembered !== undefined) this.scripting.recordDecision(key, remembered)
    return remembered
  }

  recordResult(at: FlowVisit, result: boolean): void {
    this.history.recordIfStatmentResult(this.historyKey(at), result)
    this.scripting.recordDecision(this.historyKey(at), result)
  }

  async choose(request: FlowChoiceRequest): Promise<string> {
    const { nodeId, options, signal } = request
    signal.throwIfAborted()
    const choices = options.map(({ text }) => ({ text, nodes: [] }))
    const branch = new OPBranch({ id: this.historyKey(request), internal: true, choices })
    const index = this.scripting.isCurrentCallerInSeek()
      ? await this.replayChoice(branch, nodeId)
      : await this.ask(branch)
    signal.throwIfAborted()

    const option = index === undefined ? undefined : options[index]
    if (!option) throw new Error('玩家选择的流程出口无效')
    return option.id
  }

  async resolveExtension(request: FlowExtensionRequest): Promise<ScheduleDecision> {
    const { nodeId, strategyTarget, chapterIds, signal } = request
    const { data, strategies } = this.schedule
    const candidates = enabledChapters(data).filter(({ id }) => chapterIds.includes(id))
    try {
      return await strategies.ask({
        target: strategyTarget,
        input: createStrategyInput(request.schedulerId || this.nodeKey(nodeId), candidates, request),
        restoreReplay: isRestore(this.scripting.getActiveSeekPurpose()),
        signal,
        flowNodeId: nodeId,
      })
    } catch (error) {
      signal.throwIfAborted()
      throw strategyFailureAt(nodeId, error)
    }
  }

  private async ask(branch: OPBranch): Promise<number | undefined> {
    // With saved frames left, the save was made inside a chapter.
    if (this.scripting.isRestoringSavedExecution()) throw flowError('invalid-state', this.state.nodeId)
    // No list holds this choice, so nobody else ends the mode as at the other choices.
    this.scripting.directlySetSkipMode(false)
    const taken = await branch.run(this.schedule.engine)
    await this.scripting.untilAsidesEnd()
    return taken?.branchChoiceIndex
  }

  private async replayChoice(branch: OPBranch, nodeId: string): Promise<number | undefined> {
    const { engine } = this.schedule
    // With nobody to choose otherwise, a first option that leads back to its choice would be taken for ever.
    if (!branch.isChoiceMade(engine) && ++this.guessedChoices > DEFAULT_MAX_AUTOMATIC_STEPS) {
      throw flowError('automatic-step-limit', nodeId)
    }
    try {
      return (await branch.runImmediately(engine))?.branchChoiceIndex
    } catch (error) {
      // A seek can stop at a node of the main list only, not in the middle of a graph.
      if (!(error instanceof OPBranchWaitForDecisionError)) throw error
      this.history.recordBranchChoice(branch.data.id, 0)
      this.scripting.recordDecision(branch.data.id, 0)
      return 0
    }
  }

  private predicateOf(expression: string): FlowPredicate {
    return getOrCreate(this.predicates, expression, () => compileChapterFlowExpression(expression))
  }

  private nodeKey(nodeId: string): string {
    return `${this.schedule.data.schedulerId}:flow:${nodeId}`
  }

  /** Ends up in saves, so it must never change. */
  private historyKey({ nodeId, visit }: FlowVisit): string {
    return `${this.nodeKey(nodeId)}:${visit}`
  }

  private get scripting() {
    return this.schedule.engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  }

  private get variables() {
    return this.schedule.engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
  }

  private get history() {
    return this.schedule.engine.getSubSystem(QEVEngineSubSystem.HistorySystem)
  }
}

function atCodeNode<Result>(nodeId: string, work: () => Result): Result {
  try {
    return work()
  } catch (cause) {
    const code = cause instanceof ChapterFlowExpressionError ? cause.code : 'failed'
    throw new ChapterFlowError(`expression-${code}`, getChapterFlowExpressionErrorMessage(cause), nodeId, { cause })
  }
}

function strategyFailureAt(nodeId: string, cause: unknown): unknown {
  const isFlowError = cause instanceof ChapterFlowError
  if (isAbortError(cause) || (isFlowError && cause.nodeId)) return cause
  return new ChapterFlowError(isFlowError ? cause.code : 'extension-strategy-failed', errorMessage(cause), nodeId, {
    cause,
  })
}
