/*
 * Works out what a line will need before it is played. One function lists typed resources for the
 * current engine state, with skins resolved and the voice included if it can be foretold; the
 * other needs no engine and lists just the texture paths of the authored expression changes.
 */
import { portraitTexturePaths } from '@engine/content/portrait/texture-paths'
import type { OPDialogue_NodeData } from '@engine/types/dialogue'
import type { QEVEngine } from '@engine/types/engine'
import { QEVSoundType } from '@engine/types/kinds'
import type { PreloadResource } from '@engine/types/operation'
import { resolveRuntimeLocalizedVoice } from '@engine/ui/text/localized-text'
import { containsDialogueVariableToken } from '@engine/ui/text/variable-references'
import { portraitResources } from '../character/portrait-resources'
import { createResolvedRuntimeSkinData, localizedText } from './resolve-line'
import { parseVoiceFromText } from './voice-tag'

export function lineResources(engine: QEVEngine, data: OPDialogue_NodeData): PreloadResource[] {
  const line = createResolvedRuntimeSkinData(engine, data)
  const resources = Object.values(line.inlineExpressionChanges ?? {}).flatMap(portraitResources)
  for (const portrait of [line.speakerPortrait, ...Object.values(line.inlineSpeakerPortraits ?? {})]) {
    // A null entry stands for an emptied box and needs no loading.
    if (portrait) resources.push({ kind: 'dialogue-portrait', portrait })
  }
  const voice = predictableVoice(engine, line)?.trim()
  if (voice) resources.push({ kind: 'audio', uri: voice, usage: { type: QEVSoundType.VOCAL } })
  return resources
}

export function lineTextures(data: OPDialogue_NodeData): string[] {
  // Several tags often share textures, so the set keeps each path once.
  return [...new Set(Object.values(data.inlineExpressionChanges ?? {}).flatMap(portraitTexturePaths))]
}

/** A path that holds a variable may well be another one by the time the line is reached. */
function predictableVoice(engine: QEVEngine, line: OPDialogue_NodeData): string | undefined {
  if (line.voiceBlip) return undefined
  const { voice } = parseVoiceFromText(localizedText(engine, line))
  // A voice found in the text takes precedence over the voice field. If it contains a variable,
  // the result is undefined, with no fallback to the field.
  if (voice === undefined) return resolveRuntimeLocalizedVoice(engine, line.voice, line.voiceLocalization)
  return containsDialogueVariableToken(voice) ? undefined : voice
}
