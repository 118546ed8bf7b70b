import { STEAM_FEATURE_DICTIONARIES } from '../steam-text'
import type { DictionariesByLocale } from './dictionary'

/** Steam's wording of these differs from that of all other screens. */
const COMMON_TEXTS = new Set(['不可用', '未启用', '操作失败', '处理中…'])

export const PANEL_TEXTS: DictionariesByLocale = new Map(
  [...STEAM_FEATURE_DICTIONARIES].map(([locale, texts]) => [
    locale,
    new Map([...texts].filter(([source]) => !COMMON_TEXTS.has(source))),
  ]),
)
