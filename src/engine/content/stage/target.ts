/*
 * Turns unknown values into typed stage targets and drops the entries that cannot be used. A
 * single target is read according to its kind, and lists run that reader on each entry and leave
 * out cameras. Event selections then keep one kind, camera settings one family, and both remove
 * duplicates by key. The JSON text of a camera block goes through a stricter reader of its own but
 * ends in the same family filter.
 */
import { isRecord, type UnknownRecord } from '@engine/base/records'
import type {
  StageAnimationCameraTarget,
  StageAnimationCharacterTarget,
  StageAnimationObjectTarget,
  StageAnimationSelection,
  StageAnimationTarget,
} from '@engine/types/stage-clip'
import { presentMembers, unlessEmpty } from '../members'
import { optionalBoolean, optionalFlag, optionalText, optionalTrimmed, readJsonText } from '../optional-fields'
import { normalizeDifferentialPortrait } from '../portrait/differential'
import { normalizeLive2DPortrait } from '../portrait/live2d'
import { normalizePortraitSequence } from '../portrait/sequence'
import { normalizeSpinePortrait } from '../portrait/spine'
import { readList, readRecord } from '../read'
import { normalizeCameraTargets } from './camera-patch'
import { distinctTargets } from './target-key'

/**
 * A scene needs a non-empty id, while a layer or character id only has to be a string: { kind:
 * 'character', characterId: '' } passes here, and the camera setting filters it out later. An
 * unknown kind gives undefined.
 */
export function normalizeStageAnimationTarget(value: unknown): StageAnimationTarget | undefined {
  const raw = readRecord(value)
  const sceneId = optionalText(raw.sceneId)
  switch (raw.kind) {
    case 'camera':
      return { kind: 'camera' }
    case 'scene':
      return sceneId ? { kind: 'scene', sceneId } : undefined
    case 'sceneLayer':
      // The scene is optional for a layer: with sceneId '' and layerId 'sea' the result has no
      // sceneId member.
      return typeof raw.layerId === 'string'
        ? presentMembers({ kind: 'sceneLayer', sceneId, layerId: raw.layerId })
        : undefined
    case 'character':
      return typeof raw.characterId === 'string' ? characterTarget(raw.characterId, raw) : undefined
    default:
      return undefined
  }
}

function characterTarget(characterId: string, raw: Readonly<UnknownRecord>): StageAnimationCharacterTarget {
  // Trimmed before the rest because the sequence falls back on it: ' mio.png ' with the sequence {
  // fps: 8 } gives the frames ['mio.png'].
  const assetPath = optionalTrimmed(raw.assetPath)
  return presentMembers({
    kind: 'character',
    characterId,
    expressionName: optionalText(raw.expressionName),
    assetPath,
    sequence: isRecord(raw.sequence) ? normalizePortraitSequence(raw.sequence, assetPath) : undefined,
    spine: normalizeSpinePortrait(raw.spine),
    live2d: normalizeLive2DPortrait(raw.live2d),
    differential: normalizeDifferentialPortrait(raw.differential),
    flipX: optionalBoolean(raw.flipX),
  })
}

/** The entries of a list that name a stage object; the camera is none. */
export function normalizeObjectTargets(value: unknown): StageAnimationObjectTarget[] {
  return readList(value).flatMap((entry) => {
    const target = normalizeStageAnimationTarget(entry)
    return target && target.kind !== 'camera' ? [target] : []
  })
}

/** One object needs no list. */
export function targetListOf<Target>(objects: Target[]): Target[] | undefined {
  // With undefined, presentMembers leaves the member out of the selection.
  return objects.length > 1 ? objects : undefined
}

export function normalizeObjectEventTargetSelection(event: unknown): StageAnimationSelection | undefined {
  const raw = readRecord(event)
  const target = normalizeStageAnimationTarget(raw.target)
  if (!target || target.kind === 'camera') return undefined
  // The kind must match exactly, so a scene does not take its layers along, unlike in the camera's
  // family rule.
  const others = normalizeObjectTargets(raw.targets).filter((other) => other.kind === target.kind)
  // The target goes first so that its own expression and portrait win over those of a duplicate in
  // the list.
  return presentMembers({ target, targets: targetListOf(distinctTargets([target, ...others])) })
}

export function normalizeCameraTargetConfig(value: unknown): StageAnimationCameraTarget | undefined {
  const raw = readRecord(value)
  // Even an empty array counts as a setting. There is none only when both lists are missing and
  // selectionPending is not exactly true.
  if (!Array.isArray(raw.targets) && !Array.isArray(raw.objectTargets) && raw.selectionPending !== true)
    return undefined
  // Blank ids must go before the family is chosen, or a nameless character in front would throw
  // out the scenes behind it. A layer without a scene id goes here too.
  const named = normalizeObjectTargets(raw.objectTargets).filter((target) =>
    target.kind === 'character' ? target.characterId : target.sceneId,
  )
  return presentMembers({
    targets: normalizeCameraTargets(raw.targets),
    objectTargets: unlessEmpty(ofFirstFamily(named)),
    selectionPending: optionalFlag(raw.selectionPending),
  })
}

/** The objects of a camera block, from its prop "objectTargetsJson". */
export function parseCameraObjectTargets(text: unknown): StageAnimationObjectTarget[] {
  // Text that holds no JSON list gives an empty result. A repeated character stays once, as its
  // first entry.
  return typeof text === 'string' ? ofFirstFamily(readList(readJsonText(text)).flatMap(normalizeTarget)) : []
}

/** Stricter than a clip's target: every id must be there, and a character carries no portrait. */
function normalizeTarget(value: unknown): StageAnimationObjectTarget[] {
  const raw = readRecord(value)
  const sceneId = optionalText(raw.sceneId)
  const layerId = optionalText(raw.layerId)
  const characterId = optionalText(raw.characterId)
  if (raw.kind === 'scene' && sceneId) return [{ kind: 'scene', sceneId }]
  if (raw.kind === 'sceneLayer' && sceneId && layerId) return [{ kind: 'sceneLayer', sceneId, layerId }]
  // An empty list makes flatMap skip the entry.
  if (raw.kind !== 'character' || !characterId) return []
  return [
    presentMembers({
      kind: 'character',
      characterId,
      expressionName: optionalText(raw.expressionName),
      assetPath: optionalText(raw.assetPath),
    }),
  ]
}

/** Characters never mix with scenes and their layers; the first entry decides which stay. */
function ofFirstFamily(targets: StageAnimationObjectTarget[]): StageAnimationObjectTarget[] {
  // An empty list gives false here and simply stays empty.
  const wantsCharacters = targets[0]?.kind === 'character'
  return distinctTargets(targets.filter((target) => (target.kind === 'character') === wantsCharacters))
}
