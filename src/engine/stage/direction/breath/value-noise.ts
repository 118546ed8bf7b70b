import { lerp } from '@engine/base/numbers'

const LARGEST_HASH = 0xffffffff
/** Not quite an octave up, so that the two lattices never line up. */
const DETAIL_FREQUENCY = 2.03
const DETAIL_WEIGHT = 0.5
const DETAIL_SEED_OFFSET = 101

/** A fixed pseudo-random value from -1 to 1 for every integer. */
export function latticeValue(index: number, seed: number): number {
  let hash = Math.imul(index ^ seed, 668265261)
  hash = Math.imul(hash ^ (hash >>> 15), 2246822507)
  return (((hash ^ (hash >>> 13)) >>> 0) / LARGEST_HASH) * 2 - 1
}

function octave(position: number, seed: number): number {
  const index = Math.floor(position)
  const fraction = position - index
  const blend = fraction ** 3 * (fraction * (6 * fraction - 15) + 10)
  return lerp(latticeValue(index, seed), latticeValue(index + 1, seed), blend)
}

/** Smooth noise of two octaves, from -1 to 1. */
export function valueNoise(time: number, seed: number): number {
  const detail = octave(DETAIL_FREQUENCY * time, seed + DETAIL_SEED_OFFSET)
  return (octave(time, seed) + DETAIL_WEIGHT * detail) / (1 + DETAIL_WEIGHT)
}
