import { getOrCreate } from '@engine/base/maps'
import { STUDIO_CATALOGUE } from './dictionaries/catalogue'
import { installStudioI18nDomBridge } from './dom-bridge'
import { interpolate } from './format'
import { DEFAULT_STUDIO_LOCALE, type StudioLocale } from './languages'
import { LocaleTranslator, type StudioTextOptions } from './locale-translator'
import { PageLocale } from './page-locale'

// The interface locale belongs to the page: all engines in it share these.
const pageLocale = new PageLocale((root) =>
  installStudioI18nDomBridge({ root, translate: (text) => translateStudioText(text) }),
)
const translators = new Map<string, LocaleTranslator>()

/**
 * Starts localisation and returns the function that stops it.
 * @public For pages that can end their localisation. The player keeps it for life.
 */
export function initializeStudioI18n(): () => void {
  pageLocale.start()
  return () => pageLocale.stop()
}

/** The first call starts localisation for the life of the page. */
export function getStudioLocale(): StudioLocale {
  return pageLocale.get()
}

/** @public For pages that draw their texts anew in another language. */
export function subscribeStudioLocale(listener: () => void): () => void {
  return pageLocale.subscribe(listener)
}

/** The text to show for a Chinese source text. A lookup that names its locale never starts localisation. */
export function translateStudioText(
  source: string,
  locale: string = getStudioLocale(),
  options: StudioTextOptions = {},
): string {
  if (locale === DEFAULT_STUDIO_LOCALE) return interpolate(source, options.values)
  const translator = getOrCreate(translators, locale, () => new LocaleTranslator(locale, STUDIO_CATALOGUE))
  return translator.translate(source, options)
}
