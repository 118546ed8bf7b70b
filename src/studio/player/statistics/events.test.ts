import { expect, test } from 'vitest'
import { clampSessionSeconds, isValidIngestEvent } from './events'

const END = { t: 0, type: 'session_end', sid: 's', duration: 86_400 }
const CHOICE = { t: 1, type: 'choice', branchId: 'b', option: 0 }
const enter = (chapterId: string) => ({ t: 1, type: 'chapter_enter', chapterId })

test.each([
  [END, true],
  [{ ...END, skips: 100_000, saves: undefined, lastBlockId: 'b:1', extra: [] }, true],
  [{ ...END, duration: 86_400.5 }, false],
  [{ ...END, saves: 100_001 }, false],
  [{ ...END, skips: 1.5 }, false],
  [{ ...END, lastBlockId: '' }, false],
  [{ ...END, t: -1 }, false],
  [{ ...END, t: Infinity }, false],
  [{ ...END, t: '1' }, false],
  [{ ...END, type: 'session_pause' }, false],
  [CHOICE, true],
  [{ ...CHOICE, option: 64 }, false],
  [enter('a_.:-'.padEnd(64, '9')), true],
  [enter('a'.repeat(65)), false],
  [enter('a/b'), false],
  [null, false],
])('%j is valid: %s', (event, valid) => expect(isValidIngestEvent(event)).toBe(valid))

test.each([
  [-3, 0],
  [Infinity, 0],
  [1.5, 2],
  [90_000, 86_400],
])('%d seconds are reported as %d', (seconds, reported) => expect(clampSessionSeconds(seconds)).toBe(reported))
