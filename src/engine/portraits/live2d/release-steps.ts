import { attempt } from '@engine/base/errors'
import { log } from './log'

/** Tries every step, then throws the first failure. */
export function runAllReleaseSteps(...steps: (() => void)[]): void {
  const failures: unknown[] = []
  for (const step of steps) attempt(step, (error) => failures.push(error))
  if (failures.length > 0) throw failures[0]
}

/** For the clean-up after a failed load, whose own failure must not hide the first. */
export function releaseAfterLoadFailure(...steps: (() => void)[]): void {
  attempt(
    () => runAllReleaseSteps(...steps),
    (error) => log.warn('Failed to release model after load failure', error),
  )
}
