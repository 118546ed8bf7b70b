/*
 * Holds, for each engine, the languages offered for the game's texts and for its voices. Both
 * lists start empty, and a setter replaces its list as a whole.
 */
import { perEngine } from '@engine/base/per-engine'
import type { QEVEngine } from '@engine/types/engine'

interface RuntimeLanguage {
  readonly code: string
  readonly name: string
}

type LanguageList = readonly RuntimeLanguage[]

const NO_RUNTIME_GAME_LANGUAGES: LanguageList = Object.freeze([])

/**
 * The record itself stays mutable, since the setters assign to it; the lists in it are frozen.
 */
const languagesOf = perEngine(() => ({ game: NO_RUNTIME_GAME_LANGUAGES, voice: NO_RUNTIME_GAME_LANGUAGES }))

export function setRuntimeGameLanguages(engine: QEVEngine, languages: LanguageList): void {
  languagesOf(engine).game = frozenCopy(languages)
}

export function setRuntimeVoiceLanguages(engine: QEVEngine, languages: LanguageList): void {
  languagesOf(engine).voice = frozenCopy(languages)
}

/** The languages among which the player chooses the game's texts. */
export function getRuntimeGameLanguages(engine: QEVEngine): LanguageList {
  return languagesOf(engine).game
}

/** Those of the game's languages that have voices. */
export function getRuntimeVoiceLanguages(engine: QEVEngine): LanguageList {
  return languagesOf(engine).voice
}

/**
 * Copies before freezing, so the caller's array and entries stay changeable and later edits to
 * them do not reach the engine. Fields besides `code` and `name` are dropped.
 */
function frozenCopy(languages: LanguageList): LanguageList {
  return Object.freeze(languages.map(({ code, name }) => Object.freeze({ code, name })))
}
