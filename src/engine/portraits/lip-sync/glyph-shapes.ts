import { LIP_SYNC_VOWELS, type LipSyncShape, type LipSyncVowel } from '@engine/types/portrait'
import { hanCharacterShape } from './han-shapes'

/** "hold" keeps the previous shape; "pause" is a break between phrases. */
type LipSyncGlyphShape = LipSyncShape | 'hold' | 'pause'

const HOLD_GLYPHS = new Set('ーｰ〜～~ゝゞヽヾ々')
const CLOSING_KANA = new Set('んっンッﾝｯ')
const KANA_BY_VOWEL: Record<LipSyncVowel, string> = {
  a: 'あかさたなはまやらわがざだばぱぁゃゎゕアカサタナハマヤラワガザダバパァャヮヵヷ',
  i: 'いきしちにひみりゐぎじぢびぴぃイキシチニヒミリヰギジヂビピィヸ',
  u: 'うくすつぬふむゆるぐずづぶぷゔぅゅウクスツヌフムユルグズヅブプヴゥュ',
  e: 'えけせてねへめれゑげぜでべぺぇゖエケセテネヘメレヱゲゼデベペェヶヹ',
  o: 'おこそとのほもよろをごぞどぼぽぉょオコソトノホモヨロヲゴゾドボポォョヺ',
}
const KANA_SHAPES = new Map(
  LIP_SYNC_VOWELS.flatMap((vowel) => Array.from(KANA_BY_VOWEL[vowel], (kana) => [kana, vowel] as const)),
)

const PAUSE = /[\s\p{P}\p{S}]/u
const KANA = /[\p{Script=Hiragana}\p{Script=Katakana}]/u
const LATIN_LETTER = /^\p{Script=Latin}/u

/** Only kana tell: without them, Han characters are read as Mandarin. */
export function isJapaneseLine(text: string): boolean {
  return KANA.test(text)
}

export function lipSyncGlyphShape(glyph: string, { japaneseLine = false } = {}): LipSyncGlyphShape {
  const codePoint = glyph.codePointAt(0)
  if (codePoint === undefined) return 'pause'
  const character = String.fromCodePoint(codePoint)
  if (HOLD_GLYPHS.has(character)) return 'hold'
  // Normalised, so that half-width katakana are found too.
  const vowel = KANA_SHAPES.get(character.normalize('NFKC'))
  if (vowel) return vowel
  if (CLOSING_KANA.has(character)) return 'closed'
  if (PAUSE.test(character)) return 'pause'
  return (japaneseLine ? undefined : hanCharacterShape(codePoint)) ?? 'open'
}

/** The shape of each syllable of a line, in phrases from pause to pause. */
export function lipSyncPhrases(glyphs: readonly string[], japaneseLine: boolean): LipSyncShape[][] {
  let phrase: LipSyncShape[] = []
  const phrases = [phrase]
  let latinRun = ''
  let held: LipSyncShape = 'open'

  function flushLatinRun(): void {
    if (!latinRun) return
    for (let left = countLatinSyllables(latinRun); left > 0; left--) phrase.push('open')
    latinRun = ''
    held = 'open'
  }

  for (const glyph of glyphs) {
    if (LATIN_LETTER.test(glyph)) {
      latinRun += glyph
      continue
    }
    flushLatinRun()
    if (!glyph.trim()) continue

    const shape = lipSyncGlyphShape(glyph, { japaneseLine })
    if (shape === 'pause') {
      phrase = []
      phrases.push(phrase)
    } else if (shape === 'hold') {
      phrase.push(held)
    } else {
      phrase.push(shape)
      if (shape !== 'closed') held = shape
    }
  }
  flushLatinRun()
  return phrases.filter((syllables) => syllables.length > 0)
}

/** An estimate: the word's vowel groups, without the silent "e" of "time" but with that of "table". */
function countLatinSyllables(word: string): number {
  const spoken = word
    .toLowerCase()
    .replace(/([aeiouy]l|[^aeiouyl])e$/, '$1')
    .normalize('NFKD')
    .replace(/\p{M}/gu, '')
  return spoken.match(/[aeiouy]+/g)?.length ?? 1
}
