/*
 * Turns loose data into complete stage mask definitions, and compares such definitions.
 * normalizeStageMaskDefinition takes each field from the input or from one frozen set of defaults,
 * with helpers for the gradient direction, the effects and the targets. Targets from a block's
 * JSON text go through the same list reader as those in a definition, so both are trimmed and
 * freed of duplicates alike. sameStageMaskDefinition expects definitions that were normalised
 * first. Two small readers settle a block's action and its transition time.
 */
import { deepEqual, deepFreeze } from '@engine/base/records'
import {
  STAGE_MASK_BLEND_MODES,
  STAGE_MASK_PLANES,
  type StageMaskDefinition,
  type StageMaskEffects,
  type StageMaskTarget,
} from '@engine/types/stage-mask'
import { distinctBy, presentMembers } from '../members'
import { optionalTrimmed, readJsonText } from '../optional-fields'
import { isOneOf, readList, readLooseNumber, readNumeric, readOneOf, readRecord, readTrimmed } from '../read'

/**
 * Definitions without an id take this one, so two of them carry the same id.
 */
export const DEFAULT_STAGE_MASK_ID = 'mask'
export const DEFAULT_STAGE_MASK_TRANSITION_DURATION = 300

/**
 * Frozen to its depths, because the targets and effects inside it are objects too, and all calls
 * read this one copy.
 */
const DEFAULT_STAGE_MASK: Readonly<StageMaskDefinition> = deepFreeze({
  id: DEFAULT_STAGE_MASK_ID,
  mode: 'overlay',
  plane: 'bottom',
  scope: 'stage',
  targets: [],
  shape: 'rect',
  imageChannel: 'alpha',
  imageFit: 'stretch',
  centerX: 50,
  centerY: 50,
  width: 50,
  height: 50,
  rotation: 0,
  radius: 24,
  visibility: 'inside',
  coordinateSpace: 'screen',
  feather: 0,
  opacity: 1,
  color: '#000000',
  fillMode: 'solid',
  gradientStart: '#000000',
  gradientEnd: '#243247',
  gradientDirection: 'top-bottom',
  textureFit: 'cover',
  textureBlend: 'normal',
  textureScale: 100,
  textureOpacity: 1,
  effects: {
    blur: { enabled: false, amount: 8 },
    vignette: { enabled: false, amount: 35, size: 55 },
    noise: { enabled: false, amount: 12, size: 45 },
    color: { enabled: false, hue: 0, saturation: 100, brightness: 100 },
  },
})

type StageMaskAction = 'show' | 'remove'

/**
 * Can be run on its own result without changing it. Unknown choices give the default, and numbers
 * out of range move to the nearest bound, so width 0 becomes 0.01 and a mask never has a width or
 * height of zero.
 */
