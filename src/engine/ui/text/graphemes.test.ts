import { expect, test, vi } from 'vitest'
import { segmentGraphemes, segmentWords, shouldKeepWordTogether } from './graphemes'

const keptWords = (text: string) =>
  segmentWords(text)
    .filter(shouldKeepWordTogether)
    .map(({ segment }) => segment)

test('an accented letter and an emoji sequence are one glyph each', () => {
  expect(segmentGraphemes('e\u0301👨‍👩‍👧你')).toEqual(['e\u0301', '👨‍👩‍👧', '你'])
})

test.each([
  ['"Well, café!" she said', ['"Well,', 'café!"', 'she', 'said']],
  ['「你好，世界。」こんにちは 안녕', []],
  ['!! (你) OK吗', ['OK']],
])('the words of %s', (text, expected) => {
  expect(keptWords(text)).toEqual(expected)
  expect(segmentWords(text).reduce((joined, word) => joined + word.segment, '')).toBe(text)
})

test('text is still cut where the platform has no segmenter', () => {
  vi.stubGlobal('Intl', {})
  expect(segmentGraphemes('a😀')).toEqual(['a', '😀'])
  expect(keptWords('"Well, then" 你好')).toEqual(['"Well,', 'then"'])
})
