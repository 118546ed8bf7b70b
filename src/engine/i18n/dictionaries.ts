/** Source text or context key to translation. Of two equally long templates, the one entered first wins. */
export type StudioDictionary = ReadonlyMap<string, string>

/** The plural forms of one source text. */
export type CountMessage = Readonly<Partial<Record<Intl.LDMLPluralRule, string>>>

/** Both tables are keyed by locale code, and never change once a lookup has seen them. */
export interface TranslationCatalogue {
  dictionaries: ReadonlyMap<string, StudioDictionary>
  countMessages: ReadonlyMap<string, ReadonlyMap<string, CountMessage>>
}

export const STUDIO_CATALOGUE: TranslationCatalogue = { dictionaries: new Map(), countMessages: new Map() }
