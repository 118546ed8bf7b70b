import type { CharacterPosePatch, CharacterPoseState, CharacterShowData } from '@engine/types/character'
import type { StageSprite } from '@engine/types/sprite'
import type { CharacterStage } from '../character-stage'
import {
  CHARACTER_POSE_TWEEN_CHANNELS,
  resolveCharacterPoseChannelTarget,
  writeCharacterPoseChannel,
} from './pose-channels'
import { type CharacterPoseRequest, resolveCharacterPoseRequest } from './pose-request'

/** Remembers the pose each character has reached and writes it to its sprite. A pose stands at once. */
export class CharacterPoses {
  constructor(private readonly stage: CharacterStage) {}

  getState(id: string): CharacterPoseState | undefined {
    const state = this.stage.poseStates.get(id)
    return state && { ...state }
  }

  resolveForShow(id: string, data: CharacterShowData): CharacterPoseRequest {
    const sprite = this.stage.getSprite(id)
    const previous = this.stage.poseStates.get(id)
    if (!previous) sprite?.resetCharacterPose()
    const request = resolveCharacterPoseRequest(previous, data, sprite !== undefined)
    this.stage.poseStates.set(id, request.state)
    return request
  }

  /** Resolves when the pose is reached. */
  async startForExistingSprite(id: string, { patch }: CharacterPoseRequest): Promise<void> {
    const sprite = this.stage.getSprite(id)
    if (!sprite || !patch) return
    this.write(sprite, patch)
    if (patch.layer === undefined) return
    this.stage.refreshPoseLayerOrder()
    this.stage.director.renderNow()
  }

  applyToNewSprite(sprite: StageSprite, state: CharacterPoseState): void {
    this.write(sprite, state)
  }

  forget(id: string): void {
    this.stage.poseStates.delete(id)
  }

  private write(sprite: StageSprite, pose: CharacterPosePatch): void {
    for (const channel of CHARACTER_POSE_TWEEN_CHANNELS) {
      const target = resolveCharacterPoseChannelTarget(this.stage, channel, pose)
      if (target !== undefined) writeCharacterPoseChannel(this.stage, sprite, channel, target)
    }
    if (pose.layer !== undefined) sprite.setCharacterPoseLayer(pose.layer)
  }
}
