type TextDirection = 'ltr' | 'rtl'

interface StudioLanguage {
  value: string
  /** The locale's name for itself. */
  label: string
  direction: TextDirection
}

/** The locales of the player's own interface. They have nothing to do with a game's languages. */
const STUDIO_LANGUAGES = [
  { value: 'zh-CN', label: '简体中文', direction: 'ltr' },
  { value: 'zh-TW', label: '繁體中文', direction: 'ltr' },
  { value: 'ja-JP', label: '日本語', direction: 'ltr' },
  { value: 'en-US', label: 'English', direction: 'ltr' },
  { value: 'ar-SA', label: 'العربية', direction: 'rtl' },
  { value: 'de-DE', label: 'Deutsch', direction: 'ltr' },
  { value: 'fr-FR', label: 'Français', direction: 'ltr' },
  { value: 'it-IT', label: 'Italiano', direction: 'ltr' },
] as const satisfies readonly StudioLanguage[]

export type StudioLocale = (typeof STUDIO_LANGUAGES)[number]['value']

const SUPPORTED_STUDIO_LOCALES: readonly StudioLocale[] = STUDIO_LANGUAGES.map(({ value }) => value)

/** Also the language that every interface text is written in, so it has no dictionary. */
export const DEFAULT_STUDIO_LOCALE: StudioLocale = 'zh-CN'

export function isStudioLocale(value: unknown): value is StudioLocale {
  return SUPPORTED_STUDIO_LOCALES.some((locale) => locale === value)
}

export function getLocaleTextDirection(code = ''): TextDirection {
  return /^(?:ar|he|fa|ur)(?:-|$)/i.test(code) ? 'rtl' : 'ltr'
}
