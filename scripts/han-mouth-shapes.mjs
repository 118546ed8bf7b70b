// Writes the table from which lip sync takes the mouth shape of a Chinese character. The readings are Unicode's,
// through ICU's `uconv` (Debian: icu-devtools). The table is committed, so only a change of the rule needs this.
import { execFileSync } from 'node:child_process'
import { writeFileSync } from 'node:fs'

const TARGET = new URL('../src/engine/portraits/lip-sync/han-shape-table.ts', import.meta.url)
const FIRST = 0x4e00
const LAST = 0x9fff
const VOWELS = ['a', 'i', 'u', 'e', 'o']
const RADIX = VOWELS.length + 1
const LINE_LENGTH = 112

/**
 * The vowel that carries the tone is the one the mouth dwells on. 0 stands for a character without a reading.
 * @param {string} reading
 */
function shapeDigit(reading) {
  const letters = reading.normalize('NFD').replace(/[^a-z]/g, '')
  const vowel = /a/.exec(letters) ?? /[eo]/.exec(letters) ?? /[iu](?![iu])/.exec(letters)
  return VOWELS.indexOf(vowel?.[0] ?? '') + 1
}

const characters = Array.from({ length: LAST - FIRST + 1 }, (_, index) => String.fromCodePoint(FIRST + index))
const readings = execFileSync('uconv', ['-f', 'utf-8', '-t', 'utf-8', '-x', 'Han-Latin'], {
  input: characters.join('\n'),
  encoding: 'utf8',
}).split('\n')
if (readings.length !== characters.length) throw new Error('uconv did not answer one reading for each character.')

const digits = readings.map(shapeDigit)
let packed = ''
for (let at = 0; at < digits.length; at += 2) {
  const [first = 0, second = 0] = digits.slice(at, at + 2)
  packed += (first * RADIX + second).toString(RADIX ** 2)
}
const lines = Array.from(packed.matchAll(new RegExp(`.{1,${LINE_LENGTH}}`, 'g')), ([line]) => `  '${line}',`)

writeFileSync(
  TARGET,
  `// Written by scripts/han-mouth-shapes.mjs; han-shapes.ts reads it.
export const HAN_SHAPE_TABLE = [\n${lines.join('\n')}\n].join('')\n`,
)
