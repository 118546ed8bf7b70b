import { ownValue } from '@engine/base/records'
import { readText, readTrimmed } from '@engine/content/read'
import type { ChapterBlock, ChapterCompileContext } from '@engine/types/chapter'
import type { LocalizationData, LocalizationRef } from '@engine/types/localization'

/** Returns undefined when the text could never be translated. The catalogue is read when the text is shown. */
export function createLocalizationRef(
  block: Pick<ChapterBlock, 'id'>,
  field: string,
  context: ChapterCompileContext | undefined,
): LocalizationRef | undefined {
  const blockId = readTrimmed(block.id)
  const source = context?.dataSource
  if (!blockId || !source?.getLocalizationData) return undefined
  return {
    blockId,
    field,
    resolverKind: 'catalog',
    resolve: (...request) => resolveRuntimeLocalizedText(source.getLocalizationData?.(), ...request),
  }
}

/** Follows the language's fallbacks until one has the text or is the language the story was written in. */
function resolveRuntimeLocalizedText(
  data: LocalizationData | null | undefined,
  locale: string,
  blockId: string,
  field: string,
  fallback: string,
): string {
  if (!data || !blockId) return fallback
  for (const code of localeChain(data, locale)) {
    if (code === data.sourceLocale) break
    const text = readText(ownValue(ownValue(ownValue(data.catalogs, code), blockId), field))
    if (text) return text
  }
  return fallback
}

/** The project's own code for the locale (its default for an unknown one) and then its fallbacks, each once. */
export function localeChain({ languages = [], defaultLocale }: LocalizationData, locale: string): Set<string> {
  const find = (code: string) => languages.find((language) => isSameLocale(language.code, code))
  const chain = new Set<string>()
  let code = find(locale)?.code ?? defaultLocale
  while (code && !chain.has(code)) {
    chain.add(code)
    code = find(code)?.fallback
  }
  return chain
}

/** "zh_cn" and "zh-CN" name the same language. */
export function isSameLocale(a: string, b: string): boolean {
  const fold = (code: string) => readTrimmed(code).replaceAll('_', '-').toLowerCase()
  return fold(a) === fold(b)
}
