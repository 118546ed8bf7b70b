interface WordSegment {
  segment: string
  isWordLike: boolean
}

/** Text in these scripts may break between any two characters. */
const NATURAL_CHARACTER_BREAK_SCRIPT_REGEX = /[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\p{sc=Hangul}]/u
const WORD_LIKE_REGEX = /[\p{L}\p{M}\p{N}]/u
const WHITESPACE_REGEX = /^\s+$/u

const FALLBACK_WORD_PIECES = /\s+|[\p{L}\p{M}\p{N}]+|./gsu

// Making a segmenter costs far more than using one.
const segmenters: { grapheme?: Intl.Segmenter; word?: Intl.Segmenter } = {}

function segmenterOf(granularity: 'grapheme' | 'word'): Intl.Segmenter | undefined {
  if (typeof Intl.Segmenter !== 'function') return undefined
  segmenters[granularity] ??= new Intl.Segmenter(undefined, { granularity })
  return segmenters[granularity]
}

export function segmentGraphemes(text: string): string[] {
  if (text.length === 1) return [text]
  const segmenter = segmenterOf('grapheme')
  return segmenter ? Array.from(segmenter.segment(text), ({ segment }) => segment) : [...text]
}

export function segmentWords(text: string): WordSegment[] {
  const segmenter = segmenterOf('word')
  const segments = segmenter
    ? Array.from(segmenter.segment(text), ({ segment, isWordLike = false }) => ({ segment, isWordLike }))
    : (text.match(FALLBACK_WORD_PIECES) ?? []).map((segment) => ({
        segment,
        isWordLike: WORD_LIKE_REGEX.test(segment),
      }))
  return groupWordPunctuation(segments)
}

export function shouldKeepWordTogether({ segment, isWordLike }: WordSegment): boolean {
  return isWordLike && !breaksBetweenCharacters(segment)
}

export function breaksBetweenCharacters(text: string): boolean {
  return NATURAL_CHARACTER_BREAK_SCRIPT_REGEX.test(text)
}

/** A word keeps the comma after it, and an opening quotation mark travels with the word it opens. */
function groupWordPunctuation(segments: readonly WordSegment[]): WordSegment[] {
  const grouped: WordSegment[] = []
  let leading = ''
  const flushLeading = () => {
    if (leading) grouped.push({ segment: leading, isWordLike: false })
    leading = ''
  }

  for (const piece of segments) {
    const last = grouped.at(-1)
    if (shouldKeepWordTogether(piece)) {
      grouped.push({ segment: leading + piece.segment, isWordLike: true })
      leading = ''
    } else if (piece.isWordLike || WHITESPACE_REGEX.test(piece.segment)) {
      flushLeading()
      grouped.push({ ...piece })
    } else if (last && !WHITESPACE_REGEX.test(last.segment)) {
      last.segment += piece.segment
    } else {
      leading += piece.segment
    }
  }
  flushLeading()
  return grouped
}
