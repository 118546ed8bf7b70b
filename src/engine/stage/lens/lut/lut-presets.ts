/*
 * Holds the built-in looks as plain recipes and finds them by id. Nothing is computed here:
 * `bakeLutRecipe` turns a recipe into a grid when the effect needs its texture. An id that is not
 * found gives `undefined`, which the effect takes to mean the path of a file.
 */
import { type LutRecipe, REC709 } from './lut-recipe'

/** The preset that grades nothing, and so needs no filter. */
export const IDENTITY_LUT_PRESET_ID = 'identity'

/**
 * Fields left out change nothing, and the order in which a recipe lists them has no effect, since
 * the baker fixes the order of the steps. They do act on one another: in `faded`, contrast −0.18
 * lifts black to 0.0495, and fade 0.6 makes that 0.0495 × 0.88 + 0.078 ≈ 0.122, which is byte 31.
 * The formats test pins bytes for some of these presets, so a changed number there needs new
 * expected values.
 */
const BUILTIN_LUT_PRESETS: Readonly<Record<string, LutRecipe>> = {
  [IDENTITY_LUT_PRESET_ID]: {},
  warm: {
    temperature: 0.55,
    tint: 0.08,
    contrast: 0.1,
    saturation: 0.05,
    highlights: { color: [0.62, 0.52, 0.4], amount: 0.25 },
  },
  cold: {
    exposure: -0.25,
    temperature: -0.7,
    saturation: -0.2,
    contrast: 0.12,
    shadows: { color: [0.36, 0.44, 0.62], amount: 0.3 },
  },
  sepia: { contrast: -0.12, monochrome: { weights: REC709, tone: [1, 0.86, 0.66] }, fade: 0.35 },
  airy: {
    exposure: 0.22,
    temperature: -0.12,
    tint: -0.08,
    contrast: -0.3,
    saturation: -0.12,
    lift: [0.03, 0.05, 0.06],
    fade: 0.18,
  },
  'film-warm': {
    temperature: 0.35,
    contrast: 0.18,
    saturation: -0.08,
    shadows: { color: [0.4, 0.52, 0.5], amount: 0.18 },
    highlights: { color: [0.64, 0.54, 0.38], amount: 0.24 },
    fade: 0.38,
  },
  'teal-orange': {
    contrast: 0.22,
    saturation: 0.04,
    vibrance: 0.18,
    shadows: { color: [0.3, 0.55, 0.6], amount: 0.42 },
    highlights: { color: [0.7, 0.52, 0.34], amount: 0.34 },
  },
  'golden-hour': {
    temperature: 0.75,
    tint: 0.12,
    gain: [1.05, 0.99, 0.86],
    contrast: 0.12,
    saturation: 0.15,
    highlights: { color: [0.68, 0.56, 0.36], amount: 0.28 },
  },
  moonlight: {
    exposure: -0.55,
    temperature: -0.9,
    saturation: -0.4,
    contrast: 0.16,
    shadows: { color: [0.3, 0.38, 0.66], amount: 0.36 },
    highlights: { color: [0.46, 0.52, 0.6], amount: 0.12 },
  },
  faded: { temperature: 0.12, contrast: -0.18, saturation: -0.48, fade: 0.6 },
  mono: { contrast: 0.12, monochrome: { weights: REC709 } },
  noir: { exposure: -0.12, contrast: 0.65, monochrome: { weights: [0.5, 0.42, 0.08] } },
  sakura: {
    exposure: 0.15,
    temperature: 0.1,
    tint: 0.4,
    contrast: -0.16,
    saturation: -0.06,
    highlights: { color: [0.64, 0.5, 0.56], amount: 0.24 },
    fade: 0.15,
  },
  forest: {
    temperature: -0.06,
    tint: -0.4,
    contrast: 0.12,
    saturation: 0.1,
    shadows: { color: [0.38, 0.56, 0.46], amount: 0.26 },
  },
  neon: {
    contrast: 0.3,
    saturation: 0.3,
    vibrance: 0.2,
    shadows: { color: [0.32, 0.46, 0.72], amount: 0.44 },
    highlights: { color: [0.7, 0.4, 0.66], amount: 0.38 },
  },
  gloomy: {
    exposure: -0.2,
    temperature: -0.3,
    contrast: 0.26,
    saturation: -0.62,
    shadows: { color: [0.4, 0.5, 0.52], amount: 0.24 },
  },
  'retro-hk': {
    contrast: 0.16,
    saturation: 0.1,
    shadows: { color: [0.38, 0.58, 0.42], amount: 0.34 },
    highlights: { color: [0.66, 0.54, 0.4], amount: 0.26 },
    fade: 0.26,
  },
  dreamy: {
    exposure: 0.25,
    contrast: -0.38,
    saturation: -0.16,
    highlights: { color: [0.56, 0.5, 0.64], amount: 0.24 },
    fade: 0.3,
  },
}

/**
 * Ids may be arbitrary strings. A bare lookup of "constructor" would find a member inherited from
 * `Object.prototype` and pass it off as a recipe.
 */
export function presetById(id: string): LutRecipe | undefined {
  return Object.hasOwn(BUILTIN_LUT_PRESETS, id) ? BUILTIN_LUT_PRESETS[id] : undefined
}
