import { createDeferred } from '@engine/base/deferred'
import type { SoundState } from './state'

/** Skip mode leaves a line long before this, and its voice need not travel at all. */
const SKIPPED_LINE_MS = 300

/** The line waits for its voice, so the files of later lines give way to it. */
export class VoiceLoad {
  private readonly ended = createDeferred()
  private timer?: ReturnType<typeof setTimeout>
  private hasBegun = false

  constructor(
    private readonly state: SoundState,
    private readonly load: () => void,
  ) {}

  /** Not yet: the line may be skipped. */
  get isHeld(): boolean {
    return !this.hasBegun
  }

  start(): void {
    if (this.state.isSkipping()) this.timer = setTimeout(() => this.begin(), SKIPPED_LINE_MS)
    else this.begin()
  }

  end(): void {
    clearTimeout(this.timer)
    this.ended.resolve()
  }

  private begin(): void {
    this.hasBegun = true
    this.state.giveWayTo(this.ended.promise)
    this.load()
  }
}
