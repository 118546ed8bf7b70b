/*
 * Turns raw layer records into layers whose default, blink, mouth and rules refer only to options
 * that exist. Each layer's options are read first, and every later reference is looked up among
 * them. Members without a rule of their own are carried over unchanged. Layers registered through
 * shareDifferentialLayer bypass all this and are returned as the same frozen object.
 */
import { deepFreeze, isRecord, type UnknownRecord } from '@engine/base/records'
import type {
  DifferentialPortraitLayer,
  DifferentialPortraitOption,
  DifferentialVariableRule,
} from '@engine/types/portrait'
import { distinctBy, isFilledText, presentMembers } from '../members'
import { readList, readRecord, readStrictNumber } from '../read'
import { normalizePortraitMeshAnimation } from './mesh/record'
import { readPortraitFps } from './sequence'
import { type PortraitSize, readPortraitRect } from './size'

/**
 * The key and the value are the same object; deepFreeze hands back the layer it froze. Only that
 * very object is recognised later, not an equal copy.
 */
const sharedLayers = new WeakMap<object, DifferentialPortraitLayer>()

/** Freezes a normalised layer; from then on normalising returns the layer itself instead of a copy. */
export function shareDifferentialLayer(layer: DifferentialPortraitLayer): void {
  sharedLayers.set(layer, deepFreeze(layer))
}

export function differentialPortraitVariantKey(option: { variantKey?: string; name?: string }): string {
  // An empty variantKey falls through to the name, which the ?? operator would not do.
  return option.variantKey || option.name || ''
}

/** `picture` is the size that a rectangle takes where it gives none. */
export function normalizeDifferentialLayers(value: unknown, picture: PortraitSize): DifferentialPortraitLayer[] {
  // A shared layer ignores `picture`, because its rectangles were settled when it was first
  // normalised.
  const layers = readList(value)
    .filter(isRecord)
    .flatMap((raw) => sharedLayers.get(raw) ?? normalizeLayer(raw, picture) ?? [])
  // Ids must be unique because selections are keyed by them; the first layer with an id wins.
  return distinctBy(layers, (layer) => layer.id)
}

function normalizeLayer(raw: UnknownRecord, picture: PortraitSize): DifferentialPortraitLayer | undefined {
  if (!isFilledText(raw.id) || !Array.isArray(raw.options)) return undefined
  const options = distinctBy(
    raw.options.flatMap((option) => normalizeOption(readRecord(option), picture) ?? []),
    (option) => option.id,
  )
  // Gives back the id only if an option bears it, which also narrows the unknown value to a
  // string.
  const knownOptionId = (id: unknown) => options.find((option) => option.id === id)?.id
  const blink = readRecord(raw.blink)
  const blinkOptionId = knownOptionId(blink.optionId)
  const mouth = readRecord(raw.mouth)
  const mouthOptionId = knownOptionId(mouth.optionId)

  // The spread has to come first so that normalised members replace raw ones. An undefined member
  // overrides its raw value and is then removed by presentMembers, which is how a blink naming an
  // unknown option disappears. Blink is rebuilt from three members, while mouth and motion keep
  // their extra ones. Numbers below a minimum are raised to it: a mouth interval of 1 becomes 40.
  return presentMembers({
    ...raw,
    id: raw.id,
    rect: isRecord(raw.rect) ? readPortraitRect(raw.rect, picture) : undefined,
    options,
    defaultOptionId: knownOptionId(raw.defaultOptionId) ?? null,
    opacity: readStrictNumber(raw.opacity, 1, 0, 1),
    variableRules: Array.isArray(raw.variableRules) ? normalizeRules(raw.variableRules, knownOptionId) : undefined,
    blink: blinkOptionId
      ? {
          optionId: blinkOptionId,
          intervalMs: readStrictNumber(blink.intervalMs, 4000, 250),
          durationMs: readStrictNumber(blink.durationMs, 120, 30),
        }
      : undefined,
    mouth: mouthOptionId
      ? { ...mouth, optionId: mouthOptionId, intervalMs: readStrictNumber(mouth.intervalMs, 120, 40) }
      : undefined,
    motion: isRecord(raw.motion)
      ? {
          ...raw.motion,
          amplitude: readStrictNumber(raw.motion.amplitude, 2, 0, 100),
          durationMs: readStrictNumber(raw.motion.durationMs, 2000, 100),
        }
      : undefined,
  })
}

function normalizeOption(raw: Readonly<UnknownRecord>, picture: PortraitSize): DifferentialPortraitOption | undefined {
  // An option without an image path is dropped here, and with it go the defaults, blinks and rules
  // that name it.
  if (!isFilledText(raw.id) || !isFilledText(raw.assetPath)) return undefined
  return presentMembers({
    ...raw,
    id: raw.id,
    assetPath: raw.assetPath,
    rect: isRecord(raw.rect) ? readPortraitRect(raw.rect, picture) : undefined,
    // Not repaired: the display knows the image, and refuses a rectangle that does not fit it.
    ...(isRecord(raw.sourceRect) && copyOfMember(raw, 'sourceRect')),
    opacity: readStrictNumber(raw.opacity, 1, 0, 1),
    frames: Array.isArray(raw.frames) ? raw.frames.filter(isFilledText) : undefined,
    fps: readPortraitFps(raw.fps),
    meshAnimation: normalizePortraitMeshAnimation(raw.meshAnimation),
  })
}

function copyOfMember(raw: Readonly<UnknownRecord>, key: string): UnknownRecord {
  // Copies one level, so the new option does not hold the caller's own rectangle object.
  return { [key]: { ...readRecord(raw[key]) } }
}

function normalizeRules(
  rules: readonly unknown[],
  knownOptionId: (id: unknown) => string | undefined,
): DifferentialVariableRule[] {
  return rules.map(readRecord).flatMap((rule) => {
    // Null is a valid target that hides the layer, so it must stay apart from undefined, which
    // marks an unknown option and drops the rule. Operator and value pass through unread.
    const optionId = rule.optionId === null ? null : knownOptionId(rule.optionId)
    return isFilledText(rule.variable) && optionId !== undefined ? { ...rule, variable: rule.variable, optionId } : []
  })
}
