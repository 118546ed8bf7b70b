import { ownValue } from '@engine/base/records'
import type { DialogueSpeakerPortrait, OPDialogue_NodeData, VariableLineContentResolver } from '@engine/types/dialogue'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { I18N_VARIABLE_NAME } from '@engine/types/variables'
import { resolveRuntimeLocalizedText, resolveRuntimeLocalizedVoice } from '@engine/ui/text/localized-text'
import { extractDialogueVariableNames, resolveDialogueVariableText } from '@engine/ui/text/variable-references'
import { resolveRuntimeCharacterSkin, runtimeSkinCandidate } from '../character/runtime-skin'
import { parseVoiceFromText } from './voice-tag'

/** A line as it stands at one moment of the game: in one skin and one language, with the variables filled in. */
export interface ResolvedLine extends OPDialogue_NodeData {
  name: string
}

/** Always a new record, though it shares its members with `data`. */
export function createResolvedDialogueData(engine: QEVEngine, data: OPDialogue_NodeData): ResolvedLine {
  const { text, voice } = parseVoiceFromText(resolveDynamicText(engine, data, localizedText(engine, data)))
  return {
    ...createResolvedRuntimeSkinData(engine, data),
    text,
    name: resolveDynamicName(engine, data),
    voice: data.voiceBlip ? '' : (voice ?? resolveRuntimeLocalizedVoice(engine, data.voice, data.voiceLocalization)),
  }
}

export function createResolvedRuntimeSkinData(engine: QEVEngine, data: OPDialogue_NodeData): OPDialogue_NodeData {
  if (!data.runtimeSkin) return data
  const { selection, speakerPortraits, inlineExpressionChanges, inlineSpeakerPortraits } = data.runtimeSkin
  const skin = resolveRuntimeCharacterSkin(engine, selection)
  const portrait = runtimeSkinCandidate<DialogueSpeakerPortrait | null>(speakerPortraits, skin, data.speakerPortrait)
  return {
    ...data,
    speakerPortrait: portrait ?? undefined,
    inlineExpressionChanges: runtimeSkinCandidate(inlineExpressionChanges, skin, data.inlineExpressionChanges),
    inlineSpeakerPortraits: runtimeSkinCandidate(inlineSpeakerPortraits, skin, data.inlineSpeakerPortraits),
  }
}

/** Lets the box bring a shown line up to date. Absent when nothing of the line can change while it is shown. */
export function createVariableLineContentResolver(
  engine: QEVEngine,
  data: OPDialogue_NodeData,
): VariableLineContentResolver | undefined {
  const watchedNames = (text: string) =>
    extractDialogueVariableNames(text).filter((name) => !Object.hasOwn(data.variables ?? {}, name))
  let localized = localizedText(engine, data)
  let watched = watchedNames(localized)

  const textFollowsLanguage = data.localization !== undefined && !hasComputedVariables(data)
  const nameFollowsLanguage = data.nameLocalization !== undefined
  // Filling the text in again would call the function again, and it may answer differently.
  const textIsComputed = extractDialogueVariableNames(localized).some(
    (name) => typeof ownValue(data.variables, name) === 'function',
  )
  const nameVariable = data.nameVariable?.trim()
  const textFollowsVariables = watched.length > 0 && !textIsComputed
  if (!textFollowsLanguage && !nameFollowsLanguage && !nameVariable && !textFollowsVariables) return undefined

  return (changed) => {
    const languageChanged = changed.includes(I18N_VARIABLE_NAME)
    const retranslate = languageChanged && textFollowsLanguage
    if (retranslate) {
      localized = localizedText(engine, data)
      watched = watchedNames(localized)
    }
    const textChanged = retranslate || (!textIsComputed && watched.some((name) => changed.includes(name)))
    const nameChanged = (languageChanged && nameFollowsLanguage) || (!!nameVariable && changed.includes(nameVariable))
    if (!textChanged && !nameChanged) return null
    return {
      ...(textChanged && { text: parseVoiceFromText(resolveDynamicText(engine, data, localized)).text }),
      ...(nameChanged && { speakerName: resolveDynamicName(engine, data) }),
    }
  }
}

/** Such a line may read differently every time it is resolved. */
export function hasComputedVariables({ variables }: OPDialogue_NodeData): boolean {
  return variables !== undefined && Object.values(variables).some((value) => typeof value === 'function')
}

export function localizedText(engine: QEVEngine, data: OPDialogue_NodeData): string {
  return resolveRuntimeLocalizedText(engine, data.text, data.localization)
}

export function readVariable(engine: QEVEngine, name: string): unknown {
  return engine.getSubSystem(QEVEngineSubSystem.VariableSystem).getValue(name)
}

function resolveDynamicText(engine: QEVEngine, data: OPDialogue_NodeData, text: string): string {
  return resolveDialogueVariableText(text, (name) => {
    const own = ownValue(data.variables, name)
    return (typeof own === 'function' ? own() : own) ?? readVariable(engine, name)
  })
}

function resolveDynamicName(engine: QEVEngine, data: OPDialogue_NodeData): string {
  const variable = data.nameVariable?.trim()
  const name = variable ? String(readVariable(engine, variable) ?? '') : ''
  return name.trim() ? name : resolveRuntimeLocalizedText(engine, data.name ?? '', data.nameLocalization)
}
