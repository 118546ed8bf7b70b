/*
 * Finds the recording of a line in the player's language. While a block is compiled,
 * `createVoiceLocalizationRef` decides whether the line has any localized voice, and returns a
 * resolver that does the real lookup when it is asked for a locale. That lookup walks the locale's
 * fallback chain, tries the slots of each language in order of precedence, and turns the hash it
 * finds into a path.
 */
import { ownValue } from '@engine/base/records'
import { readEntries } from '@engine/content/members'
import { optionalTrimmed, readJsonText } from '@engine/content/optional-fields'
import { readText } from '@engine/content/read'
import type { BlockProps, ChapterBlock, ChapterCompileContext } from '@engine/types/chapter'
import type { LocalizationData, VoiceLocalizationRef } from '@engine/types/localization'
import { isSameLocale, localeChain } from './localization'

type HashesByLocale = Readonly<Record<string, string>>

interface VoiceSlot {
  hash: string
  source: 'original' | 'override' | 'table' | 'none'
}

/**
 * An empty hash, a context without a resolver and a path that is not found all give an empty
 * string.
 */
export function resolveVoicePath(context: ChapterCompileContext | undefined, hash: string): string {
  return (hash && context?.voiceResolver?.resolve(hash)) || ''
}

/** Returns undefined when the line sounds the same in every language. */
export function createVoiceLocalizationRef(
  block: ChapterBlock,
  voiceHash: string,
  context: ChapterCompileContext | undefined,
): VoiceLocalizationRef | undefined {
  const source = context?.dataSource
  const overrides = block.props?.localizedVoiceHashesJson
  if (!source?.getLocalizationData) return undefined
  const hasOverride = Object.keys(parseLocalizedVoiceHashes(overrides)).length > 0
  // A table entry counts even if it lacks the language played later; the resolver then falls back
  // to the authored voice.
  if (!hasOverride && !voiceTableEntry(source.getLocalizationData(), voiceHash)) return undefined
  return {
    resolverKind: 'catalog',
    // The localization data is fetched again on each call, so the resolver does not hold on to
    // what was there at compile time.
    resolve: (locale) =>
      resolveVoicePath(
        context,
        resolveRuntimeLocalizedVoiceHash(source.getLocalizationData?.(), locale, voiceHash, overrides),
      ),
  }
}

/** Follows the language's fallbacks until one has a recording; the authored voice when none has. */
function resolveRuntimeLocalizedVoiceHash(
  data: LocalizationData | null | undefined,
  locale: string,
  voiceHash: string,
  localizedVoiceHashesJson: unknown,
): string {
  if (!data) return voiceHash
  // An empty voice source locale falls through to the general source locale, as `||` passes over
  // empty strings.
  const sourceLocale = data.voiceSourceLocale || data.sourceLocale || ''
  const entry = voiceTableEntry(data, voiceHash)
  for (const code of localeChain(data, locale)) {
    // An empty hash means that this language has no recording, so the next fallback gets its turn.
    const { hash } = resolveVoiceSlot({ voiceHash, localizedVoiceHashesJson }, code, sourceLocale, entry)
    if (hash) return hash
  }
  return voiceHash
}

function resolveVoiceSlot(
  props: BlockProps,
  locale: string,
  voiceSourceLocale: string,
  tableEntry: HashesByLocale | undefined,
): VoiceSlot {
  const original: VoiceSlot = { hash: readText(props.voiceHash), source: 'original' }
  const overrides = parseLocalizedVoiceHashes(props.localizedVoiceHashesJson)
  const override: VoiceSlot = { hash: hashForLocale(overrides, locale), source: 'override' }
  const table: VoiceSlot = { hash: hashForLocale(tableEntry, locale), source: 'table' }
  // In the language of the authored voice the original comes first. In others it is left out, so
  // that it cannot end the chain early: with Japanese originals and a chain of French, then
  // English, an English table entry is still reached.
  const slots = isSameLocale(locale, voiceSourceLocale) ? [original, override] : [override, table]
  return slots.find(({ hash }) => hash) ?? { hash: '', source: 'none' }
}

function parseLocalizedVoiceHashes(json: unknown): HashesByLocale {
  // Most lines have none, and a parse that fails costs an exception.
  return json ? readEntries(readJsonText(json), optionalTrimmed) : {}
}

/**
 * The table is keyed by the authored hash, so a line without a voice has no entry.
 */
function voiceTableEntry(data: LocalizationData | null, voiceHash: string): HashesByLocale | undefined {
  return voiceHash ? ownValue(data?.voiceTable, voiceHash) : undefined
}

function hashForLocale(hashes: HashesByLocale | undefined, locale: string): string {
  // Codes are compared as locales, not as plain keys, and the first match wins.
  return readText(Object.entries(hashes ?? {}).find(([code]) => isSameLocale(code, locale))?.[1])
}
