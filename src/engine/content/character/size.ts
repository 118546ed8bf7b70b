/*
 * Scales a character's drawn size by its distance, choosing between height ratio, size text and,
 * with neither, the scale itself as the ratio.
 */
import type { CharacterGraphics } from '@engine/types/character-record'
import { readText } from '../read'
import { normalizeDistanceScale, roundLayoutNumber } from './layout'

/**
 * Two numbers in brackets, each with an optional px or %. At a scale of 0.5, `(50%, 300px)`
 * becomes `(25%,150px)`.
 */
const SIZE_PAIR = /^\(\s*(-?\d+(?:\.\d+)?)(px|%)?\s*,\s*(-?\d+(?:\.\d+)?)(px|%)?\s*\)$/

/** A height ratio wins over a size when drawing, so it alone is scaled when there are both. */
export function applyDistanceScaleToCharacterSize(
  { size, heightRatio }: CharacterGraphics,
  distanceScale: unknown,
): CharacterGraphics {
  const scale = normalizeDistanceScale(distanceScale)
  if (typeof heightRatio === 'number') {
    return { ...(size !== undefined && { size }), heightRatio: roundLayoutNumber(heightRatio * scale) }
  }
  if (size) return { size: scale === 1 ? size : scaleSizeText(size, scale) }
  return { heightRatio: roundLayoutNumber(scale) }
}

function scaleSizeText(size: string, scale: number): string {
  const match = SIZE_PAIR.exec(readText(size))
  // Text in another form is passed on unscaled.
  if (!match) return size
  const [, width, widthUnit = '', height, heightUnit = ''] = match
  const scaled = (number: string | undefined) => roundLayoutNumber(Number(number) * scale)
  return `(${scaled(width)}${widthUnit},${scaled(height)}${heightUnit})`
}
