import { readStrictNumber } from '@engine/content/read'
import { DEFAULT_CAMERA } from '@engine/content/stage/camera'
import type { CameraState } from '@engine/types/camera'
import { DEG_TO_RAD } from 'pixi.js'
import { ACTIVATION_EPSILON } from '../../lens-filter'

export type CameraValue = (camera: CameraState) => number

type NumberField = {
  [Field in keyof CameraState]-?: CameraState[Field] extends number ? Field : never
}[keyof CameraState]

/** The field within its range. What is not a finite number reads as the field's value at rest. */
export function ranged(field: NumberField, min: number, max: number): CameraValue {
  return (camera) => readStrictNumber(camera[field], DEFAULT_CAMERA[field], min, max)
}

export function fraction(field: NumberField): CameraValue {
  return ranged(field, 0, 1)
}

/** An angle that is authored in degrees. */
export function radians(field: NumberField, minDegrees = -180, maxDegrees = 180): CameraValue {
  const degrees = ranged(field, minDegrees, maxDegrees)
  return (camera) => degrees(camera) * DEG_TO_RAD
}

/** A frame position, which may lie up to one frame outside. */
export function point(x: NumberField, y: NumberField): readonly [CameraValue, CameraValue] {
  return [ranged(x, -1, 2), ranged(y, -1, 2)]
}

/** 1 while the field holds this choice, else 0. */
export function chosen<Field extends keyof CameraState>(field: Field, choice: CameraState[Field]): CameraValue {
  return (camera) => (camera[field] === choice ? 1 : 0)
}

export function aboveZero(field: NumberField): (camera: CameraState) => boolean {
  return (camera) => camera[field] > ACTIVATION_EPSILON
}
