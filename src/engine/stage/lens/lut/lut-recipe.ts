import { clamp01, lerp, smoothstep } from '@engine/base/numbers'
import { bakeLutGrid, LUT_GRID_LEVELS, LUT_GRID_TOP_LEVEL } from './lut-grid'
import type { Rgb } from './lut-table'

export const REC709: Readonly<Rgb> = [0.2126, 0.7152, 0.0722]
const DISPLAY_GAMMA = 2.2
const CHANNELS = [0, 1, 2] as const

/** Grey 0.5 is the colour that tones nothing. */
interface SplitTone {
  color: Readonly<Rgb>
  amount: number
}

/** Grading operations, in the order in which they apply. */
export interface LutRecipe {
  /** In stops. */
  exposure?: number
  /** Warm above 0, cool below. */
  temperature?: number
  /** Magenta above 0, green below. */
  tint?: number
  lift?: Readonly<Rgb>
  gain?: Readonly<Rgb>
  gamma?: Readonly<Rgb>
  /** An S-curve above 0, flatter below. */
  contrast?: number
  shadows?: SplitTone
  highlights?: SplitTone
  saturation?: number
  /** Saturation that favours weak colours. */
  vibrance?: number
  monochrome?: { weights: Readonly<Rgb>; tone?: Readonly<Rgb> }
  /** Lifts blacks and lowers whites. */
  fade?: number
}

export function bakeLutRecipe(recipe: LutRecipe): Uint8Array {
  // All the powers are in the steps that treat a channel alone, so those run for 64 levels and not for 64³ colours.
  const curveOf = (channel: 0 | 1 | 2) =>
    Float64Array.from({ length: LUT_GRID_LEVELS }, (_, level) =>
      gradeChannel(recipe, channel, level / LUT_GRID_TOP_LEVEL),
    )
  const reds = curveOf(0)
  const greens = curveOf(1)
  const blues = curveOf(2)
  const { shadows, highlights, saturation = 0, vibrance = 0, monochrome, fade = 0 } = recipe
  return bakeLutGrid((red, green, blue, color) => {
    color[0] = reds[red] ?? 0
    color[1] = greens[green] ?? 0
    color[2] = blues[blue] ?? 0
    const luma = lumaOf(color, REC709)
    if (shadows) addTone(color, shadows, 1 - smoothstep(clamp01(luma / 0.55)))
    if (highlights) addTone(color, highlights, smoothstep(clamp01((luma - 0.45) / 0.55)))
    if (saturation !== 0 || vibrance !== 0) saturate(color, saturation, vibrance)
    if (monochrome) makeMonochrome(color, monochrome.weights, monochrome.tone)
    if (fade > 0) scaleAndLift(color, 1 - 0.2 * fade, 0.13 * fade)
  })
}

/** Exposure and white balance in linear light, then lift, gain and gamma, then contrast. */
function gradeChannel(recipe: LutRecipe, channel: 0 | 1 | 2, input: number): number {
  const { exposure = 0, temperature = 0, tint = 0, lift, gain, gamma, contrast = 0 } = recipe
  const warmth = channel === 0 ? temperature : -temperature
  const balance = channel === 1 ? 1 - 0.25 * tint : (1 + 0.3 * warmth) * (1 + 0.08 * tint)
  const exposed = Math.max(0, input ** DISPLAY_GAMMA * 2 ** exposure * balance) ** (1 / DISPLAY_GAMMA)
  const lifted = lerp(exposed, 1, lift?.[channel] ?? 0)
  const value = clamp01(lifted * (gain?.[channel] ?? 1)) ** (1 / (gamma?.[channel] ?? 1))
  const contrasted = contrast > 0 ? smoothstep(value) : 0.5 + (value - 0.5) * 0.45
  return lerp(value, contrasted, Math.min(1, Math.abs(contrast)))
}

function lumaOf(color: Rgb, weights: Readonly<Rgb>): number {
  return color[0] * weights[0] + color[1] * weights[1] + color[2] * weights[2]
}

function addTone(color: Rgb, tone: SplitTone, weight: number): void {
  const strength = tone.amount * weight
  color[0] += (tone.color[0] - 0.5) * strength
  color[1] += (tone.color[1] - 0.5) * strength
  color[2] += (tone.color[2] - 0.5) * strength
}

function saturate(color: Rgb, saturation: number, vibrance: number): void {
  const spread = Math.max(color[0], color[1], color[2]) - Math.min(color[0], color[1], color[2])
  const factor = Math.max(0, (1 + saturation) * (1 + vibrance * (1 - clamp01(spread * 1.5))))
  scaleAndLift(color, factor, lumaOf(color, REC709) * (1 - factor))
}

function makeMonochrome(color: Rgb, weights: Readonly<Rgb>, tone?: Readonly<Rgb>): void {
  const grey = clamp01(lumaOf(color, weights))
  for (const channel of CHANNELS) color[channel] = grey * (tone?.[channel] ?? 1)
}

function scaleAndLift(color: Rgb, factor: number, lift: number): void {
  color[0] = color[0] * factor + lift
  color[1] = color[1] * factor + lift
  color[2] = color[2] * factor + lift
}
