import { readRecord } from '@engine/content/read'
import type { OPNode } from '@engine/types/operation'
import { childPartOf } from './child-parts'

/** What a child does to the text and the characters, as far as the order of cues depends on it. */
export interface PerformanceChildTraits {
  /** Types text, which takes time after the child has begun. */
  typing?: boolean
  /** Changes the text on screen. */
  text?: boolean
  /** Brought on stage or taken off it. */
  entranceCharacters?: string[]
  touchedCharacters?: string[]
  /** Changes what a camera sorts the characters by: depth, focus, and who has changed last, which comes to the front. */
  sortsCharacters?: boolean
  /** Acts on whoever is on stage when it begins, and takes the camera from the speaker whom it is following. */
  touchesAllCharacters?: boolean
  /** Who must not be on stage anew before this child has run, when it ends a cue. */
  wrapUpCharacters?: string[]
}

export function classifyPerformanceChild(node: OPNode | undefined): PerformanceChildTraits {
  const { traits } = childPartOf(node)
  return typeof traits === 'function' ? traits(readRecord(node?.data)) : traits
}

/** The text that a child leaves on screen. Returns undefined when it leaves the text as it was. */
export function performanceTextStateAfter(node: OPNode | undefined): 'dialogue' | 'paragraph' | 'closed' | undefined {
  return childPartOf(node).textAfter
}
