/** How an operation finds the translation of one of its texts when it runs. */
export interface LocalizationRef {
  /** The id of the block, or "character:" and the character's id for a name. */
  blockId: string
  /** Which text of the block, such as "text", "name" or "choice.0.text". */
  field: string
  resolverKind: 'catalog'
  resolve(locale: string, blockId: string, field: string, fallback: string): string
}

/** How a line finds its voice file for a locale when it runs. */
export interface VoiceLocalizationRef {
  resolverKind: 'catalog'
  resolve(locale: string): string
}

/** The references of an operation that shows several texts, by field name. */
export type LocalizationRefs = Partial<Record<string, LocalizationRef>>

interface LocalizationLanguage {
  code: string
  name?: string
  /** The language to try when this one has no translation. */
  fallback?: string
}

/** The project's translations. */
export interface LocalizationData {
  /** The language the texts are authored in. */
  sourceLocale?: string
  defaultLocale?: string
  /** The language of the authored voices; `sourceLocale` when absent. */
  voiceSourceLocale?: string
  languages?: LocalizationLanguage[]
  /** Locale, then block id, then field. */
  catalogs?: Record<string, Record<string, Record<string, string>>>
  /** Authored voice hash, then locale, to the hash of the translated voice. */
  voiceTable?: Record<string, Record<string, string>>
}
