import { createLogger } from '@engine/base/log'

const log = createLogger()

/** Does work whose failure must not end the story. Never rejects, so it may be left running. */
export async function logFailure(message: string, work: () => unknown): Promise<void> {
  try {
    await work()
  } catch (error) {
    log.error(message, error)
  }
}
