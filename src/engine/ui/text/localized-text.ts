import { createLogger } from '@engine/base/log'
import type { QEVEngine } from '@engine/types/engine'
import type { LocalizationRef } from '@engine/types/localization'
import { I18N_VARIABLE_NAME } from '@engine/types/variables'

const log = createLogger('[i18n]')

/** An authored text in the game's current language; as authored when it has no translation. */
export function resolveRuntimeLocalizedText(engine: QEVEngine, text: string, reference?: LocalizationRef): string {
  if (!reference) return text
  const locale = engine.getSystemVariableValue(I18N_VARIABLE_NAME)
  try {
    return reference.resolve(typeof locale === 'string' ? locale : '', reference.blockId, reference.field, text)
  } catch (error) {
    log.warn(`解析译文失败: ${reference.blockId}/${reference.field}`, error)
    return text
  }
}
