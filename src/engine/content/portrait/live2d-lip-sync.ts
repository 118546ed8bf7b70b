/*
 * Cleans authored lip-sync settings for a Live2D model and converts mouth values into the model's
 * parameter ranges. Unusable fields are left out, and settings with nothing left become undefined.
 */
import { clamp, clamp01, isFiniteNumber, lerp } from '@engine/base/numbers'
import {
  LIP_SYNC_VOWELS,
  type LipSyncShape,
  type LipSyncVowel,
  type Live2DLipSyncConfig,
  type Live2DMouthShape,
} from '@engine/types/portrait'
import { presentMembers, unlessEmpty } from '../members'
import { readList, readRecord, readTrimmed } from '../read'

const MAX_OPEN_PARAMETERS = 8

export const LIVE2D_LIP_SYNC_DEFAULT_SHAPES: Readonly<Record<LipSyncShape, Live2DMouthShape>> = {
  closed: { open: 0 },
  open: { open: 0.7 },
  a: { open: 1, form: 0 },
  i: { open: 0.35, form: 1 },
  u: { open: 0.35, form: -1 },
  e: { open: 0.6, form: 0.5 },
  o: { open: 0.8, form: -0.7 },
}

export function normalizeLive2DLipSync(value: unknown): Live2DLipSyncConfig | undefined {
  const raw = readRecord(value)
  // Duplicates and blanks go before the limit is applied, so they use up none of the eight places.
  const openIds = new Set(readList(raw.openParameterIds).map((id) => readTrimmed(id)))
  return unlessEmpty(
    presentMembers<Live2DLipSyncConfig>({
      enabled: raw.enabled === false ? false : undefined,
      openParameterIds: unlessEmpty([...openIds].filter(Boolean).slice(0, MAX_OPEN_PARAMETERS)),
      formParameterId: typeof raw.formParameterId === 'string' ? raw.formParameterId.trim() : undefined,
      shapes: unlessEmpty(normalizeVowelShapes(raw.shapes)),
    }),
  )
}

function normalizeVowelShapes(value: unknown) {
  const shapes: Partial<Record<LipSyncVowel, Live2DMouthShape>> = {}
  // Only vowels are read, so an authored shape for closed is ignored.
  for (const vowel of LIP_SYNC_VOWELS) {
    const { open, form } = readRecord(readRecord(value)[vowel])
    // The opening is required: a vowel with only a form is dropped.
    if (!isFiniteNumber(open)) continue
    // An open of 2 becomes 1; an unusable form is omitted, not set to 0.
    shapes[vowel] = { open: clamp01(open), ...(isFiniteNumber(form) && { form: clamp(form, -1, 1) }) }
  }
  return shapes
}

export function live2DLipSyncOpenToParameter(openness: number, range: { min: number; max: number }): number {
  return lerp(range.min, range.max, clamp01(openness))
}

/** Form 0 leaves the parameter at its default; 1 reaches the maximum and -1 the minimum. */
export function live2DLipSyncFormToParameter(
  form: number,
  range: { min: number; max: number; defaultValue: number },
): number {
  // A default outside the range would otherwise start the interpolation beyond its limits.
  const rest = clamp(range.defaultValue, range.min, range.max)
  // With a default of 0.5 and a maximum of 1, form 0.5 gives 0.75.
  return lerp(rest, form >= 0 ? range.max : range.min, clamp01(Math.abs(form)))
}
