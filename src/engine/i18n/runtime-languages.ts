import type { QEVEngine } from '@engine/types/engine'

export interface RuntimeLanguage {
  readonly code: string
  readonly name: string
}

type LanguageList = readonly RuntimeLanguage[]

const NO_RUNTIME_GAME_LANGUAGES: LanguageList = Object.freeze([])

const gameLanguages = new WeakMap<QEVEngine, LanguageList>()
const voiceLanguages = new WeakMap<QEVEngine, LanguageList>()

export function setRuntimeGameLanguages(engine: QEVEngine, languages: LanguageList): void {
  gameLanguages.set(engine, frozenCopy(languages))
}

export function setRuntimeVoiceLanguages(engine: QEVEngine, languages: LanguageList): void {
  voiceLanguages.set(engine, frozenCopy(languages))
}

/** The languages among which the player chooses the game's texts. */
export function getRuntimeGameLanguages(engine: QEVEngine): LanguageList {
  return gameLanguages.get(engine) ?? NO_RUNTIME_GAME_LANGUAGES
}

/** Those of the game's languages that have voices. */
export function getRuntimeVoiceLanguages(engine: QEVEngine): LanguageList {
  return voiceLanguages.get(engine) ?? NO_RUNTIME_GAME_LANGUAGES
}

function frozenCopy(languages: LanguageList): LanguageList {
  return Object.freeze(languages.map(({ code, name }) => Object.freeze({ code, name })))
}
