/*
 * Builds the operation for one line of text out of data that the caller has already prepared.
 * createLine lays camera cues, a translation reference and a voice over that data, then hands it
 * to the operation together with the context's data source. The voice is decided in resolveVoice,
 * where voice blips and a voice path are alternatives: as soon as a blip configuration exists, the
 * voice hash is not read.
 */
import { presentMembers } from '@engine/content/members'
import { readText } from '@engine/content/read'
import { normalizeDialogueVoiceBlipCustomSettings, normalizeDialogueVoiceBlipPreset } from '@engine/content/voice-blip'
import type { BlockProps, ChapterBlock, ChapterCompileContext } from '@engine/types/chapter'
import type { OPDialogue_NodeData } from '@engine/types/dialogue'
import type { DialogueVoiceBlipConfig } from '@engine/types/sound'
import { OPCharacterDialogue } from '../../../operations/dialogue/character-dialogue'
import { createLocalizationRef } from '../../localization'
import { createVoiceLocalizationRef, resolveVoicePath } from '../../voice-localization'
import { convertInlineCameraCues } from '../camera/camera'
import { readFlag } from '../read-props'

/** Adds to a line what dialogue and narration have in common: translation, voice and camera cues. */
export function createLine(
  block: ChapterBlock,
  context: ChapterCompileContext | undefined,
  data: OPDialogue_NodeData,
  synchronizeStageVisibilityOnSkip?: boolean,
): OPCharacterDialogue {
  // Order matters: the members after the spread replace those of the same name in data, so a voice
  // that the caller put there gives way to the one resolved from the block.
  const line = presentMembers({
    ...data,
    inlineCameraCues: convertInlineCameraCues(data.text, block.id),
    localization: createLocalizationRef(block, 'text', context),
    ...resolveVoice(block, context),
  })
  return new OPCharacterDialogue(line, context?.dataSource, synchronizeStageVisibilityOnSkip)
}

/**
 * Yields undefined when the flag is off, which resolveVoice takes as leave to look for a voice
 * path instead.
 */
function resolveDialogueVoiceBlipConfig(props: BlockProps): DialogueVoiceBlipConfig | undefined {
  if (!readFlag(props.voiceBlip)) return undefined
  const preset = normalizeDialogueVoiceBlipPreset(props.voiceBlipPreset)
  // The separate voiceBlip settings count for the custom preset alone; with another preset, values
  // left over in the props are ignored.
  if (preset !== 'custom') return { preset }
  const custom = normalizeDialogueVoiceBlipCustomSettings({
    waveform: props.voiceBlipWaveform,
    baseFrequencyHz: props.voiceBlipBaseFrequencyHz,
    pitchRangeSemitones: props.voiceBlipPitchRangeSemitones,
    durationMs: props.voiceBlipDurationMs,
    volume: props.voiceBlipVolume,
    minIntervalMs: props.voiceBlipMinIntervalMs,
  })
  return { preset, custom }
}

function resolveVoice(
  block: ChapterBlock,
  context: ChapterCompileContext | undefined,
): Pick<OPDialogue_NodeData, 'voice' | 'voiceLocalization' | 'voiceBlip'> {
  const { props = {} } = block
  const voiceBlip = resolveDialogueVoiceBlipConfig(props)
  // The empty voice is set on purpose, so that it overwrites a voice in the caller's data. No
  // voice translation is attached either.
  if (voiceBlip) return { voice: '', voiceBlip }
  const hash = readText(props.voiceHash)
  return { voice: resolveVoicePath(context, hash), voiceLocalization: createVoiceLocalizationRef(block, hash, context) }
}
