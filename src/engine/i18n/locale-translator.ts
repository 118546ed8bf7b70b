/*
 * Turns a Chinese source text into the wording of one locale, and falls back to the source where
 * nothing matches. `translate` picks a wording first and fills its placeholders last. A text that
 * arrives already filled goes the other way round: a template recovers its values, which are then
 * put into the translation. Results of that path are cached, hits and misses alike.
 */
import { isFiniteNumber } from '@engine/base/numbers'
import type { TranslationCatalogue } from './dictionaries/catalogue'
import type { CountMessage, StudioDictionary } from './dictionaries/dictionary'
import { formatStudioTemplate, PLACEHOLDER_PATTERN, type PlaceholderValues } from './format'
import { compileTemplates, type LocaleTemplates, matchTemplate, translationKey } from './templates'

export const MAX_INTERPOLATED_CACHE_ENTRIES = 2048

/**
 * Accepts `12` and `1.5`, but not `-3` or `1,234`, which stay without a plural form.
 */
const PLAIN_NUMBER = /^\d+(?:\.\d+)?$/

export interface StudioTextOptions {
  values?: PlaceholderValues
  context?: string
}

/** Remembers a hit or a miss. Entries leave in the order they came. */
export function cacheInterpolatedTranslation(
  cache: Map<string, string | undefined>,
  text: string,
  result: string | undefined,
): void {
  // A `Map` iterates in insertion order, so its first key is the oldest.
  const [oldest] = cache.keys()
  if (oldest !== undefined && cache.size >= MAX_INTERPOLATED_CACHE_ENTRIES) cache.delete(oldest)
  cache.set(text, result)
}

/** The lookup of one locale. Every Chinese text of the page passes through it, so all it prepares is kept. */
export class LocaleTranslator {
  private readonly dictionary: StudioDictionary
  private readonly countMessages: ReadonlyMap<string, CountMessage> | undefined
  private readonly interpolatedTranslations = new Map<string, string | undefined>()
  private templates: LocaleTemplates | undefined
  private pluralRules: Intl.PluralRules | undefined

  constructor(
    private readonly locale: string,
    catalogue: TranslationCatalogue,
  ) {
    this.dictionary = catalogue.dictionaries.get(locale) ?? new Map()
    this.countMessages = catalogue.countMessages.get(locale)
  }

  translate(source: string, { values, context }: StudioTextOptions = {}): string {
    // The count form comes first and ignores the context. A context without an entry of its own
    // falls back to the bare source, but never to the templates.
    const text =
      this.selectCountMessage(source, values?.count) ??
      this.dictionary.get(translationKey(source, context)) ??
      (context ? this.dictionary.get(source) : this.translateInterpolatedSource(source)) ??
      source
    return formatStudioTemplate(text, values, this.locale)
  }

  private selectCountMessage(source: string, count: unknown): string | undefined {
    const message = this.countMessages?.get(source)
    if (!message || !isFiniteNumber(count)) return undefined
    this.pluralRules ??= new Intl.PluralRules(this.locale)
    // German selects `one` for 1 and `other` for 1234. A category without a form also reads
    // `other`.
    return message[this.pluralRules.select(count)] ?? message.other
  }

  /** For a text whose placeholders were filled before it got here, as all text of the live page was. */
  private translateInterpolatedSource(text: string): string | undefined {
    // An unfilled `删除 · {name}` would otherwise match a template, with `{name}` taken for a value.
    if (text.search(PLACEHOLDER_PATTERN) >= 0) return undefined
    // `has` is needed because a remembered miss is stored as `undefined`.
    if (this.interpolatedTranslations.has(text)) return this.interpolatedTranslations.get(text)
    const result = this.translateByTemplate(text)
    cacheInterpolatedTranslation(this.interpolatedTranslations, text, result)
    return result
  }

  private translateByTemplate(text: string): string | undefined {
    this.templates ??= compileTemplates(this.dictionary)
    const match = matchTemplate(this.templates, text)
    if (!match) return undefined
    const { source, translation, values } = match
    // `NaN` makes `selectCountMessage` decline, so `共 许多 个工程` keeps the plain translation.
    const count = PLAIN_NUMBER.test(values.count ?? '') ? Number(values.count) : Number.NaN
    const form = this.selectCountMessage(source, count)
    return form === undefined
      ? formatStudioTemplate(translation, values, this.locale)
      : formatStudioTemplate(form, { ...values, count }, this.locale)
  }
}
