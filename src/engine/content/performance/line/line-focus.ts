import { deepEqual } from '@engine/base/records'
import type { CharacterFocusData } from '@engine/types/character'
import type { FocusMotionRule } from '@engine/types/speaking-rule'
import { presentMembers } from '../../members'
import { optionalFlag } from '../../optional-fields'
import { PORTRAIT_MOTION_SEMANTICS_VERSION } from '../../portrait/motion'
import { isSpatialFocusEnabled } from '../speaking-rule'
import type { SpeakingStage } from './speaking-stage'

type CameraMotion = NonNullable<CharacterFocusData['cameraMotion']>
type FocusTarget = Pick<
  CharacterFocusData,
  | 'centerStrength'
  | 'focusDistance'
  | 'focusScale'
  | 'cameraZoom'
  | 'cameraZoomAffectsScale'
  | 'cameraCenterMode'
  | 'cameraCenterPosition'
>

/** How a character stands that no line has moved yet. */
const AT_REST: FocusTarget = { centerStrength: 0, focusScale: 1 }

function createActiveFocusTarget(focus: FocusMotionRule): FocusTarget {
  return {
    centerStrength: focus.centerStrength,
    focusDistance: focus.focusDistance,
    focusScale: 1,
    cameraZoom: focus.cameraZoom,
    cameraZoomAffectsScale: optionalFlag(focus.cameraZoomAffectsScale),
    cameraCenterMode: focus.cameraCenterMode,
    cameraCenterPosition: focus.cameraCenterMode === 'position' ? focus.cameraCenterPosition : undefined,
  }
}

/** Turns the spatial camera to the speaker and lets the others step back, asking only for the changes. */
export class LineFocus {
  private readonly applied = new Map<string, FocusTarget>()
  private hasActiveFocusCamera = false
  /** What holds for a character without an entry; unknown once a nested part may have moved it. */
  private assumed: FocusTarget | undefined = AT_REST

  constructor(private readonly stage: SpeakingStage) {}

  /** Narration has an empty speaker id. */
  forLine(speakerId: string): CharacterFocusData[] {
    const { rule, visibleIds } = this.stage
    if (!rule.enabled) return []
    if (!isSpatialFocusEnabled(rule)) return this.release(visibleIds, 'clear')
    if (!speakerId) return this.forNarration()

    const { defocusDistance, waitPreviousExit } = rule.focusMotion
    const target = createActiveFocusTarget(rule.focusMotion)
    const stepsForward = visibleIds.includes(speakerId) && this.takeChangedIds([speakerId], target).length > 0
    const speaker = stepsForward ? [this.request([speakerId], target, 'focus')] : []
    const otherIds = visibleIds.filter((id) => id !== speakerId)
    const others = this.release(otherIds, 'none', { focusDistance: defocusDistance }, waitPreviousExit)
    return waitPreviousExit ? [...others, ...speaker] : [...speaker, ...others]
  }

  forget(characterId: string): void {
    this.applied.delete(characterId)
  }

  /** Everybody has left the stage. */
  forgetAll(): void {
    this.applied.clear()
    this.assumed = AT_REST
  }

  /** Forgets where the characters stand, so that the next line places them all again. */
  invalidate(): void {
    this.applied.clear()
    this.assumed = undefined
  }

  private forNarration(): CharacterFocusData[] {
    const { narrationCamera, narrationCameraZoom: cameraZoom } = this.stage.rule.focusMotion
    if (narrationCamera === 'center') return this.release(this.stage.visibleIds, 'clear', { cameraZoom })
    if (!this.hasActiveFocusCamera || cameraZoom === undefined) return []
    return [this.request([], this.clearTarget({ cameraZoom }), 'none')]
  }

  private clearTarget(extras: FocusTarget): FocusTarget {
    const cameraZoomAffectsScale = optionalFlag(this.stage.rule.focusMotion.cameraZoomAffectsScale)
    return { ...AT_REST, cameraZoomAffectsScale, ...extras }
  }

  private release(ids: readonly string[], motion: CameraMotion, extras: FocusTarget = {}, blocking = false) {
    const target = this.clearTarget(extras)
    const changedIds = this.takeChangedIds(ids, target)
    const returnsCamera = motion === 'clear' && this.hasActiveFocusCamera
    return changedIds.length > 0 || returnsCamera ? [this.request(changedIds, target, motion, blocking)] : []
  }

  private takeChangedIds(ids: readonly string[], target: FocusTarget): string[] {
    const changedIds = ids.filter((id) => !deepEqual(this.applied.get(id) ?? this.assumed, target))
    for (const id of changedIds) this.applied.set(id, target)
    return changedIds
  }

  private request(
    characterIds: string[],
    target: FocusTarget,
    cameraMotion: CameraMotion,
    blocking = false,
  ): CharacterFocusData {
    const focus = this.stage.rule.focusMotion
    if (cameraMotion !== 'none') this.hasActiveFocusCamera = cameraMotion === 'focus'
    return presentMembers({
      characterIds,
      cameraMotion,
      cameraTargets: focus.cameraTargets,
      ...target,
      transition: { ...focus.transition, blocking: blocking || focus.transition.blocking },
      followMode: focus.followMode === 'follow' ? 'follow' : undefined,
      ...(cameraMotion === 'focus' && this.speakerFields()),
    })
  }

  private speakerFields(): Partial<CharacterFocusData> {
    const { portraitMotionSemanticsVersion, entryMotion, focusMotion } = this.stage.rule
    const isLegacy = portraitMotionSemanticsVersion < PORTRAIT_MOTION_SEMANTICS_VERSION
    const waits = isLegacy ? focusMotion.entryMode === 'afterEnter' : entryMotion.waitForComplete
    return {
      waitForCharacterEntry: optionalFlag(waits),
      blockUntilCharacterEntry: optionalFlag(waits && isLegacy),
      depthBlur: focusMotion.depthBlur,
      depthBlurBackground: optionalFlag(focusMotion.backgroundBlur),
    }
  }
}
