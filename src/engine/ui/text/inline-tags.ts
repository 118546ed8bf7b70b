import { decodeOrKeep } from '@engine/base/percent-encoding'
import { isRecord } from '@engine/base/records'

/** Offsets into the text; `end` is exclusive. */
export interface TextSpan {
  start: number
  end: number
}

interface DialogueExpressionTag extends TextSpan {
  name: string
}

/** The configuration carried inside an inline camera tag. Playback reads only `props`. */
interface DialogueCameraConfig {
  version: 1
  label: string
  /** The properties of a camera block, as that block stores them. */
  props: Record<string, string>
  labelMode?: 'auto' | 'manual'
}

interface DialogueCameraTag extends TextSpan {
  key: string
  /** Null when the tag carries none, or an invalid one. */
  config: DialogueCameraConfig | null
}

const MAX_ENCODED_CONFIG_LENGTH = 65536
const MAX_LABEL_LENGTH = 80
const MAX_PROP_COUNT = 256
const MAX_PROP_LENGTH = 16384
const PROP_NAME = /^[a-z][a-zA-Z0-9]*$/
/** Read records depend on it, as on all of the parser's patterns. A line has lost its tags by voice-tag.ts before. */
const VOICE_TAG = /\[voice=([^\]]*)\]/g

// The parts of a tag are percent-encoded. They exclude whatever the parser escapes or turns into an element, so a
// tag reads the same in the authored text and in the display markup.

/** `[expression=NAME]` */
export function createDialogueExpressionTagRegex(): RegExp {
  return /\[expression=([^[\]&<>\r\n]+)\]/g
}

/** `[camera=KEY]`, `[camera=KEY,CONFIG]`, or `[camera=CONFIG]`, which is its own key */
export function createDialogueCameraTagRegex(): RegExp {
  return /\[camera=([^[\]&<>\r\n,]+)(?:,([^[\]&<>\r\n]*))?\]/g
}

export function scanDialogueExpressionTags(text: string): DialogueExpressionTag[] {
  return Array.from(text.matchAll(createDialogueExpressionTagRegex()), (match) => ({
    ...spanOfMatch(match),
    name: decodeOrKeep(match[1] ?? ''),
  }))
}

export function scanDialogueCameraTags(text: string): DialogueCameraTag[] {
  return Array.from(text.matchAll(createDialogueCameraTagRegex()), (match) => ({
    ...spanOfMatch(match),
    key: decodeOrKeep(match[1] ?? ''),
    config: decodeDialogueCameraConfig(match[2] ?? match[1] ?? ''),
  }))
}

export function removeDialogueExpressionTags(text: string): string {
  return text.replace(createDialogueExpressionTagRegex(), '')
}

export function removeDialogueCameraTags(text: string): string {
  return text.replace(createDialogueCameraTagRegex(), '')
}

export function removeDialogueVoiceTags(text: string): string {
  const closed = closedPart(text)
  return closed.replace(VOICE_TAG, '') + text.slice(closed.length)
}

/** Behind the last bracket every open tag would be followed to the end of the text, which takes seconds for thousands. */
export function closedPart(text: string): string {
  return text.slice(0, text.lastIndexOf(']') + 1)
}

export function decodeDialogueCameraConfig(encoded: string): DialogueCameraConfig | null {
  if (encoded.length > MAX_ENCODED_CONFIG_LENGTH) return null
  try {
    return readCameraConfig(JSON.parse(decodeURIComponent(encoded)))
  } catch {
    return null
  }
}

export function spanOfMatch(match: RegExpExecArray): TextSpan {
  return { start: match.index, end: match.index + match[0].length }
}

function readCameraConfig(value: unknown): DialogueCameraConfig | null {
  if (!isRecord(value)) return null
  const { version, label, props, labelMode } = value
  if (version !== 1 || typeof label !== 'string' || label.length > MAX_LABEL_LENGTH || !isRecord(props)) return null
  if (labelMode !== undefined && labelMode !== 'auto' && labelMode !== 'manual') return null

  const entries = Object.entries(props)
  if (entries.length > MAX_PROP_COUNT || !entries.every(isCameraProp)) return null
  return { version, label, props: Object.fromEntries(entries), ...(labelMode && { labelMode }) }
}

function isCameraProp(entry: [string, unknown]): entry is [string, string] {
  const [name, value] = entry
  return PROP_NAME.test(name) && name !== 'constructor' && typeof value === 'string' && value.length <= MAX_PROP_LENGTH
}
