/*
 * Reads the camera choices of a stage animation that are not plain tweened numbers, such as modes,
 * variants and the colour table. Both normalisers share one reader for the lens choices and differ
 * in scope and in how they treat the colour table. An unusable choice becomes undefined and is
 * then removed, so a patch names only what it changes.
 */
import { clamp, isFiniteNumber } from '@engine/base/numbers'
import type { UnknownRecord } from '@engine/base/records'
import { CAMERA_TARGETS, type CameraState, type CameraTarget } from '@engine/types/camera'
import type { StageAnimationCameraPatch, StageAnimationObjectCameraPatch } from '@engine/types/stage-clip'
import { presentMembers, unlessEmpty } from '../members'
import { optionalText, optionalTrimmed } from '../optional-fields'
import { isOneOf, readList, readOneOf, readRecord } from '../read'

/**
 * Repeated targets collapse to their first place, and a value that is no list gives an empty
 * array.
 */
export function normalizeCameraTargets(value: unknown): CameraTarget[] {
  return [...new Set(readList(value).filter((entry) => isOneOf(entry, CAMERA_TARGETS)))]
}

export function normalizeCameraPatch(value: unknown): StageAnimationCameraPatch {
  const raw = readRecord(value)
  // A list without one valid target is left out altogether, so it does not read as a camera that
  // affects nothing.
  return presentMembers({
    targets: unlessEmpty(normalizeCameraTargets(raw.targets)),
    ...readLensChoices(raw),
    lutPreset: optionalText(raw.lutPreset),
  })
}

export function normalizeObjectCameraPatch(value: unknown): StageAnimationObjectCameraPatch {
  const raw = readRecord(value)
  // Has no `targets`, since the patch belongs to one object, and trims the colour table's name,
  // which the camera patch keeps as written.
  return presentMembers({ ...readLensChoices(raw), lutPreset: optionalTrimmed(raw.lutPreset) })
}

/**
 * The result still holds undefined members; callers pass it through `presentMembers` to drop them.
 */
function readLensChoices(raw: Readonly<UnknownRecord>): StageAnimationObjectCameraPatch {
  return {
    colorToneMode: readOneOf(raw.colorToneMode, ['none', 'grayscale', 'sepia'], undefined),
    speedLinesMode: readSpeedLinesMode(raw.speedLinesMode),
    speedLinesRegionMode: readOneOf(raw.speedLinesRegionMode, ['full', 'custom'], undefined),
    speedLinesRegionShape: readOneOf(raw.speedLinesRegionShape, ['rectangle', 'ellipse'], undefined),
    speedLinesAngle: readSpeedLinesAngle(raw.speedLinesAngle, raw.speedLinesMode),
    smokeOverlayVariant: readOneOf(raw.smokeOverlayVariant, ['left', 'right', 'full'], undefined),
    smokeOverlayStyle: readOneOf(raw.smokeOverlayStyle, ['warm', 'soft', 'dark'], undefined),
    inkSplashVariant: readOneOf(raw.inkSplashVariant, ['cluster', 'burst', 'slash'], undefined),
    godrayParallel: readGodrayParallel(raw.godrayParallel),
  }
}

/** "horizontal" and "vertical" are directional lines whose name implies the angle. */
function readSpeedLinesMode(mode: unknown): CameraState['speedLinesMode'] | undefined {
  if (mode === 'horizontal' || mode === 'vertical') return 'directional'
  return readOneOf(mode, ['radial', 'directional'], undefined)
}

/**
 * Must get the mode as authored: once it has become "directional", the implied angle is lost. An
 * explicit angle wins, so "vertical" with 30 gives 30, and without a number 90.
 */
function readSpeedLinesAngle(angle: unknown, mode: unknown): number | undefined {
  if (isFiniteNumber(angle)) return clamp(angle, -180, 180)
  if (mode === 'vertical') return 90
  return mode === 'horizontal' ? 0 : undefined
}

function readGodrayParallel(value: unknown): CameraState['godrayParallel'] | undefined {
  // The text forms become booleans here, because the comparison below is strict and would refuse
  // them.
  if (value === 'true' || value === 'false') return value === 'true'
  return readOneOf(value, [true, false, 'spotlight'], undefined)
}
