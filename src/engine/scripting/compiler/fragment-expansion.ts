import { createLogger } from '@engine/base/log'
import { getOrCreate } from '@engine/base/maps'
import { forkPerformanceCarry, snapshotPerformanceCarry } from '@engine/content/performance/carry'
import type { ChapterBlock, ChapterCompileContext, ChapterFragment, CompileSteps } from '@engine/types/chapter'
import type { OPNode } from '@engine/types/operation'
import type { PerformanceCarry } from '@engine/types/performance'

const log = createLogger('[convertBlocksToOPNodes]')

/** Cycles are cut by name, so this only bounds time and memory. A story may well chain several hundred choices. */
export const MAX_EXPAND_DEPTH = 2000

/** A bit for each fragment: long chains join and compare these sets at every link. */
type FragmentSet = bigint

/** What the compile of a called fragment depended on, apart from the carried state. */
interface ExpansionTrace {
  /** The fragment and all that it calls, directly or not. */
  reached: FragmentSet
  /** The longest chain of calls below it. */
  height: number
  /** The callers that it calls again. Those calls were cut, and would not be where these are not open. */
  cutCallers: FragmentSet
  hitDepthLimit: boolean
}

interface Expansion extends ExpansionTrace {
  depth: number
  nodes: OPNode[]
  changesPerformanceState: boolean
}

/** What all the lists of one root compile share. */
class RootCompile {
  /**
   * By fragment and carried state. Branches that meet again share their lists; compiled anew for each way there, a story
   * would double in size with every choice.
   */
  readonly expansions = new Map<string, Expansion[]>()
  /** Rooms that all lead to each other cut each call a thousand times. */
  readonly reportedCuts = new Set<string>()
  private readonly members = new Map<string, FragmentSet>()

  setOf(fragmentId: string): FragmentSet {
    return getOrCreate(this.members, fragmentId, () => 1n << BigInt(this.members.size))
  }
}

interface ExpandingContext extends ChapterCompileContext {
  root: RootCompile
  fragmentStack: readonly string[]
  /** The members of `fragmentStack`. */
  open: FragmentSet
  /** Of the innermost expansion under way. */
  trace?: ExpansionTrace
}

/** Opens the stack with the fragment being compiled, so that one that calls itself is caught at once. */
export function withRootFragmentStack(
  blocks: readonly ChapterBlock[],
  context: ChapterCompileContext | ExpandingContext,
): ExpandingContext {
  if ('root' in context) return context
  const rootId = context.currentFragmentId ?? context.fragments?.find((fragment) => fragment.blocks === blocks)?.id
  const ofRoot = rootId === undefined ? [] : [rootId]
  const fragmentStack = context.fragmentStack?.length ? context.fragmentStack : ofRoot
  const root = new RootCompile()
  return { ...context, fragmentStack, root, open: fragmentStack.reduce((open, id) => open | root.setOf(id), 0n) }
}

export function findFragment(context: ChapterCompileContext | undefined, id: string): ChapterFragment | undefined {
  return id ? context?.fragments?.find((fragment) => fragment.id === id) : undefined
}

/** Returns undefined when the fragment is already being expanded. */
function createNestedFragmentContext(
  context: ExpandingContext,
  fragmentId: string,
  sourceLabel: string,
): ExpandingContext | undefined {
  const { fragmentStack, open, root, expandDepth = 0, performanceCarry } = context
  const member = root.setOf(fragmentId)
  if (open & member) {
    const path = [...fragmentStack.slice(fragmentStack.indexOf(fragmentId)), fragmentId].join(' -> ')
    const cut = JSON.stringify([fragmentStack.at(-1), sourceLabel, fragmentId])
    if (!root.reportedCuts.has(cut)) log.warn(`Fragment 循环引用已截断: ${path}。来源: ${sourceLabel}。`)
    root.reportedCuts.add(cut)
    return undefined
  }
  return {
    ...context,
    expandDepth: expandDepth + 1,
    fragmentStack: [...fragmentStack, fragmentId],
    open: open | member,
    currentFragmentId: fragmentId,
    performanceCarry: forkPerformanceCarry(performanceCarry),
    controlFlowForcedArms: undefined,
  }
}

/** The operations of a called fragment; none when the call is cut. Other callers may hold the same list. */
export function* expandFragment(
  fragment: ChapterFragment,
  sourceLabel: string,
  given: ChapterCompileContext = {},
): CompileSteps<OPNode[]> {
  const context = withRootFragmentStack([], given)
  const { root, trace, performanceCarry } = context
  const nested = createNestedFragmentContext(context, fragment.id, sourceLabel)
  if (!nested) {
    if (trace) trace.cutCallers |= root.setOf(fragment.id)
    return []
  }

  const variants = getOrCreate(root.expansions, expansionKey(fragment, performanceCarry), () => [])
  const known = variants.find((variant) => fitsInto(variant, context))
  const expansion = known ?? (yield* compileExpansion(fragment, nested))
  if (!known) variants.push(expansion)

  if (expansion.changesPerformanceState) markDiverged(performanceCarry)
  if (trace) {
    trace.reached |= expansion.reached
    trace.height = Math.max(trace.height, expansion.height + 1)
    trace.cutCallers |= expansion.cutCallers
    trace.hitDepthLimit ||= expansion.hitDepthLimit
  }
  return expansion.nodes
}

function expansionKey(fragment: ChapterFragment, carry: PerformanceCarry | undefined): string {
  return JSON.stringify([fragment.id, carry?.touched, carry && snapshotPerformanceCarry(carry)])
}

/** Whether a fresh compile at this place would cut the same calls, and no others. */
function fitsInto(known: Expansion, { open, expandDepth = 0 }: ExpandingContext): boolean {
  const depth = expandDepth + 1
  const fitsDepth = known.hitDepthLimit ? depth === known.depth : depth + known.height < MAX_EXPAND_DEPTH
  return fitsDepth && (known.reached & open) === 0n && (known.cutCallers & ~open) === 0n
}

function* compileExpansion(fragment: ChapterFragment, nested: ExpandingContext): CompileSteps<Expansion> {
  const depth = nested.expandDepth ?? 0
  const member = nested.root.setOf(fragment.id)
  const trace: ExpansionTrace = {
    reached: member,
    height: 0,
    cutCallers: 0n,
    hitDepthLimit: depth >= MAX_EXPAND_DEPTH,
  }
  // A carry of its own between the fragment's and the caller's is marked by this compile alone.
  const witness = nested.performanceCarry
  const context: ExpandingContext = { ...nested, trace, performanceCarry: forkPerformanceCarry(witness) }
  const { opNodes: nodes } = yield { blocks: fragment.blocks ?? [], context }
  // A call back to this fragment is cut whoever calls it.
  trace.cutCallers &= ~member
  return { ...trace, depth, nodes, changesPerformanceState: witness?.nestedDiverged === true }
}

function markDiverged(carry: PerformanceCarry | undefined): void {
  for (let marked = carry; marked; marked = marked.parent) marked.nestedDiverged = true
}