export function normalizeStageMaskDefinition(value?: unknown): StageMaskDefinition {
  const raw = readRecord(value)
  const defaults = DEFAULT_STAGE_MASK
  // Read ahead of the rest because `image` depends on it: the picture is kept only for the shape
  // 'image'.
  const shape = readOneOf(raw.shape, ['rect', 'rounded-rect', 'ellipse', 'image'], defaults.shape)
  // Leaves out `image` and `texture` when they are undefined, so an unset picture is a missing
  // key. `coordinateSpace` is taken from the defaults whatever the input says.
  return presentMembers({
    // Trimmed because hiding trims the id it looks for.
    id: readTrimmed(raw.id, defaults.id),
    mode: readOneOf(raw.mode, ['overlay', 'clip'], defaults.mode),
    plane: readOneOf(raw.plane, STAGE_MASK_PLANES, defaults.plane),
    scope: readOneOf(raw.scope, ['stage', 'scene', 'characters', 'particles', 'selected'], defaults.scope),
    targets: normalizeStageMaskTargets(raw.targets),
    shape,
    image: shape === 'image' ? optionalTrimmed(raw.image) : undefined,
    imageChannel: readOneOf(raw.imageChannel, ['alpha', 'luma'], defaults.imageChannel),
    imageFit: readOneOf(raw.imageFit, ['stretch', 'cover', 'contain'], defaults.imageFit),
    centerX: readLooseNumber(raw.centerX, defaults.centerX, -1000, 1000),
    centerY: readLooseNumber(raw.centerY, defaults.centerY, -1000, 1000),
    width: readLooseNumber(raw.width, defaults.width, 0.01, 2000),
    height: readLooseNumber(raw.height, defaults.height, 0.01, 2000),
    rotation: readLooseNumber(raw.rotation, defaults.rotation, -36000, 36000),
    radius: readLooseNumber(raw.radius, defaults.radius, 0, 10000),
    visibility: readOneOf(raw.visibility, ['inside', 'outside'], defaults.visibility),
    coordinateSpace: defaults.coordinateSpace,
    feather: readLooseNumber(raw.feather, defaults.feather, 0, 1000),
    opacity: readLooseNumber(raw.opacity, defaults.opacity, 0, 1),
    color: readTrimmed(raw.color, defaults.color),
    fillMode: readOneOf(raw.fillMode, ['solid', 'gradient', 'texture'], defaults.fillMode),
    gradientStart: readTrimmed(raw.gradientStart, defaults.gradientStart),
    gradientEnd: readTrimmed(raw.gradientEnd, defaults.gradientEnd),
    gradientDirection: normalizeGradientDirection(raw.gradientDirection),
    texture: optionalTrimmed(raw.texture),
    textureFit: readOneOf(raw.textureFit, ['cover', 'contain', 'tile'], defaults.textureFit),
    textureBlend: readOneOf(raw.textureBlend, STAGE_MASK_BLEND_MODES, defaults.textureBlend),
    textureScale: readLooseNumber(raw.textureScale, defaults.textureScale, 25, 300),
    textureOpacity: readLooseNumber(raw.textureOpacity, defaults.textureOpacity, 0, 1),
    effects: normalizeEffects(raw.effects),
  })
}

/** A field left blank is no angle. */
function normalizeGradientDirection(value: unknown): StageMaskDefinition['gradientDirection'] {
  // 'top-bottom' is not listed, yet it survives: it is no number either, so the last line returns
  // it as the default.
  if (isOneOf(value, ['left-right', 'diag-down', 'diag-up'] as const)) return value
  // An angle may come as text, '45' giving 45, and is not bounded.
  return readNumeric(value) ?? DEFAULT_STAGE_MASK.gradientDirection
}

/**
 * An effect is on only for a real `true`. Its numbers are read even while it is off, so a disabled
 * blur with amount 20 keeps the 20, and one switched on without an amount gets 8.
 */
function normalizeEffects(value: unknown): StageMaskEffects {
  const effects = readRecord(value)
  const defaults = DEFAULT_STAGE_MASK.effects
  const blur = readRecord(effects.blur)
  const vignette = readRecord(effects.vignette)
  const noise = readRecord(effects.noise)
  const color = readRecord(effects.color)
  return {
    blur: { enabled: blur.enabled === true, amount: readLooseNumber(blur.amount, defaults.blur.amount, 0, 40) },
    vignette: {
      enabled: vignette.enabled === true,
      amount: readLooseNumber(vignette.amount, defaults.vignette.amount, 0, 100),
      size: readLooseNumber(vignette.size, defaults.vignette.size, 10, 100),
    },
    noise: {
      enabled: noise.enabled === true,
      amount: readLooseNumber(noise.amount, defaults.noise.amount, 0, 60),
      size: readLooseNumber(noise.size, defaults.noise.size, 10, 100),
    },
    color: {
      enabled: color.enabled === true,
      hue: readLooseNumber(color.hue, defaults.color.hue, -180, 180),
      saturation: readLooseNumber(color.saturation, defaults.color.saturation, 0, 200),
      brightness: readLooseNumber(color.brightness, defaults.color.brightness, 25, 175),
    },
  }
}

