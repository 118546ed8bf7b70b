import { getOrCreate } from '@engine/base/maps'
import { sha256Hash } from '@engine/base/sha256'
import type { FragmentRef } from '@engine/types/scripting'
import { ParseMode } from '@engine/types/text-reveal'
import { dialogueContentParser } from '@engine/ui/text/markup'

// The content ids, by which the player's read records and the history know a text, all in one place. They must never
// change: in a released game, every text whose id comes out differently turns unread.

/** Owners of a list of operations. The main list has two, since its performance segments are named once more. */
export const MAIN_LIST_OWNER = 'content'
export const MAIN_LIST_SEGMENT_OWNER = 'main'

export function fragmentOwner({ fragmentId, chapterId = 'project' }: FragmentRef): string {
  return `fragment_${chapterId}_${fragmentId}`
}

/** Of an operation that code has appended to the running list. */
export function appendedNodeOwner(signature: string): string {
  return `unsafe_${signature}`
}

/** Made of the type and the data of an operation. */
export function nodeSignature(text: string): string {
  let hash = 0
  for (let i = 0; i < text.length; i++) hash = ((hash << 5) - hash + text.charCodeAt(i)) | 0
  return hash.toString(36)
}

/** The place of an operation in the story, which is a part of its content id. */
export function contentNodeId(owner: string, index: number): string {
  return `${owner}_${index}`
}

/** Of a segment that stands in no list, such as one in a condition's arm. */
export function unlistedSegmentNodeId(segmentId: string): string {
  return `performance-segment:${segmentId}`
}

export function segmentChildNodeId(segmentNodeId: string, index: number): string {
  return `${segmentNodeId}_c${index}`
}

export interface ShownText {
  kind: 'line' | 'page' | 'floating-text'
  /** May hold markup. */
  text: string
  /** Who speaks a line. Of a floating text, the block that it is known by wherever it stands. */
  source: string
}

export function textContentId(nodeId: string, { kind, text, source }: ShownText): string {
  switch (kind) {
    case 'line':
      return `${nodeId}_${speakerDigest(source)}${textDigest(text, ParseMode.Erase)}`
    case 'page':
      return `${nodeId}_${textDigest(text, ParseMode.HTML)}`
    case 'floating-text': {
      const plain = dialogueContentParser.parse(text, ParseMode.Erase)
      return `floating-text-v1_${sha256Hash(JSON.stringify({ source, text: plain }))}`
    }
  }
}

export function segmentContentId(nodeId: string, segmentId: string, digestOfTexts: string): string {
  return `performance-segment-v2_${nodeId}_${segmentId}_${digestOfTexts}`
}

/** A story has few speakers and many lines. */
const speakerDigests = new Map<string, string>()

function speakerDigest(speaker: string): string {
  return speaker && getOrCreate(speakerDigests, speaker, () => sha256Hash(speaker))
}

function textDigest(text: string, mode: ParseMode): string {
  return text && sha256Hash(dialogueContentParser.parse(text, mode))
}
