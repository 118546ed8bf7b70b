import { readList, readText, readTrimmed } from '@engine/content/read'
import type { ChapterBlock, ChapterCompileContext } from '@engine/types/chapter'
import type { VariablePersistence } from '@engine/types/variables'
import { ASSIGN_OPS, normalizeVarOp } from '../props'

interface AccumulationOptions {
  /** The current name of a variable that may have been renamed. */
  resolveVariableName?(name: string): string
  getVariableScope(name: string): VariablePersistence
}

export interface PerformanceAccumulationTracker {
  /** The variable as the block writes it, when the block must not run inside a segment. */
  check(block: ChapterBlock): string | null
}

/** What a value was made from: the variables it copies, and those it was worked out from. */
type Lineage = ReadonlyMap<string, 'copy' | 'derived'>

const COMPOUND_OPS: ReadonlySet<string> = new Set(ASSIGN_OPS.filter((op) => op !== '='))

/** Loading a save plays a segment again but leaves these variables as they are. */
function isPerformanceNonRollbackVariableScope(scope: VariablePersistence): boolean {
  return scope !== 'slot'
}

/** Finds the blocks of one segment that would count twice after a load: a variable made from its own earlier value. */
function createPerformanceAccumulationTracker({
  resolveVariableName = (name) => name,
  getVariableScope,
}: AccumulationOptions): PerformanceAccumulationTracker {
  const assigned = new Map<string, Lineage>()

  const survivesLoading = (name: string) => isPerformanceNonRollbackVariableScope(getVariableScope(name))
  const lineageOf = (name: string): Lineage => {
    const lineage = new Map<string, 'copy' | 'derived'>()
    if (survivesLoading(name)) lineage.set(name, 'copy')
    for (const [source, mark] of assigned.get(name) ?? []) if (source !== name) lineage.set(source, mark)
    return lineage
  }
  const operandLineage = (kind: string, variable: string): Lineage => {
    const name = variable.trim()
    return kind === 'var' && name ? lineageOf(resolveVariableName(name)) : new Map()
  }

  return {
    check(block) {
      if (block.type !== 'setver') return null
      const written = readText(block.props?.key)
      const varOp = normalizeVarOp(block.props)
      const key = readTrimmed(written)
      if (!key) return null

      const target = resolveVariableName(key)
      const first = operandLineage(varOp.aKind, varOp.aVar)
      const second = operandLineage(varOp.bKind, varOp.bVar)
      const lineage = COMPOUND_OPS.has(varOp.op)
        ? derived(lineageOf(target), first)
        : varOp.bKind === 'none'
          ? first
          : derived(first, second)

      if (lineage.size > 0) assigned.set(target, lineage)
      else assigned.delete(target)
      return survivesLoading(target) && lineage.get(target) === 'derived' ? written : null
    },
  }
}

function derived(...lineages: Lineage[]): Lineage {
  return new Map(lineages.flatMap((lineage) => [...lineage.keys()]).map((name) => [name, 'derived']))
}

/** Knows the variables as the project declares them, which it reads only for a segment that assigns one. */
export function createNonRollbackAccumulationTracker(
  context: ChapterCompileContext | undefined,
): PerformanceAccumulationTracker {
  let tracker: PerformanceAccumulationTracker | undefined
  return {
    check(block) {
      if (block.type !== 'setver') return null
      tracker ??= createPerformanceAccumulationTracker(readDeclarations(context))
      return tracker.check(block)
    },
  }
}

function readDeclarations(context: ChapterCompileContext | undefined): AccumulationOptions {
  const declarations = context?.dataSource?.getVariableDeclarations?.() ?? []
  const byName = new Map(declarations.map((declaration) => [declaration.name, declaration]))
  const currentNames = new Map(
    declarations.flatMap(({ name, legacyNames }) => readList(legacyNames).map((former) => [former, name] as const)),
  )
  return {
    resolveVariableName: (name) => (byName.has(name) ? name : (currentNames.get(name) ?? name)),
    getVariableScope: (name) => byName.get(name)?.persistence ?? 'slot',
  }
}
