import { createLogger } from '@engine/base/log'
import type { QEVEngine } from '@engine/types/engine'
import type { LocalizationRef } from '@engine/types/localization'

const log = createLogger('[i18n]')

/** An authored text in the game's current language; as authored when it has no translation. */
export function resolveRuntimeLocalizedText(engine: QEVEngine, text: string, reference?: LocalizationRef): string {
  if (!reference) return text
  const locale = engine.getSystemVariableValue('I18N')
  try {
    return reference.resolve(typeof locale === 'string' ? locale : '', reference.blockId, reference.field, text)
  } catch (error) {
    log.warn(`解析译文失败: ${reference.blockId}/${reference.field}`, error)
    return text
  }
}
