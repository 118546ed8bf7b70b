import type { OPNode } from './operation'
import type { PerformanceCarry } from './performance'
import type { ManifestDataSource, ManifestVoiceResolver } from './project'

/** Authored properties: mostly texts, so numbers and flags are read tolerantly. */
export type BlockProps = Record<string, unknown>

interface ChapterContentRun {
  type: string
  text?: string
  styles?: Record<string, unknown>
}

export interface ChapterBlock {
  id?: string
  /** The key of the converter table. */
  type: string
  props?: BlockProps
  content?: ChapterContentRun[]
}

export interface ChapterFragment {
  id: string
  name?: string
  blocks: ChapterBlock[]
}

export interface ChapterDocument {
  id: string
  name?: string
  fragments: ChapterFragment[]
  /** As stored; `normalizeChapterFragmentFlow` reads it. */
  fragmentFlow?: unknown
}

export interface ChapterCompileContext {
  /** For messages about its blocks. */
  chapterId?: string
  dataSource?: ManifestDataSource
  voiceResolver?: ManifestVoiceResolver
  /** The fragments that conditions, choices and calls may name. */
  fragments?: readonly ChapterFragment[]
  currentFragmentId?: string
  /** The fragments being expanded, the root first and the current one last. */
  fragmentStack?: readonly string[]
  expandDepth?: number
  /** Fragments that continue one another are compiled with the same carry. */
  performanceCarry?: PerformanceCarry
  /** By the id of a structure's start block, the one arm to compile inline in place of a choice or condition node. */
  controlFlowForcedArms?: ReadonlyMap<string, number>
}

/** The four lists have one entry per input block, unless the depth limit cut the compile off. */
export interface ChapterCompileResult {
  opNodes: OPNode[]
  /** The operation that stands for the block in a seek or preview; -1 when none does and none precedes it. */
  blockLastOpIdx: number[]
  /** The last operation made for the block itself; -1 when it made none. */
  blockLastGeneratedOpIdx: number[]
  /** The block's paragraph inside the merged paragraph operation that shows it. */
  blockParagraphSubIdx: (number | undefined)[]
  /** Milliseconds from the start of the block's performance segment. */
  blockPerformanceTime: (number | undefined)[]
}

/** A character who stays on stage across consecutive dialogue blocks. */
export interface DialogueGroupState {
  engineId: string
  distanceId: string
  positionId: string
  position: string
  positionScale: number
  anchor: string
  expressionName: string
  portraitOnlyDialogueEmitted?: boolean
}

export interface DialogueGroupHolder {
  current?: DialogueGroupState
}

export type BlockCompiler = (blocks: readonly ChapterBlock[], context?: ChapterCompileContext) => ChapterCompileResult

export interface CompileRequest {
  blocks: readonly ChapterBlock[]
  context: ChapterCompileContext | undefined
}

/**
 * Work that needs other lists compiled on its way: it yields each of them and is given the result. Called directly, a
 * long chain of fragments would overflow the call stack.
 */
export type CompileSteps<Result> = Generator<CompileRequest, Result, ChapterCompileResult>

type ConvertedBlock = OPNode | OPNode[] | undefined

export type BlockConverter = (
  block: ChapterBlock,
  context: ChapterCompileContext | undefined,
  dialogueGroup: DialogueGroupHolder,
) => ConvertedBlock | CompileSteps<ConvertedBlock>
