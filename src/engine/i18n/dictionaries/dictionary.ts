import type { StudioLocale } from '../languages'
import { translationKey } from '../templates'

/** Source text or context key to translation. Of two equally long templates, the one entered first wins. */
export type StudioDictionary = ReadonlyMap<string, string>

export type DictionariesByLocale = ReadonlyMap<string, StudioDictionary>

/** The plural forms of one source text. */
export type CountMessage = Readonly<Partial<Record<Intl.LDMLPluralRule, string>>>

type ColumnsOf<Locales extends readonly StudioLocale[]> = { readonly [Column in keyof Locales]: string }

/** A source text, then its English, Japanese and Traditional Chinese. */
type TranslationRow = readonly [source: string, enUS: string, jaJP: string, zhTW: string]

/** From a table that gives each source text one translation for each of these locales, in their order. */
export function fromTuples<const Locales extends readonly StudioLocale[]>(
  locales: Locales,
  table: Readonly<Record<string, ColumnsOf<Locales>>>,
): DictionariesByLocale {
  const rows = Object.entries<readonly string[]>(table)
  return new Map(
    locales.map((locale, column) => [locale, new Map(rows.map(([key, row]) => [key, row[column] ?? key]))]),
  )
}

export function fromRows(rows: readonly TranslationRow[]): DictionariesByLocale {
  return new Map([
    ['en-US', new Map(rows.map(([source, enUS]) => [source, enUS]))],
    ['ja-JP', new Map(rows.map(([source, , jaJP]) => [source, jaJP]))],
    ['zh-TW', new Map(rows.map(([source, , , zhTW]) => [source, zhTW]))],
  ])
}

export function fromRecord(translations: Readonly<Record<string, string>>): StudioDictionary {
  return new Map(Object.entries(translations))
}

/** Pairs the texts with the keys of another locale's dictionary. A missing text would shift all that follow it. */
export function fromValues(model: StudioDictionary, values: readonly string[], name: string): StudioDictionary {
  if (values.length !== model.size) throw new Error(`Studio ${name} dictionary is out of sync`)
  return new Map([...model.keys()].map((source, index) => [source, values[index] ?? source]))
}

export function underContext(context: string, dictionary: StudioDictionary): StudioDictionary {
  return new Map([...dictionary].map(([source, translation]) => [translationKey(source, context), translation]))
}

/** The plural forms of a counted noun. The dual is a whole phrase; the last form follows eleven to ninety-nine. */
export function arabicNoun(singular: string, dual: string, plural: string, afterEleven: string): CountMessage {
  return {
    zero: `{count} ${plural}`,
    one: `${singular} واحد`,
    two: dual,
    few: `{count} ${plural}`,
    many: `{count} ${afterEleven}`,
    other: `{count} ${singular}`,
  }
}
