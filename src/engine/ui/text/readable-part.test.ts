/*
 * Checks where a text over the limit is cut: a bracketed tag that the parser erases moves the cut
 * back by its own length, while other bracketed text counts in full.
 */
import { cameraTag } from '@engine/testing/fixtures/blocks'
import { expect, test } from 'vitest'
import { readablePart } from './readable-part'

const book = 'a'.repeat(40_000)
const longTag = cameraTag('near', { zoom: '1'.repeat(50_000) })

test.each([
  ['is cut', book, 30_000],
  ['keeps its tags whole', `${longTag}Look there![wait]${book}`, longTag.length + '[wait]'.length + 30_000],
  ['counts brackets that are no tags', `[${book}]`, 30_000],
])('a text that is too long %s', (_, text, length) => expect(readablePart(text)).toBe(text.slice(0, length)))
