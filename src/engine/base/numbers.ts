export function isFiniteNumber(value: unknown): value is number {
  return typeof value === 'number' && Number.isFinite(value)
}

export function isPositive(value: unknown): value is number {
  return isFiniteNumber(value) && value > 0
}

export function isNonNegative(value: unknown): value is number {
  return isFiniteNumber(value) && value >= 0
}

export function clamp(value: number, min: number, max: number): number {
  return Math.min(max, Math.max(min, value))
}

export function clamp01(value: number): number {
  return clamp(value, 0, 1)
}

export function lerp(from: number, to: number, progress: number): number {
  return from + (to - from) * progress
}

export function finiteOr(value: unknown, fallback: number): number {
  return isFiniteNumber(value) ? value : fallback
}

/** The value when it is a finite number above 0. */
export function positiveOr(value: unknown, fallback: number): number {
  return isPositive(value) ? value : fallback
}

export function nonNegativeNumberOr(value: unknown, fallback: number): number {
  return isNonNegative(value) ? value : fallback
}

/** Takes 0 to 0 and 1 to 1, level at both ends. */
export function smoothstep(progress: number): number {
  return progress * progress * (3 - 2 * progress)
}
