import { COUNT_MESSAGES } from './count-messages'
import type { CountMessage, DictionariesByLocale, StudioDictionary } from './dictionary'
import { PLAYER_LABELS } from './labels'
import { MERGE_ORDER, type TableName } from './merge-order'
import { RUNTIME_MESSAGES } from './runtime-messages'
import { SCREEN_TEXTS } from './screen-texts'
import { PANEL_TEXTS } from './steam'
import { STUDIO_TABLES } from './studio-texts'

/** Both tables are keyed by locale code, and never change once a lookup has seen them. */
export interface TranslationCatalogue {
  dictionaries: DictionariesByLocale
  countMessages: ReadonlyMap<string, ReadonlyMap<string, CountMessage>>
}

export type TranslationTables = Readonly<Partial<Record<TableName, DictionariesByLocale>>>

const TABLES: TranslationTables = {
  ...STUDIO_TABLES,
  steam: PANEL_TEXTS,
  'components-visual-ui': SCREEN_TEXTS,
  'runtime-shared': RUNTIME_MESSAGES,
  'player-labels': PLAYER_LABELS,
  'additional-locale': PLAYER_LABELS,
}

export const STUDIO_CATALOGUE: TranslationCatalogue = {
  dictionaries: mergeTables(TABLES),
  countMessages: COUNT_MESSAGES,
}

/** A text keeps the place where it first entered, and takes its last translation. */
export function mergeTables(tables: TranslationTables): DictionariesByLocale {
  const mergeLocale = (locale: string, order: readonly TableName[]): StudioDictionary =>
    new Map(order.flatMap((name) => [...(tables[name]?.get(locale) ?? [])]))
  return new Map(Object.entries(MERGE_ORDER).map(([locale, order]) => [locale, mergeLocale(locale, order)]))
}
