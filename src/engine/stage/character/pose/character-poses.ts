import { prefersReducedMotion } from '@engine/base/reduced-motion'
import { normalizeCharacterPlacementTransition } from '@engine/content/stage/placement'
import type { CharacterPosePatch, CharacterShowData, CharacterSizeSpec } from '@engine/types/character'
import type { StageSprite } from '@engine/types/sprite'
import type { CharacterStage } from '../character-stage'
import {
  type CharacterPoseChannel,
  resolveCharacterPoseTargets,
  toChannelUnits,
  writeCharacterPoseChannel,
} from './pose-channels'
import { CharacterPoseMotion, type PoseTiming } from './pose-motion'
import {
  type CharacterPoseRequest,
  type CharacterPoseState,
  keepReachedPose,
  resolveCharacterPoseRequest,
} from './pose-request'

const PLACE_CHANNELS: readonly CharacterPoseChannel[] = ['x', 'y']
const AT_ONCE: PoseTiming = { durationMs: 0 }

/** Remembers the pose each character has reached, and takes its sprite there. */
export class CharacterPoses {
  private readonly motion: CharacterPoseMotion

  constructor(private readonly stage: CharacterStage) {
    this.motion = new CharacterPoseMotion(stage)
  }

  getState(id: string): CharacterPoseState | undefined {
    const state = this.stage.poseStates.get(id)
    return state && { ...state }
  }

  /** Where a running change of pose ends across the stage. */
  getDestinationX(id: string): number | undefined {
    const x = this.stage.poseStates.get(id)?.x
    return x !== undefined && this.motion.isMoving(id, 'x') ? toChannelUnits(this.stage, 'x', x) : undefined
  }

  /** Also settles who moves the character from now on: a preset position or the pose. */
  resolveForShow(id: string, data: CharacterShowData): CharacterPoseRequest {
    const sprite = this.stage.getSprite(id)
    const previous = this.stage.poseStates.get(id)
    if (!previous) sprite?.resetCharacterPose()
    const request = resolveCharacterPoseRequest(previous, data, sprite !== undefined)
    this.stage.poseStates.set(id, request.state)
    if (request.data.position) this.motion.cancel(id, PLACE_CHANNELS)
    return request
  }

  /** For a show that has failed: the character was given its pose, but neither its place nor its size. */
  keepReached(id: string, { previous, patch }: CharacterPoseRequest): void {
    this.stage.poseStates.set(id, keepReachedPose(previous, patch))
  }

  /** A load shows a character with the size of its expression. No show gave it that, so no custom place may keep it. */
  restoreShownSize(id: string, sizeSpec: CharacterSizeSpec | undefined): void {
    const state = this.stage.poseStates.get(id)
    if (state) this.stage.poseStates.set(id, { ...state, sizeSpec })
  }

  /** Resolves when the pose is reached. */
  async startForExistingSprite(id: string, { patch, data }: CharacterPoseRequest): Promise<void> {
    const sprite = this.stage.getSprite(id)
    if (!sprite || !patch) return
    const reached = this.move(sprite, patch, this.resolveTiming(data))
    if (patch.layer !== undefined) {
      sprite.setCharacterPoseLayer(patch.layer)
      this.stage.refreshPoseLayerOrder()
      this.stage.director.renderNow()
    }
    await reached
  }

  applyToNewSprite(sprite: StageSprite, state: CharacterPoseState): void {
    for (const [channel, target] of resolveCharacterPoseTargets(this.stage, state)) {
      writeCharacterPoseChannel(this.stage, sprite, channel, target)
    }
    if (state.layer !== undefined) sprite.setCharacterPoseLayer(state.layer)
  }

  /** Shows the place, scale and rotation of a pose that is being edited, without remembering it. */
  preview(id: string, { x, y, scale, rotation }: CharacterPosePatch): void {
    const sprite = this.stage.getSprite(id)
    if (!sprite) return
    const { director } = this.stage
    director.batch(() => {
      for (const [channel, target] of resolveCharacterPoseTargets(this.stage, { x, y, scale, rotation })) {
        void this.motion.start(sprite, channel, target, AT_ONCE)
      }
      director.renderNow()
    })
  }

  /** A character on its way to a posed place jumps there. */
  settlePlace(id: string): void {
    this.motion.settle(id, PLACE_CHANNELS)
  }

  /** A character on its way to a posed depth jumps there. */
  settleDepth(id: string): void {
    this.motion.settle(id, ['depth'])
  }

  forget(id: string): void {
    this.motion.cancel(id)
    this.stage.poseStates.delete(id)
  }

  /** Every tween stops where it is. */
  cancelAll(): void {
    this.motion.cancelAll()
  }

  /** Every tween jumps to its target. */
  settleAll(): void {
    this.motion.settleAll()
  }

  private move(sprite: StageSprite, patch: CharacterPosePatch, timing: PoseTiming): Promise<unknown> {
    const targets = resolveCharacterPoseTargets(this.stage, patch)
    // Depth means nothing without the camera, and a glide of it would run on into a binding that comes meanwhile.
    const timingOf = (channel: CharacterPoseChannel) =>
      channel === 'depth' && !this.stage.isCameraBound(sprite.id) ? AT_ONCE : timing
    const reached = Promise.all(
      targets.map(([channel, target]) => this.motion.start(sprite, channel, target, timingOf(channel))),
    )
    // What follows at once may take the character out of the camera's order, where it then stays.
    if (this.motion.isMoving(sprite.id, 'depth')) this.stage.director.renderNow()
    return reached
  }

  private resolveTiming({ placementTransition }: CharacterShowData): PoseTiming {
    const { enabled, durationMs, easing } = normalizeCharacterPlacementTransition(placementTransition)
    const isCut = !enabled || prefersReducedMotion() || this.stage.isInSeek() || this.stage.isInSkipMode()
    return isCut ? AT_ONCE : { durationMs, easing }
  }
}