function normalizeStageMaskTargets(value: unknown): StageMaskTarget[] {
  // The entries are normalised before duplicates are sought, so ' mio ' and 'mio' count as one
  // target.
  return distinctBy(readList(value).flatMap(normalizeMaskTarget), stageMaskTargetKey)
}

/**
 * Returns a list of one or none, so that flatMap drops unusable entries. flatMap also passes an
 * index and the list, so a second parameter added here would receive the index.
 */
function normalizeMaskTarget(value: unknown): StageMaskTarget[] {
  const raw = readRecord(value)
  const sceneId = readTrimmed(raw.sceneId)
  const layerId = readTrimmed(raw.layerId)
  const characterId = readTrimmed(raw.characterId)
  // Rebuilt from the ids its kind needs, so stray members are lost: a 'scene' target that also has
  // a layerId comes out without it.
  if (raw.kind === 'scene' && sceneId) return [{ kind: 'scene', sceneId }]
  if (raw.kind === 'sceneLayer' && sceneId && layerId) return [{ kind: 'sceneLayer', sceneId, layerId }]
  return raw.kind === 'character' && characterId ? [{ kind: 'character', characterId }] : []
}

/** The targets of a mask block, from its prop "targetsJson". */
export function parseStageMaskTargets(text: unknown): StageMaskTarget[] {
  // Text that can't be parsed gives an empty list, not an error.
  return normalizeStageMaskTargets(readJsonText(text))
}

/** Equal only for equal targets, even where ids hold colons. */
function stageMaskTargetKey(target: StageMaskTarget): string {
  // JSON quotes each id, so the pairs 'a:b', 'c' and 'a', 'b:c' get different keys. The kind comes
  // first, so a character and a scene with the same id stay apart.
  if (target.kind === 'character') return JSON.stringify([target.kind, target.characterId])
  return JSON.stringify([target.kind, target.sceneId, target.kind === 'sceneLayer' ? target.layerId : ''])
}

/** The keys that only an overlay reads. */
const OVERLAY_KEYS: ReadonlySet<string> = new Set<keyof StageMaskDefinition>([
  'color',
  'fillMode',
  'gradientStart',
  'gradientEnd',
  'gradientDirection',
  'texture',
  'textureFit',
  'textureBlend',
  'textureScale',
  'textureOpacity',
  'effects',
])

/** Whether two normalised definitions draw the same mask. */
export function sameStageMaskDefinition(first: StageMaskDefinition, second: StageMaskDefinition): boolean {
  // In clip mode the overlay keys are taken out before comparing, so two clips that differ only in
  // colour are the same. `mode` itself stays in, so a clip never equals an overlay, and so does
  // `id`. A new field that only overlays read belongs in OVERLAY_KEYS, or a change to it will make
  // clips differ.
  const drawn = (mask: StageMaskDefinition) =>
    Object.fromEntries(Object.entries(mask).filter(([key]) => mask.mode === 'overlay' || !OVERLAY_KEYS.has(key)))
  return deepEqual(drawn(first), drawn(second))
}

/** A disabled mask block is not passed over like other blocks: it removes its mask. */
export function normalizeStageMaskAction(action: unknown, disabled = false): StageMaskAction {
  // `disabled` wins over the action, and any action other than 'remove' means 'show', a missing
  // one included.
  return disabled || action === 'remove' ? 'remove' : 'show'
}

/** A field left blank means the fallback, not a cut. */
export function normalizeStageMaskTransitionDuration(
  value: unknown,
  fallback = DEFAULT_STAGE_MASK_TRANSITION_DURATION,
): number {
  // readNumeric comes first so that '' and null arrive as no value and get the fallback. A real 0
  // stays 0, -5 is raised to 0, and there is no upper bound.
  return readLooseNumber(readNumeric(value), fallback, 0)
}
