import { LIP_SYNC_VOWELS, type LipSyncVowel } from '@engine/types/portrait'
import { HAN_SHAPE_TABLE } from './han-shape-table'

const FIRST_CODE_POINT = 0x4e00
/** The five vowels, after 0 for "no reading". */
const RADIX = LIP_SYNC_VOWELS.length + 1

/** The main vowel of a character's usual Mandarin reading. Each base-36 digit of the table holds two characters. */
export function hanCharacterShape(codePoint: number): LipSyncVowel | undefined {
  const index = codePoint - FIRST_CODE_POINT
  const packed = HAN_SHAPE_TABLE[Math.floor(index / 2)]
  if (packed === undefined) return undefined
  const pair = Number.parseInt(packed, RADIX ** 2)
  const digit = index % 2 === 0 ? Math.floor(pair / RADIX) : pair % RADIX
  return LIP_SYNC_VOWELS[digit - 1]
}
