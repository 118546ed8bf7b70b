/*
 * Turns loosely typed runtime data or editor props into one shape of entry, which the rest of the
 * list works on. The searches for enabled entries take that shape and answer with positions in the
 * array, not with `originalIndex`. The number label is computed apart from the entries, from a
 * position and the props of the element that shows it.
 */
import { readList, readNumeric, readRecord, readText } from '@engine/content/read'
import type { ChoiceInvocationEntry } from '@engine/types/system-slots'
import type { VisualUIProps } from '@engine/types/visual-ui'
import { DEFAULT_PREVIEW_CHOICES } from '../../document/choice-markers'

export type ChoiceListEntry = ChoiceInvocationEntry

export const CHOICE_STATES = ['normal', 'hover', 'pressed', 'disabled'] as const
export type ChoiceState = (typeof CHOICE_STATES)[number]

const LETTER_COUNT = 26

/** Malformed entries are left out. */
export function runtimeChoices(choices: unknown): ChoiceListEntry[] {
  return readList(choices).flatMap((choice) => {
    const { originalIndex, text, enabled } = readRecord(choice)
    // An empty array makes `flatMap` drop the choice. A missing `enabled` counts as true, since
    // just an explicit false disables an option.
    if (typeof originalIndex !== 'number' || !Number.isInteger(originalIndex) || typeof text !== 'string') return []
    return { originalIndex, text, enabled: enabled !== false }
  })
}

export function editorChoices({ previewChoices, previewDisabledIndex }: VisualUIProps = {}): ChoiceListEntry[] {
  const texts = readList(previewChoices).filter((text) => typeof text === 'string')
  const disabledIndex = readNumeric(previewDisabledIndex)
  const shown: readonly string[] = texts.length > 0 ? texts : DEFAULT_PREVIEW_CHOICES
  // The disabled index counts positions after the non-string texts were filtered out.
  return shown.map((text, index) => ({ originalIndex: index, text, enabled: index !== disabledIndex }))
}

export function entrySignature(entries: readonly ChoiceListEntry[]): string {
  return entries.map(({ originalIndex, enabled, text }) => `${originalIndex}:${Number(enabled)}:${text}`).join('|')
}

export function firstEnabledIndex(entries: readonly ChoiceListEntry[]): number {
  return entries.findIndex(({ enabled }) => enabled)
}

export function lastEnabledIndex(entries: readonly ChoiceListEntry[]): number {
  return entries.findLastIndex(({ enabled }) => enabled)
}

/** Wraps around at the ends; -1 when no entry is enabled. */
export function nextEnabledIndex(entries: readonly ChoiceListEntry[], start: number, step: -1 | 1): number {
  for (let distance = 1; distance <= entries.length; distance++) {
    // Adding the length keeps a step back from the first entry positive: of three entries, from 0
    // by -1, (0 - 1 + 3) % 3 is 2. The last distance returns to the start, so a sole enabled
    // option finds itself.
    const index = (start + step * distance + entries.length) % entries.length
    if (entries[index]?.enabled) return index
  }
  return -1
}

export function choiceNumberLabel(displayIndex: number, props: VisualUIProps = {}): string {
  // The start is cut to a whole number and raised to at least 1 before the index is added.
  const number = Math.max(1, Math.trunc(readNumeric(props.numberStart) ?? 1)) + displayIndex
  return readText(props.numberPrefix) + numeral(number, props.numberFormat) + readText(props.numberSuffix)
}

function numeral(number: number, format: unknown): string {
  if (format === 'decimal') return String(number)
  if (format === 'upper-alpha') return alphaSequence(number)
  return format === 'lower-alpha' ? alphaSequence(number).toLowerCase() : String(number).padStart(2, '0')
}

/** 1 is "A", 26 is "Z" and 27 is "AA". */
function alphaSequence(number: number): string {
  if (number < 1) return ''
  // Subtracting 1 first makes this a count without a zero digit. For 28 the letter is 27 % 26 = 1,
  // "B", and the call for floor(27 / 26) = 1 puts "A" before it.
  const letter = String.fromCharCode('A'.charCodeAt(0) + ((number - 1) % LETTER_COUNT))
  return alphaSequence(Math.floor((number - 1) / LETTER_COUNT)) + letter
}
