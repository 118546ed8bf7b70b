import { createDeferred, type Deferred } from '@engine/base/deferred'
import type { PerformanceClock } from '@engine/base/performance-clock'
import type { PerformanceCameraTag } from '@engine/types/operation'
import type { TypewriterCamera } from '@engine/types/text-reveal'
import type { PerformanceCuePlan } from '../planning/cue-plan'
import { withinClockTime } from './clock-wait'

interface AwaitedTag extends PerformanceCameraTag {
  reached: Deferred<void>
  isReached: boolean
}

/** Holds the camera tags of a segment's lines back until the text comes to them, for as long as their cues have room. */
export class CameraTagPacer {
  private readonly tags = new Map<PerformanceCuePlan, AwaitedTag>()

  constructor(
    plans: readonly PerformanceCuePlan[],
    private readonly timeline: { clock: PerformanceClock; origin: number; signal: AbortSignal },
    private readonly runSignal: AbortSignal,
  ) {
    for (const plan of plans) {
      const tag = plan.cue.cameraTag
      if (tag) this.tags.set(plan, { ...tag, reached: createDeferred(), isReached: false })
    }
  }

  /** Runs at once what belongs to no tag, and all that is left when the segment is cut short. */
  whenDue(plan: PerformanceCuePlan, runChild: () => unknown): unknown {
    const tag = this.tags.get(plan)
    return tag ? this.runTag(tag, plan.end, runChild) : runChild()
  }

  private async runTag({ reached }: AwaitedTag, end: number, runChild: () => unknown): Promise<void> {
    const { clock, origin } = this.timeline
    await withinClockTime(reached.promise, Math.max(0, origin + end - clock.now()), this.timeline)
    if (!this.runSignal.aborted) await runChild()
  }

  /** What the line tells of its tags. The camera itself is moved by their cues. */
  cameraOf(line: number): TypewriterCamera {
    const tags = [...this.tags.values()].filter((tag) => tag.line === line)
    let hold: Deferred<void> | undefined
    return {
      trigger: async (key, immediate) => {
        const tag = tags.find((each) => each.key === key && !each.isReached)
        if (!tag) return
        tag.isReached = true
        tag.reached.resolve()
        if (immediate) return
        hold = createDeferred()
        await withinClockTime(hold.promise, tag.holdMs, this.timeline)
      },
      finish: () => hold?.resolve(),
    }
  }
}
