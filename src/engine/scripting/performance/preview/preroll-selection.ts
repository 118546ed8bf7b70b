import { CAMERA_OBJECT_KEY } from '@engine/content/performance/object-keys'
import { readRecord } from '@engine/content/read'
import { type OPNode, OPType } from '@engine/types/operation'
import { stageAnimationGlobalCameraFields } from '../../operations/camera/handover'
import { OPStageAnimation } from '../../operations/camera/stage-animation'
import { childPartOf } from '../planning/child-parts'
import type { PerformanceCuePlan } from '../planning/cue-plan'
import type { SegmentContent } from '../segment-content'
import { hasStarted, isRunning, type PreviewMoment } from './moment'

type CameraChannel = 'motion' | 'shake' | 'object'

interface PoseChannels {
  channels: ReadonlySet<string>
  /** Moves to a named position, which settles the whole placement. */
  isPresetMove: boolean
}

/** The cues that are caught in mid-motion instead of being applied at once, in plan order. */
export function selectPrerollCues(content: SegmentContent, moment: PreviewMoment): PerformanceCuePlan[] {
  const { plans } = content
  const started = plans.filter((plan) => hasStarted(plan, moment))
  const taken = new Set(plans.filter((plan) => isRunning(plan, moment)))
  for (const plan of [...started].reverse()) {
    if (!taken.has(plan) && [...taken].some((later) => interruptsPose(content, plan, later))) taken.add(plan)
  }
  return started.filter(
    (plan) =>
      taken.has(plan) &&
      isPrerollable(content, plan, moment) &&
      !started.some((other) => other !== plan && conflicts(content, plan, other)),
  )
}

/** A pose that a later one took over half-way: the later one starts from where it stood. */
function interruptsPose(content: SegmentContent, plan: PerformanceCuePlan, later: PerformanceCuePlan): boolean {
  if (later.index <= plan.index || later.start >= plan.end || !meet(plan.objectKeys, later.objectKeys)) return false
  const [pose, next] = [poseChannels(content, plan), poseChannels(content, later)]
  if (!pose || !next || pose.isPresetMove || next.isPresetMove) return false
  return meet([...pose.channels], [...next.channels])
}

function isPrerollable(content: SegmentContent, plan: PerformanceCuePlan, { time, inclusive }: PreviewMoment): boolean {
  const isMovable = (child: number) => childPartOf(content.runnable(child)).canPreroll === true
  return (
    plan.cue.kind === 'other' &&
    plan.bodyIndices.length > 0 &&
    plan.bodyIndices.every(isMovable) &&
    plan.releases.every((release) => {
      return release.wrapUpIndices.length === 0 || (inclusive ? release.time > time : release.time >= time)
    })
  )
}

function conflicts(content: SegmentContent, plan: PerformanceCuePlan, other: PerformanceCuePlan): boolean {
  const overlaps =
    (other.start > plan.start && other.start < plan.end) ||
    (other.start === plan.start && other.index > plan.index) ||
    (other.start < plan.start && other.end > plan.start)
  const shared = plan.objectKeys.filter((key) => other.objectKeys.includes(key))
  if (!overlaps || shared.length === 0) return false
  if (shared.some((key) => key !== CAMERA_OBJECT_KEY)) {
    return !arePosesCompatible(poseChannels(content, plan), poseChannels(content, other))
  }
  return meet(cameraChannels(content, plan), cameraChannels(content, other))
}

function arePosesCompatible(pose: PoseChannels | undefined, other: PoseChannels | undefined): boolean {
  if (!pose || !other) return false
  return !(pose.isPresetMove || other.isPresetMove) || !meet([...pose.channels], [...other.channels])
}

export function poseChannels(content: SegmentContent, plan: PerformanceCuePlan): PoseChannels | undefined {
  const children = childrenOf(content, plan)
  if (children.some((node) => node?.type !== OPType.OP_UpdateCharacter)) return undefined
  const records = children.map((node) => readRecord(node?.data))
  const isPresetMove = records.some(({ position }) => Boolean(position))
  const poses = records.flatMap(({ pose }) => Object.keys(readRecord(pose)))
  return { channels: new Set([...(isPresetMove ? ['x', 'y'] : []), ...poses]), isPresetMove }
}

function cameraChannels(content: SegmentContent, plan: PerformanceCuePlan): CameraChannel[] {
  return childrenOf(content, plan).flatMap((node): CameraChannel[] => {
    switch (node?.type) {
      case OPType.OP_Camera:
        return ['motion']
      case OPType.OP_ShakeCamera:
        return ['shake']
      case OPType.OP_ResetCamera:
        return ['motion', 'shake']
      case OPType.OP_StageAnimation:
        return movesCamera(node) ? ['object', 'motion'] : ['object']
      default:
        return ['motion', 'shake', 'object']
    }
  })
}

function movesCamera(node: OPNode): boolean {
  return node instanceof OPStageAnimation && stageAnimationGlobalCameraFields(node.data.clip).size > 0
}

function childrenOf(content: SegmentContent, { bodyIndices, wrapUpIndices }: PerformanceCuePlan) {
  return [...bodyIndices, ...wrapUpIndices].map((child) => content.nodes[child])
}

function meet<Item>(some: readonly Item[], others: readonly Item[]): boolean {
  return some.some((item) => others.includes(item))
}
