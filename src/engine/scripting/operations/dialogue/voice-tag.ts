import { findDialogueVoicePath, removeDialogueVoiceTags } from '@engine/ui/text/inline-tags'

interface VoicedText {
  /** Without any voice tag. */
  text: string
  /** The path of the first tag, unless it is empty. */
  voice?: string
}

export function parseVoiceFromText(text: string): VoicedText {
  return { text: removeDialogueVoiceTags(text), voice: findDialogueVoicePath(text) || undefined }
}
