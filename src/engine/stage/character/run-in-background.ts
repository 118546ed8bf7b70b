import { log } from './log'

/** For a task the script does not wait for: its failure must not go unseen. */
export function runInBackground(task: Promise<unknown>, failureMessage: string): void {
  task.catch((error: unknown) => log.warn(failureMessage, error))
}
