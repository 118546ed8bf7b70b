import { resolveRuntimeDifferentialPortrait } from '@engine/content/portrait/differential-state'
import { type CharacterShowData, QEV_DEFAULT_CHARACTER_ID } from '@engine/types/character'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { resolveRuntimeCharacterSkin, runtimeSkinCandidate } from './runtime-skin'

/** What the record shows at this moment of the game: in the skin now chosen, with the layers now in force. */
export function resolveShowData(engine: QEVEngine, data: CharacterShowData): CharacterShowData {
  return withDifferentialState(engine, withRuntimeSkin(engine, data))
}

function withRuntimeSkin(engine: QEVEngine, data: CharacterShowData): CharacterShowData {
  const tables = data.runtimeSkin
  if (!tables) return data
  const skin = resolveRuntimeCharacterSkin(engine, tables.selection)
  const uri = runtimeSkinCandidate(tables.uris, skin, data.uri)?.trim() || data.uri
  return {
    ...data,
    uri,
    // The record's own frames would hide a still picture that the skin brings.
    sequence: runtimeSkinCandidate(tables.sequences, skin, uri === data.uri ? data.sequence : undefined),
    spine: runtimeSkinCandidate(tables.spines, skin, data.spine),
    live2d: runtimeSkinCandidate(tables.live2ds, skin, data.live2d),
    differential: runtimeSkinCandidate(tables.differentials, skin, data.differential),
    synchronizedSpeakerPortrait: runtimeSkinCandidate(
      tables.synchronizedSpeakerPortraits,
      skin,
      data.synchronizedSpeakerPortrait,
    ),
  }
}

function withDifferentialState(engine: QEVEngine, data: CharacterShowData): CharacterShowData {
  if (!data.differential) return data
  const current = engine
    .getSubSystem(QEVEngineSubSystem.CharacterSystem)
    .getDifferentialPortraitState(data.id ?? QEV_DEFAULT_CHARACTER_ID)
  const differential = resolveRuntimeDifferentialPortrait(engine, data.differential, current)
  const speaker = data.synchronizedSpeakerPortrait
  if (!speaker?.differential || speaker.differential.id !== differential?.id) return { ...data, differential }
  return {
    ...data,
    differential,
    synchronizedSpeakerPortrait: { ...speaker, differential, differentialStateResolved: true },
  }
}
