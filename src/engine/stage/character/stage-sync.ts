import type { CharacterShowData } from '@engine/types/character'
import type { StageSprite } from '@engine/types/sprite'
import type { CharacterBase, StageCharacterInput } from '@engine/types/stage'
import {
  applyCharacterCameraPresentation,
  type CameraContext,
  computeCharacterCameraBase,
  computeCharacterLayoutBase,
  getRegisteredCharacterBase,
  resolveCameraContext,
} from './camera-bases'
import type { CharacterStage } from './character-stage'
import { type CharacterPoseState, hasCharacterCustomPosition, hasExplicitSize } from './pose/pose-request'

/** Screen positions in the snapshot are only compared, so this need only differ from every preset position. */
const CUSTOM_POSE_SCREEN_POSITION = '(custom,custom)'

/** Makes `base` the one the next sync registers, and shows the sprite there already. */
export function stageAtBase(stage: CharacterStage, sprite: StageSprite, base: CharacterBase, context: CameraContext) {
  stage.pendingLayoutBases.set(sprite.id, base)
  applyCharacterCameraPresentation(stage, sprite, base, context)
}

/** For a sprite just laid out at the record's position: hands that place to the camera, when it is a new one. */
export function prepareCharacterSpriteForStageEntry(
  stage: CharacterStage,
  sprite: StageSprite,
  data: CharacterShowData,
) {
  const context = resolveCameraContext(stage, sprite.id, data)
  if (context.cameraBound && movesToNewPosition(data, context)) {
    stageAtBase(stage, sprite, computeCharacterLayoutBase(sprite), context)
  }
}

type EntryOptions = Pick<StageCharacterInput, 'keepsPlace'>

/** Brings the snapshot's entry and the registered base in step with a sprite that was laid out for the record. */
export function syncStageCharacter(
  stage: CharacterStage,
  sprite: StageSprite,
  data: CharacterShowData,
  options?: EntryOptions,
): void {
  const { id } = sprite
  const context = resolveCameraContext(stage, id, data)
  const pending = stage.pendingLayoutBases.get(id)
  stage.pendingLayoutBases.delete(id)
  if (context.cameraBound) {
    stage.director.preRegisterCharacterBase(id, pending ?? computeBaseForStageSync(stage, sprite, data, context))
  }
  showStageCharacter(stage, id, data, options)
}

/** Writes the snapshot's entry. A camera-bound character is projected even when its entry stays the same. */
export function showStageCharacter(
  stage: CharacterStage,
  id: string,
  data: CharacterShowData,
  options?: EntryOptions,
): void {
  const { director } = stage
  const context = resolveCameraContext(stage, id, data)
  const position = resolveStageScreenPosition(data, stage.poseStates.get(id), context.entry?.screenTransform?.position)
  const { generation } = director.getSnapshot()
  director.stageCharacter.showCharacter({
    id,
    assetPath: data.uri ?? '',
    expression: data.expression,
    cameraBound: context.cameraBound,
    cameraDistance: context.cameraDistance,
    screenTransform: position ? { position, scale: 1 } : undefined,
    ...options,
  })
  if (context.cameraBound && director.getSnapshot().generation === generation) director.renderNow()
}

export function movesToNewPosition({ position }: CharacterShowData, { entry }: CameraContext): boolean {
  return Boolean(position) && position !== entry?.screenTransform?.position
}

/** Without `baseX` and `baseY` the registered position stays. */
function computeBaseForStageSync(
  stage: CharacterStage,
  sprite: StageSprite,
  data: CharacterShowData,
  context: CameraContext,
): Partial<CharacterBase> {
  const layout = computeCharacterLayoutBase(sprite)
  if (movesToNewPosition(data, context)) return layout
  if (!context.entry) return computeCharacterCameraBase(stage, sprite, context)

  const registered = getRegisteredCharacterBase(stage, sprite.id) ?? layout
  const isMirrored = data.flipX !== undefined && Math.sign(registered.baseScaleX) !== Math.sign(layout.baseScaleX)
  const { baseScaleX, baseScaleY } = isMirrored || hasExplicitSize(data) ? layout : registered
  return { baseScaleX, baseScaleY }
}

export function resolveStageScreenPosition(
  data: CharacterShowData,
  pose: CharacterPoseState | undefined,
  listedPosition: string | undefined,
): string | undefined {
  if (hasCharacterCustomPosition(pose)) return CUSTOM_POSE_SCREEN_POSITION
  return data.position || (data.pose && listedPosition)
}
