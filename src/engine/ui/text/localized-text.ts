import { createLogger } from '@engine/base/log'
import { readText } from '@engine/content/read'
import type { QEVEngine } from '@engine/types/engine'
import type { LocalizationRef, VoiceLocalizationRef } from '@engine/types/localization'
import { I18N_VARIABLE_NAME, I18N_VOICE_VARIABLE_NAME } from '@engine/types/variables'

const log = createLogger('[i18n]')

/** An authored text in the game's current language; as authored when it has no translation. */
export function resolveRuntimeLocalizedText(engine: QEVEngine, text: string, reference?: LocalizationRef): string {
  if (!reference) return text
  const locale = readText(engine.getSystemVariableValue(I18N_VARIABLE_NAME))
  try {
    return reference.resolve(locale, reference.blockId, reference.field, text)
  } catch (error) {
    log.warn(`解析译文失败: ${reference.blockId}/${reference.field}`, error)
    return text
  }
}

/** A voice file in the voice language, which follows the game's language until the player picks one. */
export function resolveRuntimeLocalizedVoice(
  engine: QEVEngine,
  voice: string | undefined,
  reference?: VoiceLocalizationRef,
): string | undefined {
  if (!reference) return voice
  const locale =
    readText(engine.getSystemVariableValue(I18N_VOICE_VARIABLE_NAME)) ||
    readText(engine.getSystemVariableValue(I18N_VARIABLE_NAME))
  try {
    return reference.resolve(locale)
  } catch (error) {
    log.warn('解析配音失败', error)
    return voice
  }
}
