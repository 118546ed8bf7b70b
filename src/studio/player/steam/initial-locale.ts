import type { StudioLocale } from '@engine/i18n/languages'

/** The language in which the Steam panel opens. */
export function initialLocale(browserLanguage = navigator.language): StudioLocale {
  if (/^ja/i.test(browserLanguage)) return 'ja-JP'
  if (/^zh-(tw|hk|hant)/i.test(browserLanguage)) return 'zh-TW'
  return /^zh/i.test(browserLanguage) ? 'zh-CN' : 'en-US'
}
