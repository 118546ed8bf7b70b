import { clamp, positiveOr } from '@engine/base/numbers'
import { isRecord } from '@engine/base/records'
import {
  EFFECT_QUALITY_OPTIONS,
  type EffectQuality,
  FRAME_RATE_OPTIONS,
  type GraphicsRenderingSettings,
  RENDER_SCALE_OPTIONS,
} from '@engine/types/engine-config'
import { readBoolean, readOneOf, readRecord } from '../read'

export const DEFAULT_GRAPHICS_RENDERING_SETTINGS: Readonly<GraphicsRenderingSettings> = {
  mode: 'auto',
  fixedScale: 1,
  autoMaxScale: 2,
  antialias: true,
  imageSampling: 'auto',
  frameRate: 60,
  effectQuality: 'high',
}

const EFFECT_RESOLUTION_SHARE: Record<EffectQuality, number> = { low: 0.5, medium: 0.75, high: 1 }
const PARTICLE_SHARE: Record<EffectQuality, number> = { low: 0.4, medium: 0.7, high: 1 }
const LOWEST_EFFECT_RESOLUTION = 0.5

export function normalizeGraphicsRenderingSettings(value: unknown): GraphicsRenderingSettings {
  const raw = readRecord(value)
  const defaults = DEFAULT_GRAPHICS_RENDERING_SETTINGS
  return {
    mode: readOneOf(raw.mode, ['fixed', 'auto'], defaults.mode),
    fixedScale: readOneOf(raw.fixedScale, RENDER_SCALE_OPTIONS, defaults.fixedScale),
    autoMaxScale: readOneOf(raw.autoMaxScale, RENDER_SCALE_OPTIONS, defaults.autoMaxScale),
    antialias: readBoolean(raw.antialias, defaults.antialias),
    imageSampling: readOneOf(raw.imageSampling, ['sharp', 'smooth', 'pixel', 'auto'], defaults.imageSampling),
    frameRate: readOneOf(unwrapDefault(raw.frameRate), FRAME_RATE_OPTIONS, defaults.frameRate),
    effectQuality: readOneOf(unwrapDefault(raw.effectQuality), EFFECT_QUALITY_OPTIONS, defaults.effectQuality),
  }
}

/** Older projects store these two settings as a record with a member "default". */
function unwrapDefault(value: unknown): unknown {
  return isRecord(value) ? value.default : value
}

export function resolveFrameRate(settings: unknown): number {
  return normalizeGraphicsRenderingSettings(settings).frameRate
}

export function resolveEffectQuality(settings: unknown): EffectQuality {
  return normalizeGraphicsRenderingSettings(settings).effectQuality
}

/** Device pixels per design pixel. `displayScale` is the stage's size on the page over its design size. */
export function resolveRenderScale(
  settings: unknown,
  devicePixelRatio?: number,
  displayScale?: number,
  minimumScale?: number,
  maximumScale?: number,
): number {
  const { mode, fixedScale, autoMaxScale } = normalizeGraphicsRenderingSettings(settings)
  const max = positiveOr(maximumScale, Infinity)
  const min = Math.min(positiveOr(minimumScale, 1), max)
  if (mode === 'fixed') return clamp(fixedScale, min, max)
  const wanted = Math.min(clamp(positiveOr(devicePixelRatio, 1) * positiveOr(displayScale, 1), min, max), autoMaxScale)
  if (wanted < 1) return wanted
  return clamp(RENDER_SCALE_OPTIONS.find((option) => option >= wanted) ?? autoMaxScale, min, max)
}

export function clampRenderScaleToTextureSize(
  scale: number,
  width: number,
  height: number,
  maximumTextureSize: number | undefined,
  allowFractionalFallback = false,
): number {
  const largestScale = positiveOr(maximumTextureSize, Infinity) / Math.max(width, height)
  if (largestScale === Infinity) return scale
  const fitted = Math.min(scale, largestScale)
  if (scale < 1) return fitted
  return RENDER_SCALE_OPTIONS.findLast((option) => option <= fitted) ?? (allowFractionalFallback ? fitted : 1)
}

function getEffectResolutionMultiplier(quality: EffectQuality): number {
  return EFFECT_RESOLUTION_SHARE[quality]
}

export function resolveEffectResolution(renderResolution: number | undefined, quality: EffectQuality): number {
  const resolution = positiveOr(renderResolution, 1)
  return Math.max(Math.min(LOWEST_EFFECT_RESOLUTION, resolution), resolution * getEffectResolutionMultiplier(quality))
}

export function resolveParticleCount(count: number, quality: EffectQuality): number {
  const authored = Math.round(positiveOr(count, 0))
  return authored === 0 ? 0 : Math.max(1, Math.round(authored * PARTICLE_SHARE[quality]))
}
