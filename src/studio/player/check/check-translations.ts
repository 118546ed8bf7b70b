import { isRecord, ownValue } from '@engine/base/records'
import { readCharacters } from '@engine/content/character/record'
import { readRecord, readText, readTrimmed } from '@engine/content/read'
import { resolveDialogueNameLocalization } from '@engine/scripting/compiler/converters/dialogue/speaker-name'
import { blockTypes } from '@engine/scripting/compiler/converters/table'
import { localeChain } from '@engine/scripting/compiler/localization'
import type { LocalizationData } from '@engine/types/localization'
import type { ProjectMeta } from '@engine/types/project-meta'
import { createManifestDataSource } from '../project/data-source'
import { checkName, type ProjectNames, unknownName } from './project-names'
import { storedBlocksOf } from './stored-blocks'

/** The names of the texts that can be translated, by the id of their block or character. */
type TranslatedTexts = ReadonlyMap<string, ReadonlySet<string>>

/** What a project's translations and voices in other languages name in vain. `chapters` are all that it has. */
export function checkTranslations(meta: ProjectMeta, chapters: readonly unknown[], { voices }: ProjectNames): string[] {
  const localization = createManifestDataSource(meta).getLocalizationData()
  if (!localization) return []
  const { catalogs, voiceTable } = localization
  const locales = localesOf(localization)
  const texts = collectTexts(meta, chapters)
  return [
    ...Object.entries(readRecord(catalogs)).flatMap(([locale, catalog]) =>
      [
        ...checkName('语言', locale, locales),
        ...Object.entries(readRecord(catalog)).flatMap(([id, entry]) => checkEntry(id, entry, texts)),
      ].map((finding) => `catalogs 的 "${locale}"：${finding}`),
    ),
    ...Object.entries(readRecord(voiceTable)).flatMap(([voice, byLocale]) =>
      [
        ...checkName('语音', voice, voices),
        ...(isRecord(byLocale) ? [] : ['必须写成 { "语言": "语音" }，否则不起作用']),
        ...Object.entries(readRecord(byLocale)).flatMap(([locale, translated]) => [
          ...checkName('语言', locale, locales),
          ...checkName('语音', readText(translated), voices),
        ]),
      ].map((finding) => `voiceTable 的 "${voice}"：${finding}`),
    ),
  ]
}

/** Every language in which a text or a voice may be looked for. */
function localesOf(localization: LocalizationData): string[] {
  const { languages = [], sourceLocale = '' } = localization
  const codes = ['', ...languages.map(({ code }) => code)]
  return [...new Set([sourceLocale, ...codes.flatMap((code) => [...localeChain(localization, code)])])]
}

function checkEntry(id: string, entry: unknown, texts: TranslatedTexts): string[] {
  const known = texts.get(id)
  if (!known) return [unknownName('块（id）', id, [...texts.keys()])]
  if (!isRecord(entry)) return [`"${id}" 必须写成 { "text": "…" }，否则不起作用`]
  return Object.keys(entry)
    .flatMap((name) => checkName('文本', name, [...known]))
    .map((finding) => `"${id}" ${finding}`)
}

function collectTexts({ characters }: ProjectMeta, chapters: readonly unknown[]): TranslatedTexts {
  const texts = new Map<string, Set<string>>()
  const add = (id: string, names: readonly string[]) => texts.set(id, new Set([...(texts.get(id) ?? []), ...names]))
  for (const character of readCharacters(characters?.characters)) {
    for (const variant of ['', ...(character.nameVariants ?? []).map(({ id }) => id)]) {
      const name = resolveDialogueNameLocalization(character, variant)
      if (name) add(name.blockId, [name.field])
    }
  }
  for (const { block } of chapters.flatMap(storedBlocksOf)) {
    const { id, type, props } = block
    const { showsContent, translatedProps } = ownValue(blockTypes, readText(type)) ?? {}
    if (readTrimmed(id) === '') continue
    add(readTrimmed(id), [...(showsContent ? ['text'] : []), ...(translatedProps?.(readRecord(props)) ?? [])])
  }
  return texts
}
