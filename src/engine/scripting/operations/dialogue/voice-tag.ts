import { closedPart } from '@engine/ui/text/inline-tags'

/** A file's name may hold brackets in pairs. */
const VOICE_TAG = /\[voice=((?:[^[\]]|\[[^[\]]*\])*|[^\]]*)\]/g

interface VoicedText {
  /** Without any voice tag. */
  text: string
  /** The path of the first tag, unless it is empty. */
  voice?: string
}

export function parseVoiceFromText(text: string): VoicedText {
  const closed = closedPart(text)
  const [first] = closed.matchAll(VOICE_TAG)
  return { text: closed.replace(VOICE_TAG, '') + text.slice(closed.length), voice: first?.[1] || undefined }
}
