/*
 * Keeps two layers of paragraph playback settings for each engine: a baseline and an optional
 * override from the script. Raw override values pass through one normalizer before they are
 * stored, whether they replace the override or patch it. Readers get null for a layer that is not
 * set and combine the two themselves.
 */
import { clamp, isFiniteNumber, isNonNegative } from '@engine/base/numbers'
import { perEngine } from '@engine/base/per-engine'
import { keysOf } from '@engine/base/records'
import { isOneOf, readRecord } from '@engine/content/read'
import type { QEVEngine } from '@engine/types/engine'
import { PARAGRAPH_FOLLOW_MODES, PARAGRAPH_READ_MODES, type ParagraphPlaybackOverride } from '@engine/types/paragraph'
import {
  DIALOGUE_REVEAL_PARAMETER_RANGES,
  type DialogueRevealEffect,
  type DialogueRevealParameters,
} from '@engine/types/text-reveal'
import { isDialogueRevealEffect } from '@engine/ui/text/reveal-options'

/**
 * A larger limit is lowered to this, not refused: 250.7 becomes 100, while 3.9 becomes 3.
 */
const MAX_HISTORY_LIMIT = 100

/** How paragraphs are typed when nothing overrides it; captured once from the dialogue style. */
export interface ParagraphPlaybackBaseline {
  textSpeed: number
  charFadeIn: number
  revealEffect: DialogueRevealEffect
  revealParameters: DialogueRevealParameters
}

// Neither is saved: the baseline is captured at the start, and a load replays the switches that set the override.
const playbackOf = perEngine<{
  baseline: ParagraphPlaybackBaseline | null
  override: ParagraphPlaybackOverride | null
}>(() => ({ baseline: null, override: null }))

export function getParagraphPlaybackBaseline(engine: QEVEngine): ParagraphPlaybackBaseline | null {
  return playbackOf(engine).baseline
}

export function setParagraphPlaybackBaseline(engine: QEVEngine, baseline: ParagraphPlaybackBaseline): void {
  // The nested parameters are copied too, so later changes to the caller's object do not reach the
  // stored baseline.
  playbackOf(engine).baseline = { ...baseline, revealParameters: { ...baseline.revealParameters } }
}

export function getParagraphPlaybackOverride(engine: QEVEngine): ParagraphPlaybackOverride | null {
  return playbackOf(engine).override
}

export function setParagraphPlaybackOverride(engine: QEVEngine, raw: unknown): void {
  // Input without a single valid field gives null and so removes the override.
  playbackOf(engine).override = normalizeParagraphPlaybackOverride(raw)
}

/** A field that the patch sets to something invalid falls back to the baseline. */
export function patchParagraphPlaybackOverride(engine: QEVEngine, raw: unknown): void {
  const current = playbackOf(engine).override
  const patch = readRecord(raw)
  // Merged on its own, because the spread below would replace the whole set of parameters when a
  // patch names just one.
  const revealParameters = { ...current?.revealParameters, ...readRecord(patch.revealParameters) }
  // A current textSpeed of 40 patched with a historyLimit of 3 keeps both. The merged result is
  // normalized again as a whole.
  setParagraphPlaybackOverride(engine, { ...current, ...patch, revealParameters })
}

export function clearParagraphPlaybackOverride(engine: QEVEngine): void {
  playbackOf(engine).override = null
}

/** Keeps the valid fields; null when there is none. */
export function normalizeParagraphPlaybackOverride(raw: unknown): ParagraphPlaybackOverride | null {
  const { textSpeed, charFadeIn, revealEffect, revealParameters, readMode, historyLimit, followMode } = readRecord(raw)
  const parameters = normalizeRevealParameterPatch(revealParameters)
  // A failed test spreads false, which adds no key. Invalid fields are therefore absent, and the
  // key count below can tell whether anything is left.
  const override: ParagraphPlaybackOverride = {
    ...(isNonNegative(textSpeed) && { textSpeed }),
    ...(isNonNegative(charFadeIn) && { charFadeIn }),
    ...(isDialogueRevealEffect(revealEffect) && { revealEffect }),
    ...(parameters && { revealParameters: parameters }),
    ...(isOneOf(readMode, PARAGRAPH_READ_MODES) && { readMode }),
    ...(isNonNegative(historyLimit) && { historyLimit: Math.min(Math.floor(historyLimit), MAX_HISTORY_LIMIT) }),
    ...(isOneOf(followMode, PARAGRAPH_FOLLOW_MODES) && { followMode }),
  }
  return keysOf(override).length > 0 ? override : null
}

function normalizeRevealParameterPatch(raw: unknown): Partial<DialogueRevealParameters> | undefined {
  const given = readRecord(raw)
  const patch: Partial<DialogueRevealParameters> = {}
  // Walks the known parameters, so unknown keys are dropped. A finite number outside its range is
  // moved to the nearest limit; other values are left out.
  for (const key of keysOf(DIALOGUE_REVEAL_PARAMETER_RANGES)) {
    const value = given[key]
    const { min, max } = DIALOGUE_REVEAL_PARAMETER_RANGES[key]
    if (isFiniteNumber(value)) patch[key] = clamp(value, min, max)
  }
  // Undefined keeps an empty set from counting as a valid field of the override.
  return keysOf(patch).length > 0 ? patch : undefined
}
