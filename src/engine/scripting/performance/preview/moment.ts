import { type OPNode, OPType } from '@engine/types/operation'
import { OPPlaySound } from '../../operations/sound/play-sound'
import type { PerformanceCuePlan } from '../planning/cue-plan'
import type { SegmentContent } from '../segment-content'

/** A place on a segment's timeline. */
export interface PreviewMoment {
  time: number
  /** A held picture includes what begins exactly then; a playing preview is about to play it. */
  inclusive: boolean
}

export interface PreviewSound {
  child: number
  data: OPPlaySound['data']
  cueStart: number
}

export function hasStarted({ start }: PerformanceCuePlan, { time, inclusive }: PreviewMoment): boolean {
  return inclusive ? start <= time : start < time
}

export function isRunning(plan: PerformanceCuePlan, moment: PreviewMoment): boolean {
  return hasStarted(plan, moment) && moment.time < plan.end
}

export function selectPreviewSounds(content: SegmentContent, moment: PreviewMoment): PreviewSound[] {
  return content.plans
    .filter((plan) => isRunning(plan, moment))
    .flatMap(({ bodyIndices, start }) =>
      bodyIndices.flatMap((child) => {
        const node: OPNode | undefined = content.runnable(child)
        const isSound = node?.type === OPType.OP_PlaySound && node instanceof OPPlaySound
        return isSound && node.data.id && node.data.uri ? [{ child, data: node.data, cueStart: start }] : []
      }),
    )
}
