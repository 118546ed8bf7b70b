import { createLogger } from '@engine/base/log'
import type { OpBlockSource } from '@engine/types/operation'
import { describePlace } from './describe-place'

const log = createLogger()

/**
 * Does work whose failure must not end the story. Never rejects, so it may be left running. With a `source` the message
 * ends in its place.
 */
export async function logFailure(message: string, work: () => unknown, source?: OpBlockSource): Promise<void> {
  try {
    await work()
  } catch (error) {
    log.error(message + describePlace(source), error)
  }
}
