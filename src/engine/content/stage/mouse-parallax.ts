/*
 * Bounds the settings of the mouse parallax and derives from them a covering scale and an eased
 * pointer position. What cannot be read as a number takes its default before the clamping.
 */
import { clamp, positiveOr } from '@engine/base/numbers'
import { readNumeric } from '../read'

const DEFAULT_SCENE_MOUSE_PARALLAX_AMPLITUDE = 4
const MAX_SCENE_MOUSE_PARALLAX_AMPLITUDE = 100
const DEFAULT_SCENE_MOUSE_PARALLAX_SCALE = 1.08
const DEFAULT_SCENE_MOUSE_PARALLAX_EDGE_EASE = 0
const MAX_SCENE_MOUSE_PARALLAX_SCALE = 5

function readClampedNumber(value: unknown, fallback: number, min: number, max: number): number {
  return clamp(readNumeric(value) ?? fallback, min, max)
}

export function normalizeSceneMouseParallaxAmplitude(value: unknown): number {
  return readClampedNumber(value, DEFAULT_SCENE_MOUSE_PARALLAX_AMPLITUDE, 0, MAX_SCENE_MOUSE_PARALLAX_AMPLITUDE)
}

export function normalizeSceneMouseParallaxScale(value: unknown): number {
  return readClampedNumber(value, DEFAULT_SCENE_MOUSE_PARALLAX_SCALE, 1, MAX_SCENE_MOUSE_PARALLAX_SCALE)
}

export function normalizeSceneMouseParallaxEdgeEase(value: unknown): number {
  return readClampedNumber(value, DEFAULT_SCENE_MOUSE_PARALLAX_EDGE_EASE, 0, 100)
}

/** The least scale at which the edges of the nearest layer stay off screen. */
export function computeSceneMouseParallaxAutoScale(amplitude: unknown, layerDistances: readonly number[]): number {
  const share = normalizeSceneMouseParallaxAmplitude(amplitude) / 100
  // Distances that are not positive become Infinity, so that they cannot pass for the nearest
  // layer.
  const nearest = positiveOr(Math.min(...layerDistances.map((distance) => positiveOr(distance, Infinity))), 1)
  // A layer that grows about its middle gains half of the growth on each side, hence the 2.
  // Amplitude 4 with the nearest layer at 2 gives 1 + 0.08 / 2 = 1.04.
  return Number(Math.min(MAX_SCENE_MOUSE_PARALLAX_SCALE, 1 + (2 * share) / nearest).toFixed(4))
}

/** Bends a pointer position (-1 to 1) so that the layers do most of their way before the pointer nears an edge. */
export function applySceneMouseParallaxEdgeEase(position: number, edgeEasePercent: unknown): number {
  const value = clamp(position, -1, 1)
  const ease = normalizeSceneMouseParallaxEdgeEase(edgeEasePercent) / 100
  if (ease === 0 || value === 0) return value
  // The curve works on the magnitude and the sign is put back. At 100 percent the exponent is 4,
  // so 0.5 becomes 1 - 0.5 ** 4 = 0.9375, while -1, 0 and 1 stay where they are.
  return Math.sign(value) * (1 - (1 - Math.abs(value)) ** (1 + 3 * ease))
}
