import { cubicBezier, eases, irregular, linear, steps } from '@engine/base/animation-library'
import { getOrCreate } from '@engine/base/maps'
import { CAMERA_EASING_VALUES, type CameraEasing, type EasingFunction, OPAnimateEasingType } from '@engine/types/easing'

const DEFAULT_POWER = 1.675
const DEFAULT_OVERSHOOT = 1.70158
const NUMBER = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i

const ANIMATE_EASINGS: ReadonlySet<unknown> = new Set(Object.values(OPAnimateEasingType))
const CAMERA_EASINGS: ReadonlySet<unknown> = new Set(CAMERA_EASING_VALUES)
const PLAIN_FAMILIES = ['Quad', 'Cubic', 'Quart', 'Quint', 'Sine', 'Circ', 'Expo', 'Bounce'] as const

const identity: EasingFunction = (progress) => progress
const curves = new Map<string, EasingFunction>()

/**
 * The curve of a sprite, camera or portrait easing name; an unknown name is linear. Hand the animation library
 * this function and never the name: it cannot read parameterised names such as "outBack(overshoot = 1.70158)".
 * The curve clamps its progress and is exactly 0 and 1 at the ends, so a finished motion lands on its target.
 */
export function resolveEasing(name: string | undefined): EasingFunction {
  const key = name ?? 'linear'
  return getOrCreate(curves, key, () =>
    withExactEnds(parseEasing(isCameraEasing(key) ? cameraCurveName(key) : key.trim())),
  )
}

export function isAnimateEasing(value: unknown): value is OPAnimateEasingType {
  return ANIMATE_EASINGS.has(value)
}

function isCameraEasing(value: unknown): value is CameraEasing {
  return CAMERA_EASINGS.has(value)
}

export function normalizeCameraEasing(value: unknown, fallback: CameraEasing = 'linear'): CameraEasing {
  return isCameraEasing(value) ? value : fallback
}

/** Like `resolveEasing`, but a name outside the camera's own list is linear. */
export function resolveCameraEasing(name: unknown): EasingFunction {
  return resolveEasing(normalizeCameraEasing(name))
}

export function applyCameraEasing(progress: number, name: unknown): number {
  return resolveCameraEasing(name)(progress)
}

function withExactEnds(curve: EasingFunction): EasingFunction {
  return (progress) => {
    if (progress >= 1) return 1
    return progress > 0 ? curve(progress) : 0
  }
}

/** "easeInOutSine" is "inOutSine"; the three names without a family are quadratic. */
function cameraCurveName(name: CameraEasing): string {
  const curve = name.replace('easeIn', 'in').replace('easeOut', 'out')
  return /^(in|out|inOut)$/.test(curve) ? `${curve}Quad` : curve
}

function parseEasing(text: string): EasingFunction {
  const [, kind = '', list = ''] = /^(\w+)(?:\((.*)\))?$/.exec(text) ?? []
  const parameters = list.split(',').map((parameter) => parameter.replace(/^[^=]*=/, '').trim())
  // Templates such as "cubicBezier(x1, y1, x2, y2)" hold no numbers and so get the defaults.
  const numbers = parameters.filter((parameter) => NUMBER.test(parameter)).map(Number)
  switch (kind) {
    case 'linear':
      return parameters.length > 1 && parameters.every(isLinearStop) ? linear(...parameters) : identity
    case 'steps':
      return steps(Math.max(1, numbers[0] ?? 10))
    case 'irregular':
      return irregular(numbers[0] ?? 10, numbers[1] ?? 1)
    case 'cubicBezier':
      return numbers.length === 4 ? cubicBezier(...numbers) : cubicBezier()
    default:
      return familyCurve(kind, numbers)
  }
}

/** A value, optionally followed by its position: "0.5 25%". */
function isLinearStop(parameter: string): boolean {
  return NUMBER.test(parameter.split(/\s+/)[0] ?? '')
}

function familyCurve(kind: string, [first, second]: number[]): EasingFunction {
  for (const shape of ['in', 'out', 'inOut'] as const) {
    if (kind === shape) return eases[shape](first ?? DEFAULT_POWER)
    if (kind === `${shape}Back`) return eases[`${shape}Back`](first ?? DEFAULT_OVERSHOOT)
    if (kind === `${shape}Elastic`) return eases[`${shape}Elastic`](first ?? 1, second ?? 0.3)
    const family = PLAIN_FAMILIES.find((candidate) => kind === shape + candidate)
    if (family) return eases[`${shape}${family}`]
  }
  return identity
}
