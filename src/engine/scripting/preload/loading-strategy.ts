/*
 * Fills every gap in an authored loading strategy, so that the preloader needs no defaults of its
 * own.
 */
import { readLooseNumber, readOneOf } from '@engine/content/read'
import type { AuthoredLoadingStrategy, LoadingStrategy } from '@engine/types/scripting'

export function normalizeLoadingStrategy(authored: AuthoredLoadingStrategy): LoadingStrategy {
  return {
    mode: readOneOf(authored.mode, ['manual'], 'auto'),
    lookahead: readWholeNumber(authored.lookahead, 20, 1, 500),
    execution: readOneOf(authored.execution, ['wait'], 'background'),
    delayMs: readWholeNumber(authored.delayMs, 2000, 0, 60_000),
    resources: Array.isArray(authored.resources) ? authored.resources : [],
  }
}

function readWholeNumber(value: unknown, fallback: number, min: number, max: number): number {
  // Null counts as missing and takes the fallback. Rounding comes last, so an authored lookahead
  // of 2.9 becomes 2.
  return Math.floor(readLooseNumber(value ?? fallback, fallback, min, max))
}
