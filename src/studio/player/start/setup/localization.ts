/*
 * Tells the engine which game and voice languages a project offers, then settles the ones in use.
 * The lists and counts are set even without localization data; after that the stored choices are
 * checked against the offer and written to system variables.
 */
import { anyText } from '@engine/content/optional-fields'
import { setRuntimeGameLanguages, setRuntimeVoiceLanguages } from '@engine/i18n/runtime-languages'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { LocalizationData } from '@engine/types/localization'
import type { ManifestDataSource } from '@engine/types/project'
import {
  I18N_LANGUAGE_COUNT_VARIABLE_NAME,
  I18N_VARIABLE_NAME,
  I18N_VOICE_LANGUAGE_COUNT_VARIABLE_NAME,
  I18N_VOICE_VARIABLE_NAME,
} from '@engine/types/variables'

/** Keeps the languages the player chose while the project still offers them. Returns the game language. */
export function configureLocalizationVariable(engine: QEVEngine, dataSource: ManifestDataSource): string | null {
  const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
  const data = dataSource.getLocalizationData?.()
  const languages = (data?.languages ?? []).map(({ code, name }) => ({ code, name: anyText(name) ?? code }))
  const voiced = voicedLocales(data ?? {})
  const voiceLanguages = languages.filter(({ code }) => voiced.has(code))
  setRuntimeGameLanguages(engine, languages)
  setRuntimeVoiceLanguages(engine, voiceLanguages)
  // The count never falls below 1, even where the project lists no language.
  variables.setSystemValue(I18N_LANGUAGE_COUNT_VARIABLE_NAME, Math.max(languages.length, 1))
  variables.setSystemValue(I18N_VOICE_LANGUAGE_COUNT_VARIABLE_NAME, Math.max(voiceLanguages.length, 1))
  // Without localization data the stored choices stay untouched.
  if (!data) return null

  const offered = (wanted: unknown) => languages.find(({ code }) => code === wanted)?.code
  const chosen = offered(variables.getValue(I18N_VARIABLE_NAME))
  // With `en` and `ja` offered, a stored `fr` and the default `ja`, the result is `ja`. The source
  // locale comes last and is taken without a check.
  const language = chosen ?? offered(data.defaultLocale) ?? data.sourceLocale ?? ''
  variables.setSystemValue(I18N_VARIABLE_NAME, language)
  const storedVoice = variables.getValue(I18N_VOICE_VARIABLE_NAME)
  const voice = offered(storedVoice) ?? ''
  if (voice !== storedVoice) variables.setSystemValue(I18N_VOICE_VARIABLE_NAME, voice)
  return language
}

/**
 * The voice's source locale counts as voiced even with no `voiceTable`; the others are the locale
 * keys found in its entries.
 */
function voicedLocales({ voiceSourceLocale, sourceLocale, voiceTable }: LocalizationData): Set<string | undefined> {
  const translated = Object.values(voiceTable ?? {}).flatMap((byLocale) => Object.keys(byLocale ?? {}))
  return new Set([voiceSourceLocale || sourceLocale, ...translated])
}
