/*
 * Plays one chapter as a graph of its fragments by handing it to the general schedule player. The
 * flow is checked and turned into schedule data first, then the code its fragments need is
 * fetched, and each fragment is compiled only when the walk reaches it. An end of chapter inside a
 * fragment sets a flag that the schedule player can query, which tells it apart from a fragment
 * that just ran out.
 */
import { createRuntimePerformanceCarry } from '@engine/content/performance/carry'
import type { ChapterCompileContext, ChapterDocument } from '@engine/types/chapter'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { OPNode } from '@engine/types/operation'
import type { ScheduleContinuation, ScheduleNodeData } from '@engine/types/schedule'
import { convertBlocksToOPNodes } from '../compiler/compile'
import { fetchNeededCode } from '../compiler/needed-code'
import { collectNodeLists, markEndChapterNodesAsCallReturn } from '../compiler/retarget'
import { OPExecuteClosure } from '../operations/execute-closure'
import { OPEndChapter } from '../operations/flow/end-chapter'
import { abortable } from './abortable'
import { graphError } from './flow-error'
import { normalizeChapterFragmentFlow, validateChapterFragmentFlow } from './graph/fragment-flow-record'
import { firstError } from './graph/issues'
import { ExtensionStrategies } from './schedule/extension-strategies'
import { playSchedule } from './schedule/play-schedule'

interface FragmentFlowOptions extends ChapterCompileContext {
  beforeFragment?(fragmentId: string): void
  /** May change a fragment's compiled list in place before it plays. */
  transformNodes?(nodes: OPNode[]): void
}

/** Plays a chapter whose fragments are ordered by a graph, as a schedule of its own whose chapters are fragments. */
export async function runChapterFragmentFlow(
  engine: QEVEngine,
  chapter: ChapterDocument,
  options: FragmentFlowOptions = {},
  chapterId = chapter.id,
  continuation?: ScheduleContinuation,
): Promise<void> {
  const data = fragmentFlowSchedule(chapter)
  const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  const signal = scripting.getRunSignal()
  // Compiling a fragment is synchronous, so the needed code has to be there before the walk
  // reaches one.
  await abortable(fetchNeededCode(chapter.fragments), scripting.getRunOverSignal())
  let hasChapterEnded = false

  async function executeChapter(fragmentId: string): Promise<void> {
    // An aborted run must not compile or start another fragment.
    signal.throwIfAborted()
    const nodes = compileFragment(engine, chapter, fragmentId, options)
    // Comes after transformNodes has run, so ends of chapter that the transform puts in are caught
    // as well.
    markFragmentFlowChapterEnd(nodes, () => {
      hasChapterEnded = true
    })
    if (nodes.length > 0) await scripting.callFragment(fragmentId, nodes, { chapterId, signal })
  }

  const strategies = new ExtensionStrategies(engine)
  // Passed as a function because the flag changes during play; its value here would stay false.
  const wasEndedFromInside = () => hasChapterEnded
  await playSchedule({ engine, data, runtime: { executeChapter }, strategies, wasEndedFromInside }, continuation)
}

/** Makes every end of chapter, however deeply nested, call `onChapterEnd` and then return from its fragment. */
function markFragmentFlowChapterEnd(nodes: OPNode[], onChapterEnd: () => void): void {
  markEndChapterNodesAsCallReturn(nodes)
  for (const list of collectNodeLists(nodes)) {
    // Goes backwards because each insertion shifts what follows. In [a, end] the step at 1 gives
    // [a, closure, end] and moves on to 0; going forwards, it would meet the same end again and
    // insert without stopping.
    for (let index = list.length - 1; index >= 0; index--) {
      if (list[index] instanceof OPEndChapter) list.splice(index, 0, new OPExecuteClosure({ closure: onChapterEnd }))
    }
  }
}

/** Fails for a chapter without a flow. */
export function fragmentFlowSchedule(chapter: ChapterDocument): ScheduleNodeData {
  const flow = normalizeChapterFragmentFlow(chapter.fragmentFlow)
  if (!flow?.enabled) throw new Error('此章节尚未启用片段蓝图。')
  const fault = firstError(validateChapterFragmentFlow(flow, chapter.fragments))
  if (fault) throw graphError(fault, flow.graph)
  // Fragments take the place of chapters. For the chapter "trip" the scheduler id is
  // "fragment-flow:trip".
  return {
    schedulerId: `fragment-flow:${chapter.id}`,
    strategy: { type: 'graph' },
    graph: flow.graph,
    chapters: chapter.fragments.map(({ id, name = '' }) => ({ id, name })),
  }
}

function compileFragment(
  engine: QEVEngine,
  { id: chapterId, fragments }: ChapterDocument,
  fragmentId: string,
  { beforeFragment, transformNodes, ...context }: FragmentFlowOptions,
): OPNode[] {
  // Called before the lookup, so it also hears of an id that no fragment has.
  beforeFragment?.(fragmentId)
  const fragment = fragments.find(({ id }) => id === fragmentId)
  if (!fragment) throw new Error('片段不存在。')
  const nodes = convertBlocksToOPNodes(fragment.blocks ?? [], {
    ...context,
    chapterId,
    fragments,
    currentFragmentId: fragmentId,
    performanceCarry: createRuntimePerformanceCarry(engine),
  })
  transformNodes?.(nodes)
  return nodes
}
