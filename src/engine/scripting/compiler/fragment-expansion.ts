import { createLogger } from '@engine/base/log'
import { getOrCreate } from '@engine/base/maps'
import { forkPerformanceCarry, snapshotPerformanceCarry } from '@engine/content/performance/carry'
import type { BlockCompiler, ChapterBlock, ChapterCompileContext, ChapterFragment } from '@engine/types/chapter'
import type { OPNode } from '@engine/types/operation'
import type { PerformanceCarry } from '@engine/types/performance'

const log = createLogger('[convertBlocksToOPNodes]')

/** Cycles are cut by name, so this only guards the call stack. A story may well chain a hundred choices. */
export const MAX_EXPAND_DEPTH = 256

/** What the compile of a called fragment depended on, apart from the carried state. */
interface ExpansionTrace {
  /** The fragment and all that it calls, directly or not. */
  reached: Set<string>
  /** The longest chain of calls below it. */
  height: number
  /** The callers that it calls again. Those calls were cut, and would not be where these are not open. */
  cutCallers: Set<string>
  hitDepthLimit: boolean
}

interface Expansion extends ExpansionTrace {
  depth: number
  nodes: OPNode[]
  changesPerformanceState: boolean
}

interface ExpandingContext extends ChapterCompileContext {
  /**
   * The lists of one root compile, by fragment and carried state. Branches that meet again share them; compiled anew
   * for each way there, a story would double in size with every choice.
   */
  expansions?: Map<string, Expansion[]>
  /** The calls of one root compile that were cut. Rooms that all lead to each other cut each a thousand times. */
  reportedCuts?: Set<string>
  /** Of the innermost expansion under way. */
  trace?: ExpansionTrace
}

/** Opens the stack with the fragment being compiled, so that one that calls itself is caught at once. */
export function withRootFragmentStack(blocks: readonly ChapterBlock[], context: ExpandingContext): ExpandingContext {
  const { expansions = new Map(), reportedCuts = new Set() } = context
  if (context.fragmentStack?.length) return { ...context, expansions, reportedCuts }
  const rootId = context.currentFragmentId ?? context.fragments?.find((fragment) => fragment.blocks === blocks)?.id
  return { ...context, expansions, reportedCuts, fragmentStack: rootId === undefined ? [] : [rootId] }
}

export function findFragment(context: ChapterCompileContext | undefined, id: string): ChapterFragment | undefined {
  return id ? context?.fragments?.find((fragment) => fragment.id === id) : undefined
}

/** Nothing when the fragment is already being expanded. */
export function createNestedFragmentContext(
  context: ExpandingContext,
  fragmentId: string,
  sourceLabel: string,
): ChapterCompileContext | undefined {
  const { fragmentStack = [], expandDepth = 0, performanceCarry, reportedCuts } = context
  const openAt = fragmentStack.indexOf(fragmentId)
  if (openAt >= 0) {
    const path = [...fragmentStack.slice(openAt), fragmentId].join(' -> ')
    const cut = JSON.stringify([fragmentStack.at(-1), sourceLabel, fragmentId])
    if (!reportedCuts?.has(cut)) log.warn(`Fragment 循环引用已截断: ${path}。来源: ${sourceLabel}。`)
    reportedCuts?.add(cut)
    return undefined
  }
  return {
    ...context,
    expandDepth: expandDepth + 1,
    fragmentStack: [...fragmentStack, fragmentId],
    currentFragmentId: fragmentId,
    performanceCarry: forkPerformanceCarry(performanceCarry),
    controlFlowForcedArms: undefined,
  }
}

/** The operations of a called fragment; none when the call is cut. Other callers may hold the same list. */
export function expandFragment(
  fragment: ChapterFragment,
  sourceLabel: string,
  compile: BlockCompiler,
  context: ExpandingContext = {},
): OPNode[] {
  const { expansions, trace, performanceCarry } = context
  const nested = createNestedFragmentContext(context, fragment.id, sourceLabel)
  if (!nested) {
    trace?.cutCallers.add(fragment.id)
    return []
  }

  const variants = expansions ? getOrCreate(expansions, expansionKey(fragment, performanceCarry), () => []) : []
  const known = variants.find((variant) => fitsInto(variant, context))
  const expansion = known ?? compileExpansion(fragment, nested, compile)
  if (!known) variants.push(expansion)

  if (expansion.changesPerformanceState) markDiverged(performanceCarry)
  if (trace) {
    for (const id of expansion.reached) trace.reached.add(id)
    trace.height = Math.max(trace.height, expansion.height + 1)
    for (const id of expansion.cutCallers) trace.cutCallers.add(id)
    trace.hitDepthLimit ||= expansion.hitDepthLimit
  }
  return expansion.nodes
}

function expansionKey(fragment: ChapterFragment, carry: PerformanceCarry | undefined): string {
  return JSON.stringify([fragment.id, carry?.touched, carry && snapshotPerformanceCarry(carry)])
}

/** Whether a fresh compile at this place would cut the same calls, and no others. */
function fitsInto(known: Expansion, { fragmentStack = [], expandDepth = 0 }: ChapterCompileContext): boolean {
  const depth = expandDepth + 1
  const fitsDepth = known.hitDepthLimit ? depth === known.depth : depth + known.height < MAX_EXPAND_DEPTH
  if (!fitsDepth || fragmentStack.some((id) => known.reached.has(id))) return false
  return [...known.cutCallers].every((id) => fragmentStack.includes(id))
}

function compileExpansion(fragment: ChapterFragment, nested: ChapterCompileContext, compile: BlockCompiler): Expansion {
  const depth = nested.expandDepth ?? 0
  const trace: ExpansionTrace = {
    reached: new Set([fragment.id]),
    height: 0,
    cutCallers: new Set(),
    hitDepthLimit: depth >= MAX_EXPAND_DEPTH,
  }
  // A carry of its own between the fragment's and the caller's is marked by this compile alone.
  const witness = nested.performanceCarry
  const traced: ExpandingContext = { ...nested, trace, performanceCarry: forkPerformanceCarry(witness) }
  const nodes = compile(fragment.blocks ?? [], traced).opNodes
  // A call back to this fragment is cut whoever calls it.
  trace.cutCallers.delete(fragment.id)
  return { ...trace, depth, nodes, changesPerformanceState: witness?.nestedDiverged === true }
}

function markDiverged(carry: PerformanceCarry | undefined): void {
  for (let marked = carry; marked; marked = marked.parent) marked.nestedDiverged = true
}
