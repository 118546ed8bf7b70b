import type { ChapterFlowOption, ScheduleDecision } from '@engine/types/schedule'

/** One arrival at a node. No two arrivals of a walk have the same `visit`. */
export interface FlowVisit {
  nodeId: string
  visit: number
}

export interface FlowChoiceRequest extends FlowVisit {
  options: ChapterFlowOption[]
  signal: AbortSignal
}

export interface FlowExtensionRequest {
  nodeId: string
  strategyTarget: string
  chapterIds: string[]
  schedulerId?: string
  cycle: number
  lastCompletedChapterId: string | null
  signal: AbortSignal
}

/** What a walk needs of the world around it. */
export interface ChapterFlowHost {
  readVariable(name: string): unknown
  setVariable(name: string, value: unknown): void
  evaluateCode(expression: string): boolean | Promise<boolean>
  /** Returns the id of the chosen option. */
  choose(request: FlowChoiceRequest): Promise<string>
  resolveExtension?(request: FlowExtensionRequest): Promise<ScheduleDecision>
  /** The result that a condition or code node is to take instead of evaluating, such as in a replay. */
  recallResult?(at: FlowVisit): boolean | undefined
  /** Told every result that a condition or code node has evaluated. */
  recordResult?(at: FlowVisit, result: boolean): void
}
