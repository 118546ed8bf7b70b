import { createLogger } from '@engine/base/log'
import { forkPerformanceCarry, snapshotPerformanceCarry } from '@engine/content/performance/carry'
import { isPerformanceStateBlock } from '@engine/content/performance/state-patch'
import type { ChapterBlock, ChapterCompileContext, ChapterFragment, CompileSteps } from '@engine/types/chapter'
import type { OPNode } from '@engine/types/operation'
import type { PerformanceCarry } from '@engine/types/performance'

const log = createLogger('[convertBlocksToOPNodes]')

/** Every fragment is compiled once for each state it is reached in, so this only bounds time and memory. */
export const MAX_EXPAND_DEPTH = 5000

/** The one list of a fragment under one carried state. It holds itself where the fragments that it calls lead back. */
interface Expansion {
  /** Filled when the fragment has been compiled. */
  nodes: OPNode[]
  isCompiled: boolean
  /** Between the fragment's carry and its first caller's, so that it is marked by what the fragment does. */
  witness: PerformanceCarry | undefined
  called: Set<Expansion>
}

/** What all the lists of one root compile share. */
class RootCompile {
  /** By fragment and carried state. Compiled anew for each way there, a story would double in size with every choice. */
  readonly expansions = new Map<string, Expansion>()
  readonly reportedCalls = new Set<string>()
  private readonly setsPerformanceState: boolean

  /** `path` holds the fragments being compiled, the innermost last. */
  constructor(
    readonly path: string[],
    fragments: readonly ChapterFragment[] = [],
  ) {
    this.setsPerformanceState = fragments.some(({ blocks }) =>
      blocks?.some(({ type, props }) => type === 'portraitStyleRule' && isPerformanceStateBlock(props)),
    )
  }

  /** Whether the call may change the carried state. What is still being compiled may yet do so. */
  mayChangeState(called: Expansion): boolean {
    const reached = new Set(this.setsPerformanceState ? [called] : [])
    for (const { isCompiled, witness, called: further } of reached) {
      if (!isCompiled || witness?.nestedDiverged) return true
      for (const expansion of further) reached.add(expansion)
    }
    return false
  }
}

interface ExpandingContext extends ChapterCompileContext {
  root: RootCompile
  /** The innermost expansion under way. */
  caller?: Expansion
}

/** Opens the stack with the fragment being compiled, so that one that calls itself is caught at once. */
export function withRootFragmentStack(
  blocks: readonly ChapterBlock[],
  context: ChapterCompileContext | ExpandingContext,
): ExpandingContext {
  if ('root' in context) return context
  const { fragments } = context
  const rootId = context.currentFragmentId ?? fragments?.find((fragment) => fragment.blocks === blocks)?.id
  const ofRoot = rootId === undefined ? [] : [rootId]
  const fragmentStack = context.fragmentStack?.length ? context.fragmentStack : ofRoot
  return { ...context, fragmentStack, root: new RootCompile([...fragmentStack], fragments) }
}

/** The fragment that the blocks being compiled belong to. */
export function sourceFragmentIdOf(context: ChapterCompileContext | undefined): string | undefined {
  return context?.currentFragmentId ?? context?.fragmentStack?.at(-1)
}

export function findFragment(context: ChapterCompileContext | undefined, id: string): ChapterFragment | undefined {
  return id ? context?.fragments?.find((fragment) => fragment.id === id) : undefined
}

/**
 * The operations of a called fragment, or undefined when it has none. Other callers may hold the same list, and it may
 * still be empty: where fragments call each other, the story cuts the call back when it gets there.
 */
export function* expandFragment(
  fragment: ChapterFragment,
  sourceLabel: string,
  given: ChapterCompileContext = {},
): CompileSteps<OPNode[] | undefined> {
  const context = withRootFragmentStack([], given)
  const { root, caller, performanceCarry, fragmentStack, currentFragmentId } = context
  if (root.path.includes(fragment.id)) reportCallBack(root, fragment.id, sourceLabel)
  // These play wherever the list does.
  if (fragment.id === currentFragmentId || fragmentStack?.includes(fragment.id)) return undefined

  const key = JSON.stringify([
    fragment.id,
    performanceCarry?.touched,
    performanceCarry && snapshotPerformanceCarry(performanceCarry),
  ])
  const expansion = root.expansions.get(key) ?? (yield* compileExpansion(fragment, key, context))
  caller?.called.add(expansion)
  // The callers further out ask for themselves.
  if (root.mayChangeState(expansion)) markDiverged(performanceCarry, caller?.witness)
  return expansion.isCompiled && expansion.nodes.length === 0 ? undefined : expansion.nodes
}

function reportCallBack({ path, reportedCalls }: RootCompile, fragmentId: string, sourceLabel: string): void {
  const call = JSON.stringify([path.at(-1), sourceLabel, fragmentId])
  if (reportedCalls.has(call)) return
  reportedCalls.add(call)
  const cycle = [...path.slice(path.indexOf(fragmentId)), fragmentId].join(' -> ')
  log.warn(`Fragment 循环引用已截断: ${cycle}。来源: ${sourceLabel}。`)
}

function* compileExpansion(fragment: ChapterFragment, key: string, context: ExpandingContext): CompileSteps<Expansion> {
  const { root, expandDepth = 0 } = context
  const witness = forkPerformanceCarry(context.performanceCarry)
  const expansion: Expansion = { nodes: [], isCompiled: false, witness, called: new Set() }
  root.expansions.set(key, expansion)
  root.path.push(fragment.id)
  const nested: ExpandingContext = {
    ...context,
    caller: expansion,
    expandDepth: expandDepth + 1,
    currentFragmentId: fragment.id,
    performanceCarry: forkPerformanceCarry(witness),
    controlFlowForcedArms: undefined,
  }
  const { opNodes } = yield { blocks: fragment.blocks ?? [], context: nested }
  root.path.pop()
  for (const node of opNodes) expansion.nodes.push(node)
  expansion.isCompiled = true
  return expansion
}

function markDiverged(carry: PerformanceCarry | undefined, end: PerformanceCarry | undefined): void {
  for (let marked = carry; marked && marked !== end; marked = marked.parent) marked.nestedDiverged = true
}
