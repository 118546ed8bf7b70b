import { Mover } from '@engine/base/mover'
import { prefersReducedMotion } from '@engine/base/reduced-motion'
import { normalizeCharacterPlacementTransition } from '@engine/content/stage/placement'
import type { CharacterShowData } from '@engine/types/character'
import type { StageSprite } from '@engine/types/sprite'
import type { CharacterBase } from '@engine/types/stage'
import type { Appearance } from '../appearance'
import {
  type CameraContext,
  computeCharacterCameraBase,
  computeCharacterLayoutBase,
  getRegisteredCharacterBase,
  readCurrentCharacterBase,
  resolveCameraContext,
} from '../camera-bases'
import type { CharacterParts } from '../character-parts'
import type { CharacterStage } from '../character-stage'
import type { CharacterPlacement } from '../motion/character-placements'
import { hasCharacterCustomPosition, hasExplicitSize } from '../pose/pose-request'
import { runInBackground } from '../run-in-background'
import { applyCharacterPosition, applyCharacterSize, withExpressionCrossfade } from '../sprite-layout'
import { movesToNewPosition, prepareCharacterSpriteForStageEntry, stageAtBase, syncStageCharacter } from '../stage-sync'
import type { ShowRequest } from './show-request'

/** It starts gently, as the camera that turns to the character meanwhile does. */
const JOINING_GLIDE = { durationMs: 350, easing: 'inOutQuad' }

/** A glide whose end is known only after the layout. */
type PlacementPlan = Omit<CharacterPlacement, 'to'>

/** Without an appearance the sprite's own model has made the change already. */
export async function changeShownCharacter(
  parts: CharacterParts,
  request: ShowRequest,
  sprite: StageSprite,
  appearance?: Appearance,
): Promise<void> {
  const { stage } = parts
  const { id, data, options } = request
  const crossfade = appearance && !data.replayEntryMotion ? data.expressionTransition : undefined
  const shownBase = readCurrentCharacterBase(stage, sprite)
  const change = () => {
    if (request.setsPlace) new Mover().take(sprite, ['x', 'y'])
    const context = resolveCameraContext(stage, id, data)
    const { x, y } = sprite
    if (context.entry && !context.cameraBound) {
      // A glide in depth would run on into the next binding.
      parts.poses.settleDepth(id)
      // Leaving the camera drops the focus, which a running focus animation would write again.
      parts.focus.invalidateTarget(id)
      leaveCamera(stage, sprite)
    }
    const plan = planPlacement(shownBase, data, context) ?? planJoiningGlide(stage, request, sprite, context)
    layOut(parts, request, sprite, context, appearance)
    const placement = plan && returnToStart(stage, sprite, plan, context)
    if (!plan) stageAtLayout(stage, request, sprite, context)
    syncStageCharacter(stage, sprite, data)
    const bound = context.entry ? undefined : getRegisteredCharacterBase(stage, id)
    if (bound) parts.placements.shift(id, bound.baseX - x, bound.baseY - y)
    return placement
  }
  const placement = withExpressionCrossfade(stage, sprite, crossfade, change)
  if (!options.preserveExistingVisibility && !sprite.visible) sprite.visible = true
  await playMotions(parts, request, sprite, placement)
}

/** Left where the camera had put it, an unbound character would keep that camera's offset, zoom and blur for good. */
function leaveCamera(stage: CharacterStage, sprite: StageSprite): void {
  const { baseX, baseY, baseScaleX, baseScaleY } = readCurrentCharacterBase(stage, sprite)
  stage.director.stageCharacter.showCharacter({ id: sprite.id, assetPath: '', cameraBound: false })
  const scale = sprite.getCharacterStyleScale()
  sprite.x = baseX
  sprite.y = baseY
  sprite.scale = { x: baseScaleX * scale, y: baseScaleY * scale }
  sprite.setDepthBlur(0)
  sprite.setCameraFade(1)
}

/** A character that changes its camera binding has no common ground to glide on. */
function planPlacement(
  from: CharacterBase,
  data: CharacterShowData,
  context: CameraContext,
): PlacementPlan | undefined {
  const { enabled, durationMs, easing } = normalizeCharacterPlacementTransition(data.placementTransition)
  const { position } = data
  const { cameraBound, entry } = context
  if (!position || !enabled || durationMs <= 0 || data.replayEntryMotion || prefersReducedMotion()) return undefined
  if (cameraBound !== (entry !== undefined) || !movesToNewPosition(data, context)) return undefined
  return { from, durationMs, easing, position }
}

