import { getOrCreate } from '@engine/base/maps'
import type { Decision, ScriptRuntimeFrame } from '@engine/types/scripting'

/** Names one place at which a question is met: the same question in a fragment called twice has two. */
export function visitKey(mainCursor: number, frames: readonly ScriptRuntimeFrame[], questionId: string): string {
  const path = frames.map((frame) => (frame.kind === 'schedule' ? `${frame.phase}${frame.cycle}` : frame.cursorIndex))
  return [mainCursor, ...path, questionId].join('/')
}

/**
 * What was decided at each visit of a choice, condition or input. The history keeps only the last answer of each, with
 * which a load would send an earlier visit down the wrong arm. A place has several visits when one node loops.
 */
export class DecisionVisits {
  private visits = new Map<string, Decision[]>()
  private readonly recalledCounts = new Map<string, number>()

  record(key: string, decision: Decision): void {
    getOrCreate(this.visits, key, () => []).push(decision)
  }

  /** Returns the decisions of a place one after another, and then nothing. */
  recall(key: string): Decision | undefined {
    const count = this.recalledCounts.get(key) ?? 0
    this.recalledCounts.set(key, count + 1)
    return this.visits.get(key)?.[count]
  }

  /** Absent while nothing has been decided. */
  toSaved(): Record<string, Decision[]> | undefined {
    return this.visits.size > 0 ? structuredClone(Object.fromEntries(this.visits)) : undefined
  }

  reset(saved: Record<string, Decision[]> = {}): void {
    this.visits = new Map(Object.entries(structuredClone(saved)))
    this.recalledCounts.clear()
  }
}
