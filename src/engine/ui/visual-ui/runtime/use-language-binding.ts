import { readText } from '@engine/content/read'
import { I18N_VARIABLE_NAME, I18N_VOICE_VARIABLE_NAME } from '@engine/types/variables'
import type { VisualUIHost, VisualUILanguageBinding } from '@engine/types/visual-ui-runtime'
import { useCallback, useMemo, useSyncExternalStore } from 'react'
import { runVisualUIAction } from './actions'
import { log } from './log'

/**
 * Binds a select to the voice language for the key "voiceLanguage", and to the game's language for any other. Until the
 * player picks a voice language, voices follow the game's.
 */
export function useLanguageBinding(host: VisualUIHost, bindKey: string): VisualUILanguageBinding {
  const isVoice = bindKey === 'voiceLanguage'
  const languages = isVoice ? host.getVoiceLanguages() : host.getGameLanguages()
  const options = useMemo(() => languages.map(({ code, name }) => ({ value: code, label: name || code })), [languages])

  const subscribe = useCallback((onChange: () => void) => host.subscribeVariables(onChange), [host])
  const value = useSyncExternalStore(subscribe, () => {
    const voiceLanguage = isVoice && readText(host.getVariable(I18N_VOICE_VARIABLE_NAME))
    return voiceLanguage || readText(host.getVariable(I18N_VARIABLE_NAME))
  })

  function set(locale: string): void {
    if (!options.some((option) => option.value === locale)) return
    const type = isVoice ? 'system.setVoiceLanguage' : 'system.setLanguage'
    runVisualUIAction({ type, locale }, host).catch((error) => log.error(`切换语言失败 type=${type}`, error))
  }
  return { options, value, set }
}
