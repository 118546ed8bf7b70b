import { finiteOr } from '@engine/base/numbers'
import type { CharacterPosePatch } from '@engine/types/character'
import type { StageSprite } from '@engine/types/sprite'
import { getRegisteredCharacterBase, writeCharacterPlace } from '../camera-bases'
import type { CharacterStage } from '../character-stage'

export const CHARACTER_POSE_TWEEN_CHANNELS = ['x', 'y', 'depth', 'scale', 'rotation', 'alpha'] as const
export type CharacterPoseChannel = (typeof CHARACTER_POSE_TWEEN_CHANNELS)[number]

/** The channels a patch names. A patch speaks in percent of the stage and degrees, a channel in pixels and radians. */
export function resolveCharacterPoseTargets(
  stage: CharacterStage,
  patch: CharacterPosePatch,
): [channel: CharacterPoseChannel, target: number][] {
  return CHARACTER_POSE_TWEEN_CHANNELS.flatMap((channel) => {
    const value = patch[channel]
    return value === undefined ? [] : [[channel, toChannelUnits(stage, channel, value)]]
  })
}

export function toChannelUnits({ metrics }: CharacterStage, channel: CharacterPoseChannel, value: number): number {
  if (channel === 'x') return (value / 100) * metrics.screenWidth
  if (channel === 'y') return (value / 100) * metrics.screenHeight
  return channel === 'rotation' ? (value * Math.PI) / 180 : value
}

export function readCharacterPoseChannel(
  stage: CharacterStage,
  sprite: StageSprite,
  channel: CharacterPoseChannel,
): number {
  const entry = stage.findEntry(sprite.id)
  const base = entry && getRegisteredCharacterBase(stage, sprite.id)
  switch (channel) {
    case 'x':
      return base?.baseX ?? finiteOr(sprite.x, 0)
    case 'y':
      return base?.baseY ?? finiteOr(sprite.y, 0)
    case 'depth':
      return entry?.cameraDistance ?? 1
    case 'scale':
      return sprite.getCharacterPoseScale()
    case 'rotation':
      return finiteOr(sprite.rotation, 0)
    case 'alpha':
      return sprite.getCharacterPoseAlpha()
  }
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
      writeCharacterPlace(stage, sprite, channel === 'x' ? { baseX: value } : { baseY: value })
      return
    case 'depth':
      if (entry) director.stageCharacter.setCharacterDistance(sprite.id, value)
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
