import { isRecord, ownValue } from '@engine/base/records'
import type {
  ChapterFlowExtensionState,
  ChapterFlowGraph,
  ChapterFlowNode,
  ChapterFlowNodeOf,
  ChapterFlowPendingChoice,
  ChapterFlowState,
} from '@engine/types/schedule'
import { abortable } from '../abortable'
import { flowError, graphError } from '../flow-error'
import { firstError } from '../graph/issues'
import { validateChapterFlowGraph } from '../graph/validate-graph'
import type { FlowChapter } from '../graph/validate-node'
import { evaluateChapterFlowCondition } from './conditions'
import type { ChapterFlowHost } from './flow-host'
import { assertStateFitsGraph, copyOptions, getPlayingChapterId } from './position'

/** Lets an endless loop of routing nodes fail instead of freezing the page. */
export const DEFAULT_MAX_AUTOMATIC_STEPS = 1024

interface ChapterFlowTransition {
  nodeId: string
  port: string
  target: string
  /** The visit count before the move. */
  visit: number
}

interface ChapterFlowOptions {
  /** The chapters that the graph may name; when absent, whichever it does. */
  chapters?: readonly FlowChapter[]
  maxAutomaticSteps?: number
  onStateChange?(state: ChapterFlowState): void
  onTransition?(move: ChapterFlowTransition): void
}

type ChapterFlowResolution =
  { kind: 'chapter'; chapterId: string; nodeId: string } | { kind: 'end'; reason: 'flow-completed' }

/** Walks a graph from chapter to chapter. It advances the caller's own `state`, which can be saved at any wait. */
export class ChapterFlowRuntime {
  private readonly nodes: ReadonlyMap<string, ChapterFlowNode>
  private readonly targets = new Map<string, Map<string, string>>()
  private readonly maxSteps: number
  private resolving = false
  private stepsSinceChoice = 0

  constructor(
    graph: ChapterFlowGraph,
    readonly state: ChapterFlowState,
    private readonly host: ChapterFlowHost,
    private readonly options: ChapterFlowOptions = {},
  ) {
    const fault = firstError(validateChapterFlowGraph(graph, options.chapters ?? namedChapters(graph)))
    if (fault) throw graphError(fault, graph)

    this.nodes = new Map(graph.nodes.map((node) => [node.id, node]))
    for (const { source, port, target } of graph.edges) {
      this.targets.set(source, (this.targets.get(source) ?? new Map<string, string>()).set(port, target))
    }
    this.maxSteps = Math.max(1, Math.floor(options.maxAutomaticSteps ?? DEFAULT_MAX_AUTOMATIC_STEPS))
    if (!Number.isFinite(this.maxSteps)) throw flowError('invalid-step-limit')
    assertStateFitsGraph(state, graph)
  }

  /** Runs routing nodes until a chapter is due or the route is over. */
  async resolve(signal: AbortSignal): Promise<ChapterFlowResolution> {
    if (this.resolving) throw flowError('concurrent-resolution')
    this.resolving = true
    this.stepsSinceChoice = 0
    try {
      for (;;) {
        signal.throwIfAborted()
        const node = this.nodes.get(this.state.nodeId)
        if (!node) throw flowError('missing-node', this.state.nodeId)
        if (++this.stepsSinceChoice > this.maxSteps) throw flowError('automatic-step-limit', node.id)
        const resolution = await this.step(node, signal)
        if (resolution) return resolution
      }
    } finally {
      this.resolving = false
    }
  }

  /** Records that the chapter has been played. An extension node is left only when its strategy says so. */
  advanceChapter(chapterId?: string): void {
    const { state } = this
    const node = this.nodes.get(state.nodeId)
    const played = getPlayingChapterId(state, node)
    if (this.resolving || played === undefined || (chapterId ?? played) !== played) {
      throw flowError('unexpected-chapter-completion', state.nodeId)
    }
    if (node?.kind !== 'extension') {
      this.move(state.nodeId, 'next')
      return
    }

    const progress = this.progressOf(node.id)
    if (!Number.isSafeInteger(progress.cycle + 1)) throw flowError('invalid-extension-state', node.id)
    progress.cycle++
    progress.lastCompletedChapterId = played
    delete progress.activeChapterId
    state.visit++
    this.enterPhase('ready')
  }

  /** Either moves on from the node, or returns what the walk stops for. */
  private async step(node: ChapterFlowNode, signal: AbortSignal): Promise<ChapterFlowResolution | undefined> {
    switch (node.kind) {
      case 'start':
        return this.move(node.id, 'next')
      case 'end':
        this.enterPhase('ended')
        return { kind: 'end', reason: 'flow-completed' }
      case 'chapter':
        this.enterPhase('chapter')
        return { kind: 'chapter', chapterId: node.chapterId, nodeId: node.id }
      case 'extension': {
        const chapterId = getPlayingChapterId(this.state, node) ?? (await this.askStrategy(node, signal))
        return chapterId === undefined ? this.move(node.id, 'next') : { kind: 'chapter', chapterId, nodeId: node.id }
      }
      case 'condition':
      case 'code':
        return this.move(node.id, String(await this.decide(node, signal)))
      case 'set':
        this.host.setVariable(node.variable, node.value)
        return this.move(node.id, 'next')
      case 'choice':
        return this.move(node.id, await this.askPlayer(node, signal))
    }
  }

