import type { PerformanceCuePlan } from './cue-plan'

/** One child of the list that, applied instantly in order, leaves the stage as the segment would at a given time. */
export interface PerformanceTerminalStep {
  cueIndex: number
  phase: 'body' | 'wrapUp'
  nodeIndex: number
  time: number
  /** Shows a page of paragraphs at once as it stands at this paragraph. */
  paragraphIndex?: number
}

export interface PerformanceTerminalOptions {
  /** Milliseconds; absent means the end. */
  until?: number
  /** Whether what happens exactly at `until` counts. True when absent. */
  inclusive?: boolean
  /** Children that have run already. */
  executed?: ReadonlySet<number>
}

export function buildPerformanceTerminalSteps(
  plans: readonly PerformanceCuePlan[],
  { until = Infinity, inclusive = true, executed }: PerformanceTerminalOptions = {},
): PerformanceTerminalStep[] {
  const isWithin = (time: number) => (inclusive ? time <= until : time < until)
  const steps: PerformanceTerminalStep[] = []
  for (const { index, start, bodyIndices, releases } of plans) {
    if (!isWithin(start)) continue
    add(index, 'body', start, bodyIndices)
    for (const { time, wrapUpIndices } of releases) {
      if (isWithin(time)) add(index, 'wrapUp', time, wrapUpIndices)
    }
  }
  return steps.sort(
    (first, second) =>
      first.time - second.time || first.cueIndex - second.cueIndex || phaseOrder(first) - phaseOrder(second),
  )

  function add(cueIndex: number, phase: PerformanceTerminalStep['phase'], time: number, children: readonly number[]) {
    for (const nodeIndex of children) {
      if (!executed?.has(nodeIndex)) steps.push({ cueIndex, phase, nodeIndex, time })
    }
  }
}

const phaseOrder = ({ phase }: PerformanceTerminalStep) => (phase === 'body' ? 0 : 1)
