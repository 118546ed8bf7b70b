import type { ExtensionModuleClass, ExtensionRecord } from './extension'
import type { ScheduleFrame } from './scripting'

interface ChapterFlowNodeBase {
  /** Edges, states and saves refer to it. */
  id: string
  /** Position on the editor's canvas. */
  x: number
  y: number
}

export type ChapterFlowOperator = 'eq' | 'neq' | 'gt' | 'gte' | 'lt' | 'lte' | 'contains' | 'truthy' | 'falsy'

export interface ChapterFlowCondition {
  variable: string
  operator: ChapterFlowOperator
  value: unknown
}

export interface ChapterFlowOption {
  /** Also the id of the option's output port. */
  id: string
  text: string
}

export type ChapterFlowNode = ChapterFlowNodeBase &
  (
    | { kind: 'start' }
    | { kind: 'end' }
    | { kind: 'chapter'; chapterId: string }
    | { kind: 'extension'; strategyTarget: string; chapterIds: string[]; schedulerId?: string }
    | { kind: 'condition'; logic: 'and' | 'or'; conditions: ChapterFlowCondition[] }
    | { kind: 'code'; expression: string }
    | { kind: 'set'; variable: string; value: unknown }
    | { kind: 'choice'; options: ChapterFlowOption[] }
  )

export type ChapterFlowNodeOf<Kind extends ChapterFlowNode['kind']> = Extract<ChapterFlowNode, { kind: Kind }>

export interface ChapterFlowEdge {
  id: string
  source: string
  port: string
  target: string
}

export interface ChapterFlowGroup {
  id: string
  name: string
  nodeIds: string[]
  collapsed: boolean
  x: number
  y: number
}

export interface ChapterFlowLayoutPreset {
  id: string
  name: string
  positions: { nodeId: string; x: number; y: number }[]
  groupPositions?: { groupId: string; x: number; y: number; collapsed: boolean }[]
}

export interface ChapterFlowGraph {
  version: 1
  nodes: ChapterFlowNode[]
  edges: ChapterFlowEdge[]
  groups?: ChapterFlowGroup[]
  layoutPresets?: ChapterFlowLayoutPreset[]
  /** Marks a graph that took over an extension's schedule, so that saves of that schedule still load. */
  legacyExtension?: { nodeId: string; strategyTarget: string; entryChapterCount: number }
}

export interface ChapterFlowExtensionState {
  cycle: number
  /** Null exactly while `cycle` is 0. */
  lastCompletedChapterId: string | null
  activeChapterId?: string
}

export interface ChapterFlowPendingChoice {
  nodeId: string
  visit: number
  options: ChapterFlowOption[]
  selectedOptionId?: string
}

/** The position of a walk through a graph; saved with its schedule frame. */
export interface ChapterFlowState {
  version: 1
  graphSignature: string
  nodeId: string
  visit: number
  phase: 'ready' | 'choice' | 'chapter' | 'ended'
  extensionStates?: Record<string, ChapterFlowExtensionState>
  pendingChoice?: ChapterFlowPendingChoice
}

export interface ScheduleChapter {
  id: string
  name: string
  disabled?: boolean
}

export interface ScheduleNodeData {
  /** A saved frame is restored only into a schedule with the same id. */
  schedulerId: string
  chapters: ScheduleChapter[]
  /** Any type but "linear" and "graph" names the extension strategy `target` ("extension id/strategy id"). */
  strategy: { type: string; target?: string }
  graph?: ChapterFlowGraph
  /** Runs before every chapter when the schedule runtime has no `beforeChapter`. */
  preprocessingChapterId?: string
}

export interface ScheduleStrategyInput {
  schedulerId: string
  chapters: { id: string; name: string; index: number }[]
  activeChapterId: string | null
  lastCompletedChapterId: string | null
  cycle: number
  debugConditions?: unknown
}

/** A strategy may add fields of its own; they reach the debug observer and nothing else. */
export type ScheduleDecision = { kind: 'chapter'; chapterId: string } | { kind: 'end'; reason?: string }

export interface ScheduleDebugObserver {
  onDecision?(record: object): void
  onFlowTransition?(record: object): void
  getConditions?(strategyTarget: string): unknown
}

export interface ScheduleRuntime {
  executeChapter(chapterId: string): Promise<void>
  beforeChapter?(): Promise<void>
  debug?: ScheduleDebugObserver
}

/** Goes on with a schedule after one of its chapters was previewed on its own. */
export interface ScheduleContinuation {
  frame: ScheduleFrame
  completedChapterId: string
  shouldContinue(): boolean
}

export interface ScheduleStrategyEntry {
  extensionId: string
  localId: string
  /** The extension's id and the local id, joined by "/": what a schedule names as its target. */
  globalType: string
  title?: string
  description?: string
  moduleCtor: ExtensionModuleClass
  /** `resolve` is called on a fresh instance of the module class, and should return a `ScheduleDecision`. */
  def: { resolve(context: unknown, input: ScheduleStrategyInput): unknown }
}

export interface StrategyContextScope {
  extensionId: string
  uiId: string | undefined
  record: ExtensionRecord | undefined
  /** Present while a save is being restored: it takes the place of the context's variable writer. */
  writeVariable?: (name: string, value: unknown) => void
}

export interface ScheduleStrategyHostApi {
  /** The strategies of all enabled extensions. */
  list(): Promise<ScheduleStrategyEntry[]>
  /** Plays the schedule until its strategy ends it. */
  run(data: ScheduleNodeData, continuation?: ScheduleContinuation): Promise<void>
}
