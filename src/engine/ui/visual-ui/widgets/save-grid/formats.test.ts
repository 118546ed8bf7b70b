/*
 * Pins the exact texts that the time, play-time and summary formatters give for ordinary, missing
 * and unusable values.
 */
import { expect, test } from 'vitest'
import { formatArchiveDuration, formatArchiveTime, truncateArchiveSummary } from './formats'

test.each([
  [new Date(2026, 2, 5, 9, 7).getTime(), '2026/03/05 09:07'],
  [0, ''],
  [NaN, ''],
  [undefined, ''],
])('the time %s reads "%s"', (time, text) => expect(formatArchiveTime(time)).toBe(text))

test.each([
  [3725.9, '01:02:05'],
  [360_000, '100:00:00'],
  [0, '00:00:00'],
  [-1, '--:--:--'],
  ['60', '--:--:--'],
])('the play time %j reads %s', (seconds, text) => expect(formatArchiveDuration(seconds)).toBe(text))

// Limits outside 4 to 200 are pulled in: 2 becomes 4, so one letter and three dots remain, while 0
// means the default of 24.
test.each([
  ['abcdefghijkl', 10, 'abcdefg...'],
  ['abcdefghij', 10, 'abcdefghij'],
  ['abcdefghij', 2, 'a...'],
  ['😀'.repeat(4), 4, '😀'.repeat(4)],
  ['😀'.repeat(6), 5, '😀😀...'],
  ['a'.repeat(30), 0, `${'a'.repeat(21)}...`],
  ['a'.repeat(300), 1000, `${'a'.repeat(197)}...`],
])('summary %#', (line, limit, text) => expect(truncateArchiveSummary(line, limit)).toBe(text))
