import { isObject } from '@engine/base/records'

/** A cancellation, not a failure. It carries the platform's name for one, so that one test recognises both. */
export class ScriptingRunAbortError extends Error {
  override readonly name = 'AbortError'
}

export function isAbortError(error: unknown): boolean {
  return isObject(error) && 'name' in error && error.name === 'AbortError'
}

/** Thrown by a replayed choice to make the seek stop there and let the player decide. */
export class OPBranchWaitForDecisionError extends Error {
  override readonly name = 'OPBranchWaitForDecisionError'

  constructor(readonly branchId: string) {
    super(`Branch ${branchId} is waiting for a decision`)
  }
}
