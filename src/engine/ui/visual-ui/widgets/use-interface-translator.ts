import { interpolate, type PlaceholderValues } from '@engine/i18n/format'
import { DEFAULT_STUDIO_LOCALE } from '@engine/i18n/languages'
import type { VisualUIInterfaceText, VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { useCallback, useSyncExternalStore } from 'react'

/** Takes a Chinese source text with {name} placeholders, and returns the text to show. */
export type InterfaceTranslator = (text: string, values?: PlaceholderValues) => string

const SOURCE_TEXT: VisualUIInterfaceText = {
  subscribe: () => () => {},
  getLocale: () => DEFAULT_STUDIO_LOCALE,
  translate: interpolate,
}

/** The translator is a new function for each locale, so that memoised texts follow it. */
export function useVisualUIInterfaceTranslator(services: VisualUIRuntimeServices): InterfaceTranslator {
  const source = services.interfaceText ?? SOURCE_TEXT
  const subscribe = useCallback((listener: () => void) => source.subscribe(listener), [source])
  const locale = useSyncExternalStore(subscribe, () => source.getLocale())
  // biome-ignore lint/correctness/useExhaustiveDependencies: `translate` answers differently for each locale.
  return useCallback((text, values) => source.translate(text, values), [source, locale])
}
