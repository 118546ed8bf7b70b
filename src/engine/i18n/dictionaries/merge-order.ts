/*
 * Fixes the order in which named tables are merged into each locale's dictionary. Three locales
 * share one long order and four share a shorter one, both ending in the same tables. Order counts
 * twice: the last table with a text supplies the translation, while the first one fixes its place,
 * which decides between equally long templates. The table names are derived from these lists, so a
 * table must be listed here before it can be supplied.
 */
import type { StudioLocale } from '../languages'

// A text may stand in several tables, and the last of them wins. A table that nobody has written yet adds nothing.

const MAIN = [
  'character-dialogue',
  'live2d-controls',
  'chapter-resource-search',
  'game-language',
  'translation',
  'portrait-skins',
  'dialogue-hyperlink',
  'floating-text',
  'inline-camera',
  'character-animation',
  'adjust-volume',
  'loading-strategy',
  'start-page',
  'scene-particle',
  'debug-recording',
  'creator-community',
  'sequence-timeline',
  'character-portrait-profile',
  'differential-portrait',
  'script-suggestions',
  'steam',
  'game-stats',
  'galgame-theme',
  'system',
  'develop-local',
  'components-blocks',
  'components-content-tools',
  'components-editor-characters',
  'components-modules-core',
  'components-personalization-extra',
  'components-remaining',
  'components-stage-tools',
  'components-shell',
  'components-visual-ui',
  'runtime-shared',
  'git-clone',
  'git-workspace',
  'smart-templates',
  'workflow',
  'common-labels',
  'player-labels',
  'differential-script',
  'tab-menu-character',
  'differential-assembly',
  'sound-control',
  'script-export',
  'visual-ui-custom-css',
  'performance-segment',
] as const

/**
 * Merged later, so these override MAIN where both hold the same text.
 */
const AFTER_MAIN = [
  'community-emoji',
  'cg-album',
  'visual-ui-preview',
  'font-download',
  'workshop-import',
  'external-url',
  'chapter-flow',
  'position-preset',
  'onboarding',
  'patch-recovery',
  'full-package-update',
  'creator-statistics',
] as const

/**
 * "additional-locale" stands first, so every other table here can override it.
 */
const ADDITIONAL = [
  'additional-locale',
  'translation',
  'character-dialogue',
  'variable-groups',
  'position-preset',
  'community-emoji',
  'cg-album',
  'visual-ui-preview',
] as const

/**
 * "variable-groups" is in ADDITIONAL as well. Its earlier entry can fix a text's place, and this
 * one makes its translation win.
 */
const LAST = ['comment-notes', 'variable-groups'] as const

const FIRST_LOCALES_ORDER = [...MAIN, ...AFTER_MAIN, ...LAST] as const
const ADDITIONAL_LOCALES_ORDER = [...ADDITIONAL, ...LAST] as const

/**
 * Relies on "as const" above; without it this would widen to string, and a misspelt table name
 * would compile.
 */
export type TableName = (typeof FIRST_LOCALES_ORDER)[number] | (typeof ADDITIONAL_LOCALES_ORDER)[number]

/** The tables of each locale's dictionary, in the order in which they are merged. */
export const MERGE_ORDER = {
  'zh-TW': FIRST_LOCALES_ORDER,
  'ja-JP': FIRST_LOCALES_ORDER,
  'en-US': FIRST_LOCALES_ORDER,
  'ar-SA': ADDITIONAL_LOCALES_ORDER,
  'de-DE': ADDITIONAL_LOCALES_ORDER,
  'fr-FR': ADDITIONAL_LOCALES_ORDER,
  'it-IT': ADDITIONAL_LOCALES_ORDER,
} as const satisfies Partial<Record<StudioLocale, readonly TableName[]>>
