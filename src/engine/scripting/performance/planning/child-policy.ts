import { readRecord } from '@engine/content/read'
import type { OPNode } from '@engine/types/operation'
import { childPartOf } from './child-parts'

/** How a child of a segment runs. A segment never waits for the player, whatever its children would do alone. */
export interface PerformanceChildPolicy {
  /** "dialogue": as a line without the wait for the player. "await": the cue waits for it. "background": nobody does. */
  execution: 'skip' | 'dialogue' | 'await' | 'background'
  /** Why the child is skipped. */
  reason?: string
}

/** Returns how the child may run. A child that would hold the timeline up gets a copy of its data that does not. */
export function preparePerformanceChildOp(node: OPNode, isInBackgroundLoop = false): PerformanceChildPolicy {
  const part = childPartOf(node)
  const data = readRecord(node.data)
  const refusal = typeof part.refusal === 'function' ? part.refusal(data) : part.refusal
  const reason = refusal ?? (isInBackgroundLoop ? part.loopRefusal : undefined)
  if (reason !== undefined) return { execution: 'skip', reason }

  const { execution: given = 'await', withoutWait } = part
  const execution = typeof given === 'function' ? given(data) : given
  if (execution === 'await' && withoutWait) node.data = { ...data, ...withoutWait(data) }
  return { execution }
}
