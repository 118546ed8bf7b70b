import { createLogger } from '@engine/base/log'
import { LIP_SYNC_VOWELS, type LipSyncVowel } from '@engine/types/portrait'

const log = createLogger('[LipSync]')

const FIRST_CODE_POINT = 0x4e00
/** The five vowels, after 0 for "no reading". */
const RADIX = LIP_SYNC_VOWELS.length + 1

let table = ''

/**
 * Only portraits that move their mouths need the readings, and fetch them with their runtime. Without them such a
 * portrait still speaks, with the same open mouth for every character.
 */
export async function fetchHanShapes(importTable = () => import('./han-shape-table')): Promise<void> {
  try {
    table = (await importTable()).HAN_SHAPE_TABLE
  } catch (error) {
    log.warn('汉字口型表加载失败', error)
  }
}

/**
 * The main vowel of a character's usual Mandarin reading; nothing before the readings were fetched. Each base-36 digit
 * of the table holds two characters.
 */
export function hanCharacterShape(codePoint: number): LipSyncVowel | undefined {
  const index = codePoint - FIRST_CODE_POINT
  const packed = table[Math.floor(index / 2)]
  if (packed === undefined) return undefined
  const pair = Number.parseInt(packed, RADIX ** 2)
  const digit = index % 2 === 0 ? Math.floor(pair / RADIX) : pair % RADIX
  return LIP_SYNC_VOWELS[digit - 1]
}
