/*
 * Supplies the studio's own tables, keyed by the names that the merge order knows, for the
 * catalogue to combine with the player's.
 */
import type { TranslationTables } from './catalogue'
import { type DictionariesByLocale, fromRecord, fromTuples, fromValues, underContext } from './dictionary'

// The authoring studio shows the player as its preview, and its texts go through the same lookup.

const CONTENT_TOOLS = fromRecord({
  '选择素材 · {name}': 'Choose an asset · {name}',
  '{action} · {name}': '{action} · {name}',
})
/**
 * Paired with the keys of CONTENT_TOOLS by position. Only the length is checked, so two swapped
 * texts would go unnoticed.
 */
const CONTENT_TOOLS_ZH_TW = ['選擇素材 · {name}', '{action} · {name}']

/**
 * Columns follow the locale list given here: Traditional Chinese, Japanese, English. fromRows
 * expects English first.
 */
const STATISTICS_TITLE = fromTuples(['zh-TW', 'ja-JP', 'en-US'], { 统计: ['統計', '統計', 'Statistics'] })

/** The title is also looked up without its context. */
const CREATOR_STATISTICS: DictionariesByLocale = new Map(
  [...STATISTICS_TITLE].map(([locale, title]) => [
    locale,
    new Map([...underContext('creator-statistics', title), ...title]),
  ]),
)

/**
 * The English "{count} projects" has no singular; that comes from the plural forms in
 * count-messages.
 */
export const STUDIO_TABLES: TranslationTables = {
  'start-page': fromTuples(['zh-TW', 'ja-JP', 'en-US'], {
    '共 {count} 个工程': ['共 {count} 個專案', 'プロジェクト {count} 件', '{count} projects'],
  }),
  'components-content-tools': new Map([
    ['en-US', CONTENT_TOOLS],
    ['zh-TW', fromValues(CONTENT_TOOLS, CONTENT_TOOLS_ZH_TW, 'content-tool Traditional Chinese')],
  ]),
  'common-labels': fromTuples(['zh-TW', 'ja-JP', 'en-US'], {
    '启用{label}': ['啟用{label}', '{label}を有効にする', 'Turn on {label}'],
    '停用{label}': ['停用{label}', '{label}を無効にする', 'Turn off {label}'],
    等待: ['等待', '待機中', 'Waiting'],
    '处理中…': ['處理中…', '処理中…', 'Working…'],
  }),
  'creator-statistics': CREATOR_STATISTICS,
}
