import { createLogger } from '@engine/base/log'

const log = createLogger('[镜头]')

export const FAILED_RETRY_MS = 3000

/** Code that is fetched on first use. After a failure a later request tries again, but not one of every frame. */
export class LensCode<Code> {
  private loading?: Promise<void>
  private failedAtMs = -Infinity

  constructor(
    private readonly source: {
      fetch(): Promise<Code>
      onArrival(code: Code): void
      failureMessage: string
    },
  ) {}

  request(): void {
    if (!this.loading && performance.now() - this.failedAtMs > FAILED_RETRY_MS) this.loading = this.load()
  }

  /** Never rejects. Returns undefined while the code has not been asked for. */
  whenLoaded(): Promise<void> | undefined {
    return this.loading
  }

  private async load(): Promise<void> {
    const { fetch, onArrival, failureMessage } = this.source
    try {
      onArrival(await fetch())
    } catch (error) {
      log.error(failureMessage, error)
      this.failedAtMs = performance.now()
      this.loading = undefined
    }
  }
}
