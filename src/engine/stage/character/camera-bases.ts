import { finiteOr, positiveOr } from '@engine/base/numbers'
import {
  type CharacterCameraTransform,
  getCharacterStyleScale,
  type RealCameraCharacterMapping,
  resolveCharacterCameraTransform,
  resolveRealCameraCharacterMapping,
} from '@engine/content/stage/character-camera'
import type { CharacterShowData } from '@engine/types/character'
import type { StageSprite } from '@engine/types/sprite'
import type { CharacterBase, StageCharacter, StageCharacterFocus } from '@engine/types/stage'
import type { BindingCameras, CharacterStage } from './character-stage'

/** How the cameras see a character once a record is applied to it. */
export interface CameraContext {
  entry?: StageCharacter
  cameraBound: boolean
  cameraDistance?: number
  focus?: StageCharacterFocus
  /** The focus's distance, else `cameraDistance`. */
  baseDistance?: number
}

/** What the record leaves out stays as the snapshot has it. */
export function resolveCameraContext(stage: CharacterStage, id: string, data: CharacterShowData = {}): CameraContext {
  const entry = stage.findEntry(id)
  const focus = stage.director.stageCharacter.getCharacterFocus(id)
  const cameraDistance = data.cameraDistance ?? entry?.cameraDistance ?? stage.poseStates.get(id)?.depth
  return {
    entry,
    cameraBound: (data.cameraBound ?? entry?.cameraBound) === true,
    cameraDistance,
    focus,
    baseDistance: focus?.focusDistance ?? cameraDistance,
  }
}

export function resolveCameraTransform(
  stage: CharacterStage,
  context: CameraContext,
  { camera, portraitCamera }: BindingCameras = stage.director.getSnapshot(),
): CharacterCameraTransform {
  const { designScale } = stage.metrics
  return resolveCharacterCameraTransform(camera, context.baseDistance, context.focus, designScale, portraitCamera)
}

/** Returns undefined while the real camera is not active. */
export function resolveRealCameraMapping(
  stage: CharacterStage,
  { baseDistance }: CameraContext,
): RealCameraCharacterMapping | undefined {
  const { designScale, screenWidth, screenHeight } = stage.metrics
  const snapshot = stage.director.getSnapshot()
  return resolveRealCameraCharacterMapping(snapshot, baseDistance, designScale, screenWidth, screenHeight)
}

/** The base of a sprite that no camera has moved. */
export function computeCharacterLayoutBase(sprite: StageSprite): CharacterBase {
  const styleScale = getCharacterStyleScale(sprite)
  return {
    baseX: finiteOr(sprite.x, 0),
    baseY: finiteOr(sprite.y, 0),
    baseScaleX: finiteOr(sprite.scaleX, 1) / styleScale,
    baseScaleY: finiteOr(sprite.scaleY, 1) / styleScale,
  }
}

/**
 * The base that the cameras would project onto where the sprite stands now. For a character that is not bound yet the
 * real camera does not count, and the flat ones where they will arrive: a base worked out on the way there would last.
 */
export function computeCharacterCameraBase(
  stage: CharacterStage,
  sprite: StageSprite,
  context: CameraContext = resolveCameraContext(stage, sprite.id),
  cameras: BindingCameras | undefined = context.entry ? undefined : stage.getBindingCameras(),
): CharacterBase {
  const shown = computeCharacterLayoutBase(sprite)
  const real = context.entry && resolveRealCameraMapping(stage, context)
  const { offset, zoom } = real
    ? { offset: { x: real.offsetX, y: real.offsetY }, zoom: real.scale }
    : resolveCameraTransform(stage, context, cameras)
  // Only the real camera's zoom spreads positions too.
  const spread = real?.scale ?? 1
  const scale = focusScaleOf(context) * zoom
  return {
    baseX: (shown.baseX - offset.x) / spread,
    baseY: (shown.baseY - offset.y) / spread,
    baseScaleX: shown.baseScaleX / scale,
    baseScaleY: shown.baseScaleY / scale,
  }
}

export function getRegisteredCharacterBase(stage: CharacterStage, id: string): CharacterBase | undefined {
  const base = stage.director.getCharacterBase(id)
  if (!base) return undefined
  return {
    baseX: finiteOr(base.baseX, 0),
    baseY: finiteOr(base.baseY, 0),
    baseScaleX: finiteOr(base.baseScaleX, 0) || 1,
    baseScaleY: positiveOr(base.baseScaleY, 1),
  }
}

/** The base a character on stage has at this moment, camera-bound or not. */
export function readCurrentCharacterBase(stage: CharacterStage, sprite: StageSprite): CharacterBase {
  if (!stage.isCameraBound(sprite.id)) return computeCharacterLayoutBase(sprite)
  return getRegisteredCharacterBase(stage, sprite.id) ?? computeCharacterCameraBase(stage, sprite)
}

/** Moves the base of a character that is camera-bound at this moment, and the sprite of any other. */
export function writeCharacterPlace(
  stage: CharacterStage,
  sprite: StageSprite,
  place: Partial<Pick<CharacterBase, 'baseX' | 'baseY'>>,
): void {
  if (stage.holds(sprite) && stage.isCameraBound(sprite.id)) {
    stage.director.setCharacterBase(sprite.id, place)
    return
  }
  if (place.baseX !== undefined) sprite.x = place.baseX
  if (place.baseY !== undefined) sprite.y = place.baseY
}

/** Places the sprite as the flat cameras will, so that it never flashes at its bare base before the next projection. */
export function applyCharacterCameraPresentation(
  stage: CharacterStage,
  sprite: StageSprite,
  base: CharacterBase,
  context: CameraContext,
): void {
  const { offset, zoom } = resolveCameraTransform(stage, context)
  const scale = getCharacterStyleScale(sprite) * focusScaleOf(context) * zoom
  sprite.x = base.baseX + offset.x
  sprite.y = base.baseY + offset.y
  sprite.scale = { x: base.baseScaleX * scale, y: base.baseScaleY * scale }
}

export function focusScaleOf({ focus }: CameraContext): number {
  return positiveOr(focus?.focusScale, 1)
}
