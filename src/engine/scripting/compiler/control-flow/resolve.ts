import { readTrimmed } from '@engine/content/read'
import type { ChapterBlock } from '@engine/types/chapter'
import { isBlockDisabled } from '../block'
import { CONTROL_FLOW_MARKERS, type ControlFlowKind, readConditionElseKind } from './markers'

export interface ControlFlowArm {
  /** "if" is a condition's first arm, which its start marker opens. */
  kind: 'option' | 'if' | 'elseIf' | 'else'
  markerIndex: number
  markerBlockId: string
  bodyStart: number
  /** One past the arm's last block. */
  bodyEnd: number
  disabled: boolean
}

export interface ControlFlowStructure {
  kind: ControlFlowKind
  startIndex: number
  startBlockId: string
  /** Null, like `endBlockId`, when the structure was not closed by a marker of its own. */
  endIndex: number | null
  endBlockId: string | null
  arms: ControlFlowArm[]
  /** One past the blocks between a choice's start and its first option. */
  preambleEnd: number
  disabled: boolean
  depth: number
  /** The arm is null inside a preamble. */
  parent: { structureIndex: number; armIndex: number | null } | null
  lastIndex: number
}

interface ControlFlowPlacement {
  role: 'start' | 'arm' | 'end' | 'member' | 'preamble' | 'outside'
  structureIndex: number
  armIndex: number | null
  depth: number
}

type ControlFlowIssueCode =
  'orphan-arm' | 'arm-after-else' | 'orphan-end' | 'unclosed' | 'preamble-content' | 'no-options' | 'empty-option-text'

interface ControlFlowIssue {
  code: ControlFlowIssueCode
  severity: 'warning' | 'error'
  blockIndex: number
  blockId: string
  structureStartBlockId?: string
}

interface ControlFlowResolution {
  /** In the order of their start markers. */
  structures: ControlFlowStructure[]
  issues: ControlFlowIssue[]
  /** One per block. */
  placements: ControlFlowPlacement[]
}

interface OpenStructure {
  structure: ControlFlowStructure
  structureIndex: number
}

const OUTSIDE: ControlFlowPlacement = Object.freeze({ role: 'outside', structureIndex: -1, armIndex: null, depth: 0 })

/** Finds the choices and conditions of a block list. Misplaced markers are reported and otherwise passed over. */
export function resolveControlFlowStructures(blocks: readonly ChapterBlock[]): ControlFlowResolution {
  return new StructureResolver(blocks).resolve()
}

class StructureResolver {
  private readonly structures: ControlFlowStructure[] = []
  private readonly issues: ControlFlowIssue[] = []
  /** Innermost last. */
  private readonly open: OpenStructure[] = []

  constructor(private readonly blocks: readonly ChapterBlock[]) {}

  resolve(): ControlFlowResolution {
    const placements = this.blocks.map((block, index) => this.placeMarker(block, index) ?? this.placeOrdinaryBlock())
    this.abandonFrom(0, this.blocks.length)
    for (const structure of this.structures) if (structure.kind === 'choice') this.checkChoice(structure)
    return { structures: this.structures, issues: this.issues.sort((a, b) => a.blockIndex - b.blockIndex), placements }
  }

  /** Returns undefined for a block that is no marker, or one that belongs to no structure. */
  private placeMarker(block: ChapterBlock, index: number): ControlFlowPlacement | undefined {
    const marker = CONTROL_FLOW_MARKERS.get(block.type)
    if (!marker) return undefined
    switch (marker.role) {
      case 'start':
        return this.openStructure(marker.kind, block, index)
      case 'arm':
        return this.openArm(marker.kind, block, index)
      case 'end':
        return this.closeStructure(marker.kind, block, index)
    }
  }

  private placeOrdinaryBlock(): ControlFlowPlacement {
    const inner = this.open.at(-1)
    if (!inner) return OUTSIDE
    const armIndex = lastArmIndex(inner.structure)
    const role = armIndex === null ? 'preamble' : 'member'
    return { role, structureIndex: inner.structureIndex, armIndex, depth: inner.structure.depth + 1 }
  }

