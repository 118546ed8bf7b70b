const VOICE_TAG = /\[voice=([^\]]*)\]/g

export interface VoicedText {
  /** Without any voice tag. */
  text: string
  /** The path of the first tag, unless it is empty. */
  voice?: string
}

export function parseVoiceFromText(text: string): VoicedText {
  if (!text.includes('[voice=')) return { text }
  const [first] = text.matchAll(VOICE_TAG)
  return { text: text.replace(VOICE_TAG, ''), voice: first?.[1] || undefined }
}
