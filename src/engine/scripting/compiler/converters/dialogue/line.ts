import { presentMembers } from '@engine/content/members'
import { readText } from '@engine/content/read'
import { normalizeDialogueVoiceBlipCustomSettings, normalizeDialogueVoiceBlipPreset } from '@engine/content/voice-blip'
import type { DialogueCameraCue } from '@engine/types/camera'
import type { BlockProps, ChapterBlock, ChapterCompileContext } from '@engine/types/chapter'
import type { OPDialogue_NodeData } from '@engine/types/dialogue'
import type { DialogueVoiceBlipConfig } from '@engine/types/sound'
import { scanDialogueCameraTags } from '@engine/ui/text/inline-tags'
import { OPCharacterDialogue } from '../../../operations/dialogue/character-dialogue'
import { createLocalizationRef } from '../../localization'
import { reportUnsupported } from '../../unsupported'
import { createVoiceLocalizationRef, resolveVoicePath } from '../../voice-localization'
import { readFlag } from '../read-props'

/** Adds to a line what dialogue and narration have in common: translation, voice and camera cues. */
export function createLine(
  block: ChapterBlock,
  context: ChapterCompileContext | undefined,
  data: OPDialogue_NodeData,
  synchronizeStageVisibilityOnSkip?: boolean,
): OPCharacterDialogue {
  const line = presentMembers({
    ...data,
    inlineCameraCues: convertInlineCameraCues(data.text),
    localization: createLocalizationRef(block, 'text', context),
    ...resolveVoice(block, context),
  })
  return new OPCharacterDialogue(line, context?.dataSource, synchronizeStageVisibilityOnSkip)
}

export function resolveDialogueVoiceBlipConfig(props: BlockProps): DialogueVoiceBlipConfig | undefined {
  if (!readFlag(props.voiceBlip)) return undefined
  const preset = normalizeDialogueVoiceBlipPreset(props.voiceBlipPreset)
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
  if (voiceBlip) return { voice: '', voiceBlip }
  const hash = readText(props.voiceHash)
  return { voice: resolveVoicePath(context, hash), voiceLocalization: createVoiceLocalizationRef(block, hash, context) }
}

/** This version moves no camera from inside a line. A tag without a cue is passed over when the line is typed. */
function convertInlineCameraCues(text: string): Record<string, DialogueCameraCue> | undefined {
  if (scanDialogueCameraTags(text).length > 0) reportUnsupported('camera')
  return undefined
}
