/*
 * Lets a schedule take its chapters from a flow graph. One walk is set up when the source is made;
 * the loop then asks it for a decision and reports the played chapter back, which moves the walk
 * on. The frame, the walk and its host are all given the same state object, so a save of the frame
 * holds the place in the graph. Setting up refuses a frame whose phase or chapter contradicts that
 * place.
 */
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { ChapterFlowGraph, ChapterFlowState } from '@engine/types/schedule'
import type { ScheduleFrame } from '@engine/types/scripting'
import { flowError } from '../flow-error'
import { normalizeChapterFlowGraph } from '../graph/normalize-graph'
import { ChapterFlowRuntime } from '../walk/chapter-flow-runtime'
import { createChapterFlowState, findNode, getPlayingChapterId } from '../walk/position'
import { type ChapterSource, createStrategyInput, enabledChapters, type Schedule } from './chapter-source'
import { EngineFlowHost } from './engine-flow-host'

/**
 * Stands in debug reports where an extension's schedule would have its strategy target.
 */
const GRAPH_STRATEGY_TARGET = 'builtin/chapter-flow'

/**
 * The two flags can differ: a run that began as a restore may also enter a frame that was not in
 * the save.
 */
export interface FrameOrigin {
  runStartedAsRestore: boolean
  /** The frame came out of the save. */
  restored: boolean
}

/** Walks the schedule's graph from where the frame stands. Fails at once when the two do not fit. */
export function createGraphSource(schedule: Schedule, frame: ScheduleFrame, origin: FrameOrigin): ChapterSource {
  const { data, runtime } = schedule
  const walk = createGraphRuntime(schedule, frame, origin)
  return {
    async next(signal) {
      const decision = await walk.resolve(signal)
      const { nodeId, visit } = walk.state
      // Reported after the walk has settled, so `nodeId` and `visit` tell where it stopped, not
      // where it set out.
      runtime.debug?.onDecision?.({
        strategyTarget: GRAPH_STRATEGY_TARGET,
        input: createStrategyInput(data.schedulerId, enabledChapters(data), frame),
        decision: { ...decision, diagnostics: { nodeId, visit } },
      })
      return decision
    },
    completed: (chapterId) => walk.advanceChapter(chapterId),
  }
}

function createGraphRuntime(schedule: Schedule, frame: ScheduleFrame, origin: FrameOrigin): ChapterFlowRuntime {
  const { engine, data, runtime } = schedule
  if (!data.graph) throw new Error('章节流程图尚未配置')
  const graph = normalizeChapterFlowGraph(data.graph)
  // The order matters: `startWalk` throws for a frame that is past `resolving`, so an old
  // extension save must get its chance before it.
  const state = frame.graphState ?? migrateLegacyFrame(graph, frame, origin) ?? startWalk(graph, frame)
  frame.graphState = state

  const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  const walk = new ChapterFlowRuntime(graph, state, new EngineFlowHost(schedule, graph, state), {
    chapters: data.chapters,
    onStateChange({ phase }) {
      if (phase !== 'ready') scripting.notifyScheduleProgress()
    },
    onTransition: ({ nodeId, port, target }) =>
      runtime.debug?.onFlowTransition?.({ schedulerId: data.schedulerId, nodeId, port, target }),
  })

  const playing = getPlayingChapterId(state, findNode(graph, state.nodeId))
  // Past `resolving`, a chapter has been chosen and both records must name it. Otherwise the frame
  // would play one chapter and then report it to a walk that waits for another.
  if (frame.phase !== 'resolving' && (!playing || playing !== frame.activeChapterId)) {
    throw new Error('存档中的章节与流程图位置不一致')
  }
  return walk
}

function startWalk(graph: ChapterFlowGraph, frame: ScheduleFrame): ChapterFlowState {
  if (frame.phase !== 'resolving') throw new Error('存档缺少章节流程图的运行位置')
  return createChapterFlowState(graph)
}

/** A save made while an extension ran the whole schedule goes on at the node that carries its strategy now. */
function migrateLegacyFrame(
  graph: ChapterFlowGraph,
  frame: ScheduleFrame,
  { runStartedAsRestore, restored }: FrameOrigin,
): ChapterFlowState | undefined {
  if (!runStartedAsRestore || !graph.legacyExtension) return undefined
  const { nodeId, strategyTarget } = graph.legacyExtension
  // A frame that was not in the save has no progress to carry over to the node.
  if (!restored) throw flowError('legacy-opening-state', nodeId)
  const node = findNode(graph, nodeId)
  if (node?.kind !== 'extension' || node.strategyTarget !== strategyTarget) {
    throw flowError('incompatible-state', nodeId)
  }

  const { cycle, lastCompletedChapterId = null, activeChapterId } = frame
  // The old cycle serves as the visit too. A save made in chapter "b" after "a" and "empty" has
  // cycle 2, and becomes visit 2 at the node, with `cycle: 2`, `lastCompletedChapterId: 'empty'`
  // and `activeChapterId: 'b'` as the node's progress.
  const atNode = { ...createChapterFlowState(graph, nodeId), visit: cycle }
  const progress = { cycle, lastCompletedChapterId }
  if (frame.phase === 'resolving') return { ...atNode, extensionStates: { [nodeId]: progress } }
  // A frame in `preprocessing` comes here as well, since its chapter is already chosen. That
  // chapter must still be among the node's candidates.
  if (!activeChapterId || !node.chapterIds.includes(activeChapterId)) throw flowError('invalid-extension-state', nodeId)
  return { ...atNode, phase: 'chapter', extensionStates: { [nodeId]: { ...progress, activeChapterId } } }
}
