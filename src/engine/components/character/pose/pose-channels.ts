import type { CharacterPosePatch } from '@engine/types/character'
import type { StageSprite } from '@engine/types/sprite'
import type { CharacterStage } from '../character-stage'

export const CHARACTER_POSE_TWEEN_CHANNELS = ['x', 'y', 'depth', 'scale', 'rotation', 'alpha'] as const
export type CharacterPoseChannel = (typeof CHARACTER_POSE_TWEEN_CHANNELS)[number]

/** A patch speaks in percent of the stage and degrees, a channel in pixels and radians. */
export function resolveCharacterPoseChannelTarget(
  { metrics }: CharacterStage,
  channel: CharacterPoseChannel,
  patch: CharacterPosePatch,
): number | undefined {
  const value = patch[channel]
  if (value === undefined) return undefined
  if (channel === 'x') return (value / 100) * metrics.screenWidth
  if (channel === 'y') return (value / 100) * metrics.screenHeight
  return channel === 'rotation' ? (value * Math.PI) / 180 : value
}

/** A sprite that is not on the layer yet is written directly, whatever the snapshot says of its id. */
export function writeCharacterPoseChannel(
  stage: CharacterStage,
  sprite: StageSprite,
  channel: CharacterPoseChannel,
  value: number,
): void {
  const { director } = stage
  const entry = stage.holds(sprite) ? stage.findEntry(sprite.id) : undefined
  switch (channel) {
    case 'x':
    case 'y':
      if (entry) director.setCharacterBase(sprite.id, channel === 'x' ? { baseX: value } : { baseY: value })
      else sprite[channel] = value
      return
    case 'depth':
      if (entry) director.stageCharacter.showCharacter({ ...entry, cameraDistance: value })
      return
    case 'scale':
      sprite.setCharacterPoseScale(value, { applyScale: !entry })
      if (entry) director.renderNow()
      return
    case 'rotation':
      sprite.setCharacterPoseRotation(value)
      return
    case 'alpha':
      sprite.setCharacterPoseAlpha(value)
  }
}