/**
 * A character that is bound while the focus camera is turned to another would jump by that camera's whole pan, as
 * happens at its first line. It glides from where it stands instead.
 */
function planJoiningGlide(
  stage: CharacterStage,
  request: ShowRequest,
  sprite: StageSprite,
  context: CameraContext,
): PlacementPlan | undefined {
  const { position, replayEntryMotion } = request.data
  if (context.entry || !context.cameraBound || !position || replayEntryMotion || hasPose(request)) return undefined
  if (request.runningPlacement !== 'untouched' || !stage.director.getSnapshot().portraitCamera.offsetX) return undefined
  if (prefersReducedMotion() || stage.isInSeek() || stage.getReplayedCameras() || stage.isInSkipMode()) return undefined
  const from = computeCharacterCameraBase(stage, sprite, context, stage.director.getSnapshot())
  return { ...JOINING_GLIDE, from, position }
}

function hasPose({ data, pose }: ShowRequest): boolean {
  return data.pose !== undefined || hasCharacterCustomPosition(pose)
}

function layOut(
  { stage, styles }: CharacterParts,
  request: ShowRequest,
  sprite: StageSprite,
  context: CameraContext,
  appearance: Appearance | undefined,
): void {
  const { id, data, options } = request
  const keepsSize = (options.preserveExistingSize || data.pose !== undefined) && !hasExplicitSize(data)
  const kept = keepsSize ? readCurrentCharacterBase(stage, sprite) : undefined
  const flipX = data.flipX ?? sprite.isHorizontallyFlipped()
  sprite.updateCharacterBaseLayout(() => {
    appearance?.installOn(sprite)
    if (data.anchor) sprite.anchor = data.anchor
    applyCharacterSize(stage, sprite, data, kept)
    sprite.setHorizontalFlip(flipX)
    if (data.position && !keepsPosition(request, context)) applyCharacterPosition(stage, sprite, data.position)
  })
  if (kept && context.entry && !getRegisteredCharacterBase(stage, id)) {
    stage.pendingLayoutBases.set(id, { ...kept, baseScaleX: Math.abs(kept.baseScaleX) * (flipX ? -1 : 1) })
  }
  styles.applyInitial(sprite, data.initialStyle)
}

/** The camera has the character at that position already, or a glide is taking it there. */
function keepsPosition({ data, runningPlacement }: ShowRequest, context: CameraContext): boolean {
  if (runningPlacement !== 'untouched') return runningPlacement === 'kept'
  return context.cameraBound && !movesToNewPosition(data, context)
}

/** Puts the laid-out sprite back where its glide begins, in its new size. Undefined when there is no way to go. */
function returnToStart(
  stage: CharacterStage,
  sprite: StageSprite,
  plan: PlacementPlan,
  context: CameraContext,
): CharacterPlacement | undefined {
  const to = computeCharacterLayoutBase(sprite)
  const from = { ...to, baseX: plan.from.baseX, baseY: plan.from.baseY }
  if (from.baseX === to.baseX && from.baseY === to.baseY) return undefined
  if (context.cameraBound) stageAtBase(stage, sprite, from, context)
  else {
    sprite.x = from.baseX
    sprite.y = from.baseY
  }
  return { ...plan, from, to }
}

function stageAtLayout(stage: CharacterStage, request: ShowRequest, sprite: StageSprite, context: CameraContext): void {
  const { data, runningPlacement } = request
  // The snapshot names an interrupted glide's target, where the character never arrived.
  const isInterrupted = runningPlacement === 'interrupted' && Boolean(data.position)
  // A pose names a base, also for a character that is bound only now: a load brings it on with that base.
  const bindsInPose = !context.entry && hasPose(request)
  if (context.cameraBound && (isInterrupted || bindsInPose)) {
    stageAtBase(stage, sprite, computeCharacterLayoutBase(sprite), context)
  } else prepareCharacterSpriteForStageEntry(stage, sprite, data)
}

async function playMotions(
  { motion, placements, poses }: CharacterParts,
  { data, poseReached, isStale }: ShowRequest,
  sprite: StageSprite,
  placement: CharacterPlacement | undefined,
): Promise<void> {
  const placed = placement && placements.play(sprite, placement)
  if (normalizeCharacterPlacementTransition(data.placementTransition).waitForComplete) {
    await Promise.all([placed, poseReached])
    if (isStale()) return
  } else if (placed) runInBackground(placed, '立绘添加异步流程失败')
  if (data.animated === false || !data.replayEntryMotion) return
  // An entry ends where the character stood when it began, which must not be a point on the way somewhere.
  poses.settlePlace(sprite.id)
  await motion.replayEntry(sprite, data)
}
