import {
  STAGE_MASK_BLEND_MODES,
  STAGE_MASK_PLANES,
  type StageMaskAction,
  type StageMaskDefinition,
  type StageMaskEffects,
  type StageMaskTarget,
} from '@engine/types/stage-mask'
import { distinctBy, presentMembers } from '../portrait/members'
import { isOneOf, readList, readLooseNumber, readNumeric, readOneOf, readRecord, readTrimmed } from '../read'
import { optionalNumber, optionalTrimmed, readJsonText } from './optional-fields'

export const DEFAULT_STAGE_MASK_TRANSITION_DURATION = 300

export function normalizeStageMaskDefinition(value?: unknown): StageMaskDefinition {
  const raw = readRecord(value)
  const shape = readOneOf(raw.shape, ['rounded-rect', 'ellipse', 'image'], 'rect')
  return presentMembers({
    // Trimmed because hiding trims the id it looks for.
    id: readTrimmed(raw.id, 'mask'),
    mode: raw.mode === 'clip' ? 'clip' : 'overlay',
    plane: readOneOf(raw.plane, STAGE_MASK_PLANES, 'bottom'),
    scope: readOneOf(raw.scope, ['scene', 'characters', 'particles', 'selected'], 'stage'),
    targets: normalizeStageMaskTargets(raw.targets),
    shape,
    image: shape === 'image' ? optionalTrimmed(raw.image) : undefined,
    imageChannel: raw.imageChannel === 'luma' ? 'luma' : 'alpha',
    imageFit: readOneOf(raw.imageFit, ['cover', 'contain'], 'stretch'),
    centerX: readLooseNumber(raw.centerX, 50, -1000, 1000),
    centerY: readLooseNumber(raw.centerY, 50, -1000, 1000),
    width: readLooseNumber(raw.width, 50, 0.01, 2000),
    height: readLooseNumber(raw.height, 50, 0.01, 2000),
    rotation: readLooseNumber(raw.rotation, 0, -36000, 36000),
    radius: readLooseNumber(raw.radius, 24, 0, 10000),
    visibility: raw.visibility === 'outside' ? 'outside' : 'inside',
    coordinateSpace: 'screen',
    feather: readLooseNumber(raw.feather, 0, 0, 1000),
    opacity: readLooseNumber(raw.opacity, 1, 0, 1),
    color: readTrimmed(raw.color, '#000000'),
    fillMode: readOneOf(raw.fillMode, ['gradient', 'texture'], 'solid'),
    gradientStart: readTrimmed(raw.gradientStart, '#000000'),
    gradientEnd: readTrimmed(raw.gradientEnd, '#243247'),
    gradientDirection: normalizeGradientDirection(raw.gradientDirection),
    texture: optionalTrimmed(raw.texture),
    textureFit: readOneOf(raw.textureFit, ['contain', 'tile'], 'cover'),
    textureBlend: readOneOf(raw.textureBlend, STAGE_MASK_BLEND_MODES, 'normal'),
    textureScale: readLooseNumber(raw.textureScale, 100, 25, 300),
    textureOpacity: readLooseNumber(raw.textureOpacity, 1, 0, 1),
    effects: normalizeEffects(raw.effects),
  })
}

function normalizeGradientDirection(value: unknown): StageMaskDefinition['gradientDirection'] {
  if (isOneOf(value, ['left-right', 'diag-down', 'diag-up'] as const)) return value
  return optionalNumber(value) ?? 'top-bottom'
}

function normalizeEffects(value: unknown): StageMaskEffects {
  const effects = readRecord(value)
  const blur = readRecord(effects.blur)
  const vignette = readRecord(effects.vignette)
  const noise = readRecord(effects.noise)
  const color = readRecord(effects.color)
  return {
    blur: { enabled: blur.enabled === true, amount: readLooseNumber(blur.amount, 8, 0, 40) },
    vignette: {
      enabled: vignette.enabled === true,
      amount: readLooseNumber(vignette.amount, 35, 0, 100),
      size: readLooseNumber(vignette.size, 55, 10, 100),
    },
    noise: {
      enabled: noise.enabled === true,
      amount: readLooseNumber(noise.amount, 12, 0, 60),
      size: readLooseNumber(noise.size, 45, 10, 100),
    },
    color: {
      enabled: color.enabled === true,
      hue: readLooseNumber(color.hue, 0, -180, 180),
      saturation: readLooseNumber(color.saturation, 100, 0, 200),
      brightness: readLooseNumber(color.brightness, 100, 25, 175),
    },
  }
}

export function normalizeStageMaskTargets(value: unknown): StageMaskTarget[] {
  return distinctBy(readList(value).flatMap(normalizeMaskTarget), stageMaskTargetKey)
}

function normalizeMaskTarget(value: unknown): StageMaskTarget[] {
  const raw = readRecord(value)
  const sceneId = readTrimmed(raw.sceneId)
  const layerId = readTrimmed(raw.layerId)
  const characterId = readTrimmed(raw.characterId)
  if (raw.kind === 'scene' && sceneId) return [{ kind: 'scene', sceneId }]
  if (raw.kind === 'sceneLayer' && sceneId && layerId) return [{ kind: 'sceneLayer', sceneId, layerId }]
  return raw.kind === 'character' && characterId ? [{ kind: 'character', characterId }] : []
}

/** The targets of a mask block, from its prop "targetsJson". */
export function parseStageMaskTargets(text: unknown): StageMaskTarget[] {
  return normalizeStageMaskTargets(readJsonText(text))
}

/** Equal only for equal targets, even where ids hold colons. */
export function stageMaskTargetKey(target: StageMaskTarget): string {
  if (target.kind === 'character') return JSON.stringify([target.kind, target.characterId])
  return JSON.stringify([target.kind, target.sceneId, target.kind === 'sceneLayer' ? target.layerId : ''])
}

/** A disabled mask block is not passed over like other blocks: it removes its mask. */
export function normalizeStageMaskAction(action: unknown, disabled = false): StageMaskAction {
  return disabled || action === 'remove' ? 'remove' : 'show'
}

/** A field left blank means the fallback, not a cut. */
export function normalizeStageMaskTransitionDuration(
  value: unknown,
  fallback = DEFAULT_STAGE_MASK_TRANSITION_DURATION,
): number {
  return readLooseNumber(readNumeric(value), fallback, 0)
}