  private async decide(node: ChapterFlowNodeOf<'condition' | 'code'>, signal: AbortSignal): Promise<boolean> {
    const { host } = this
    const at = { nodeId: node.id, visit: this.state.visit }
    const recalled = host.recallResult?.(at)
    if (recalled !== undefined) return recalled

    const result = node.kind === 'code' ? await abortable(host.evaluateCode(node.expression), signal) : this.test(node)
    if (typeof result !== 'boolean') throw flowError('invalid-code-result', node.id)
    host.recordResult?.(at, result)
    return result
  }

  private test({ logic, conditions }: ChapterFlowNodeOf<'condition'>): boolean {
    const results = conditions.map((each) => evaluateChapterFlowCondition(each, this.host.readVariable(each.variable)))
    return logic === 'or' ? results.includes(true) : !results.includes(false)
  }

  private async askPlayer(node: ChapterFlowNodeOf<'choice'>, signal: AbortSignal): Promise<string> {
    const pending = this.state.pendingChoice ?? this.offer(node)
    if (pending.selectedOptionId !== undefined) return pending.selectedOptionId

    const { nodeId, visit, options } = pending
    const selected = await abortable(this.host.choose({ nodeId, visit, options: copyOptions(options), signal }), signal)
    if (!options.some(({ id }) => id === selected)) throw flowError('invalid-selection', nodeId)
    this.stepsSinceChoice = 0
    pending.selectedOptionId = selected
    this.changed()
    return selected
  }

  private offer(node: ChapterFlowNodeOf<'choice'>): ChapterFlowPendingChoice {
    const pending = { nodeId: node.id, visit: this.state.visit, options: copyOptions(node.options) }
    this.state.pendingChoice = pending
    this.enterPhase('choice')
    return pending
  }

  /** Returns nothing once the node has no more chapters to play. */
  private async askStrategy(node: ChapterFlowNodeOf<'extension'>, signal: AbortSignal): Promise<string | undefined> {
    const { id: nodeId, strategyTarget, schedulerId, chapterIds } = node
    if (chapterIds.length === 0) return undefined
    if (!this.host.resolveExtension) throw flowError('missing-extension-host', nodeId)

    const progress = this.progressOf(nodeId)
    const { cycle, lastCompletedChapterId } = progress
    const request = { nodeId, strategyTarget, chapterIds: [...chapterIds], cycle, lastCompletedChapterId, signal }
    const answer = this.host.resolveExtension(schedulerId === undefined ? request : { ...request, schedulerId })
    const chapterId = readStrategyAnswer(await abortable(answer, signal), node)
    if (chapterId === undefined) return undefined
    progress.activeChapterId = chapterId
    this.enterPhase('chapter')
    return chapterId
  }

  private progressOf(nodeId: string): ChapterFlowExtensionState {
    const { state } = this
    const known = ownValue(state.extensionStates, nodeId)
    if (known) return known
    const progress = { cycle: 0, lastCompletedChapterId: null }
    state.extensionStates = { ...state.extensionStates, [nodeId]: progress }
    this.changed()
    return progress
  }

  private move(nodeId: string, port: string): undefined {
    const { state } = this
    const target = this.targets.get(nodeId)?.get(port)
    if (target === undefined || !this.nodes.has(target)) throw flowError('missing-target', nodeId)
    const visit = state.visit++
    state.nodeId = target
    delete state.pendingChoice
    this.enterPhase('ready')
    this.options.onTransition?.({ nodeId, port, target, visit })
  }

  private enterPhase(phase: ChapterFlowState['phase']): void {
    this.state.phase = phase
    this.changed()
  }

  private changed(): void {
    this.options.onStateChange?.(this.state)
  }
}

/** The chosen chapter, or undefined for "end". The answer comes from an extension and may be anything. */
function readStrategyAnswer(answer: unknown, node: ChapterFlowNodeOf<'extension'>): string | undefined {
  const { kind, reason = '', chapterId } = isRecord(answer) ? answer : {}
  if (kind === 'end' && typeof reason === 'string') return undefined
  if (kind !== 'chapter') throw flowError('invalid-extension-result', node.id)
  const candidate = node.chapterIds.find((id) => id === chapterId)
  if (candidate === undefined) throw flowError('extension-chapter-outside-scope', node.id)
  return candidate
}

function namedChapters({ nodes }: ChapterFlowGraph): FlowChapter[] {
  const idsOf = (node: ChapterFlowNode) =>
    node.kind === 'chapter' ? [node.chapterId] : node.kind === 'extension' ? node.chapterIds : []
  return nodes.flatMap(idsOf).map((id) => ({ id }))
}