  private openStructure(kind: ControlFlowKind, block: ChapterBlock, index: number): ControlFlowPlacement {
    const outer = this.open.at(-1)
    const structure: ControlFlowStructure = {
      kind,
      startIndex: index,
      startBlockId: block.id ?? '',
      endIndex: null,
      endBlockId: null,
      arms: kind === 'condition' ? [{ ...createArm('if', block, index), disabled: false }] : [],
      preambleEnd: index + 1,
      disabled: isBlockDisabled(block),
      depth: this.open.length,
      parent: outer ? { structureIndex: outer.structureIndex, armIndex: lastArmIndex(outer.structure) } : null,
      lastIndex: index,
    }
    const opened = { structure, structureIndex: this.structures.length }
    this.structures.push(structure)
    this.open.push(opened)
    return markerPlacement('start', opened)
  }

  private openArm(kind: ControlFlowKind, block: ChapterBlock, index: number): ControlFlowPlacement | undefined {
    const inner = this.open.at(-1)
    if (inner?.structure.kind !== kind) {
      this.report('orphan-arm', index, inner?.structure)
      return undefined
    }
    const { structure } = inner
    closeOpenPart(structure, index)
    if (structure.arms.some((arm) => arm.kind === 'else' && !arm.disabled)) {
      this.report('arm-after-else', index, structure)
    }
    structure.arms.push(createArm(kind === 'choice' ? 'option' : readConditionElseKind(block), block, index))
    return markerPlacement('arm', inner)
  }

  private closeStructure(kind: ControlFlowKind, block: ChapterBlock, index: number): ControlFlowPlacement | undefined {
    const closed = this.open.findLast(({ structure }) => structure.kind === kind)
    if (!closed) {
      this.report('orphan-end', index)
      return undefined
    }
    const { structure } = closed
    this.abandonFrom(structure.depth + 1, index)
    this.open.pop()
    closeOpenPart(structure, index)
    structure.endIndex = index
    structure.endBlockId = block.id ?? ''
    structure.lastIndex = index
    return { ...markerPlacement('end', closed), armIndex: null }
  }

  /** Ends, before the block at `end`, the structures from that depth inwards. None of them met its end marker. */
  private abandonFrom(depth: number, end: number): void {
    for (const { structure } of this.open.splice(depth)) {
      closeOpenPart(structure, end)
      structure.lastIndex = end - 1
      this.report('unclosed', structure.startIndex, structure)
    }
  }

  private checkChoice(choice: ControlFlowStructure): void {
    if (choice.preambleEnd > choice.startIndex + 1) this.report('preamble-content', choice.startIndex + 1, choice)
    if (choice.arms.length === 0) this.report('no-options', choice.startIndex, choice)
    for (const { markerIndex } of choice.arms) {
      if (!readTrimmed(this.blocks[markerIndex]?.props?.text)) this.report('empty-option-text', markerIndex, choice)
    }
  }

  private report(code: ControlFlowIssueCode, blockIndex: number, structure?: ControlFlowStructure): void {
    this.issues.push({
      code,
      severity: code === 'empty-option-text' ? 'warning' : 'error',
      blockIndex,
      blockId: this.blocks[blockIndex]?.id ?? '',
      structureStartBlockId: structure?.startBlockId,
    })
  }
}

function createArm(kind: ControlFlowArm['kind'], marker: ChapterBlock, markerIndex: number): ControlFlowArm {
  const bodyStart = markerIndex + 1
  const disabled = isBlockDisabled(marker)
  return { kind, markerIndex, markerBlockId: marker.id ?? '', bodyStart, bodyEnd: bodyStart, disabled }
}

function closeOpenPart(structure: ControlFlowStructure, end: number): void {
  const arm = structure.arms.at(-1)
  if (arm) arm.bodyEnd = end
  else structure.preambleEnd = end
}

function lastArmIndex({ arms }: ControlFlowStructure): number | null {
  return arms.length > 0 ? arms.length - 1 : null
}

function markerPlacement(role: 'start' | 'arm' | 'end', open: OpenStructure): ControlFlowPlacement {
  const { structure, structureIndex } = open
  return { role, structureIndex, armIndex: lastArmIndex(structure), depth: structure.depth }
}
