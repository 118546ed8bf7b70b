import { finiteOr, isFiniteNumber } from '@engine/base/numbers'
import { anchorPortraitMotionTween } from '@engine/content/portrait/motion-anchor'
import { readRecord } from '@engine/content/read'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { PortraitMotion, PortraitMotionLayout, PortraitMotionPhase } from '@engine/types/portrait-motion'
import { type CharacterSlotParams, QEVSlotType, type SpriteAnimationSlotData } from '@engine/types/slots'
import type { StageSprite } from '@engine/types/sprite'
import { readPortraitMotionReference, readSpriteTween } from '../../sprite/sprite-frames'
import { type CameraContext, focusScaleOf, resolveCameraTransform, resolveRealCameraMapping } from '../camera-bases'
import type { CharacterStage } from '../character-stage'

const SLOT_BY_PHASE = { enter: QEVSlotType.ShowCharacter, exit: QEVSlotType.DestroyCharacter } as const

export type FrameAnchor = StageSprite['anchor'] | string

/** An entry or exit as the slots describe it: on screen, around the place where the sprite stands now. */
export interface MotionTween extends SpriteAnimationSlotData {
  phase: PortraitMotionPhase
  startAnchor?: FrameAnchor
  endAnchor?: FrameAnchor
}

export function characterSlotParams(
  { metrics }: CharacterStage,
  sprite: StageSprite,
  portraitMotionPhase: PortraitMotionPhase,
  portraitMotion: PortraitMotion | undefined,
): CharacterSlotParams {
  const { screenWidth: viewportWidth, screenHeight: viewportHeight } = metrics
  return { sprite, portraitMotion, portraitMotionPhase, viewportWidth, viewportHeight }
}

export function resolveMotionTween(
  stage: CharacterStage,
  sprite: StageSprite,
  phase: PortraitMotionPhase,
  motion: PortraitMotion | undefined,
  portraitMotionLayout?: PortraitMotionLayout,
): MotionTween {
  const slots = stage.engine.getSubSystem(QEVEngineSubSystem.CustomSlotSystem)
  const params = { ...characterSlotParams(stage, sprite, phase, motion), portraitMotionLayout }
  const data = slots.resolveSlotData(SLOT_BY_PHASE[phase], params)
  const { start, end } = readRecord(data)
  const tween = { ...data, ...readSpriteTween(data), phase, startAnchor: readAnchor(start), endAnchor: readAnchor(end) }
  return motion ? anchorPortraitMotionTween({ phase, tween, reference: readPortraitMotionReference(sprite) }) : tween
}

/** What the cameras show, in the coordinates of a sprite that stands at its base: where "off screen" begins for it. */
export function resolveCameraBoundPortraitMotionLayout(
  stage: CharacterStage,
  { width, height, anchor }: StageSprite,
  context: CameraContext,
): PortraitMotionLayout {
  const { screenWidth, screenHeight } = stage.metrics
  const real = resolveRealCameraMapping(stage, context)
  // The real camera scales the whole picture; the flat one enlarges each character where it stands.
  const { offset, zoom } = real
    ? { offset: { x: real.offsetX, y: real.offsetY }, zoom: 1 }
    : resolveCameraTransform(stage, context)
  const spread = real?.scale ?? 1
  const scale = focusScaleOf(context) * zoom
  return {
    viewportX: -offset.x / spread,
    viewportY: -offset.y / spread,
    viewportWidth: screenWidth / spread,
    viewportHeight: screenHeight / spread,
    ...(isFiniteNumber(width) && { width: width * scale }),
    ...(isFiniteNumber(height) && { height: height * scale }),
    anchorX: anchor.x,
    anchorY: anchor.y,
  }
}

function readAnchor(frame: unknown): FrameAnchor | undefined {
  const { anchor } = readRecord(frame)
  if (!anchor) return undefined
  if (typeof anchor === 'string') return anchor
  const { x, y } = readRecord(anchor)
  return { x: finiteOr(x, 0), y: finiteOr(y, 0) }
}
