import type { FragmentRef } from '@engine/types/scripting'

// The ids by which the player's read records know a text, all in one place. They must never change: in a released
// game, every text whose id comes out differently turns unread. The digests in them are of the text without markup,
// which `scripting/operations/dialogue/content-id.ts` takes.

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

export function lineReadId(nodeId: string, digests: { speaker: string; text: string }): string {
  return `${nodeId}_${digests.speaker}${digests.text}`
}

export function paragraphsReadId(nodeId: string, textDigest: string): string {
  return `${nodeId}_${textDigest}`
}

export function segmentReadId(nodeId: string, segmentId: string, textDigest: string): string {
  return `performance-segment-v2_${nodeId}_${segmentId}_${textDigest}`
}

export function floatingTextReadId(textDigest: string): string {
  return `floating-text-v1_${textDigest}`
}
