/*
 * Turns an expression of type 'sequence' into the config that plays it as a run of images, and can
 * also lay the sequence out as frame and delay blocks. An authored timeline decides both frames
 * and durations; without one, named expressions are used, and failing them the listed paths. Both
 * routes end in normalizePortraitSequence, with the expression's own image for the skin as the
 * cover.
 */
import type { CharacterExpression, CharacterRecord, SequencePresentation } from '@engine/types/character-record'
import type { PortraitSequenceConfig } from '@engine/types/portrait'
import { isFilledText, withDistinctIds } from '../members'
import { normalizePortraitSequence, readPortraitFps } from '../portrait/sequence'
import { readList, readRecord, readStrictNumber, readText } from '../read'
import { resolveExpressionAssetForSkin } from './skin'

const MAX_SEQUENCE_BLOCK_DURATION_MS = 600_000

type SequenceTimelineBlock =
  | { id: string; type: 'frame'; expressionName: string; durationMs: number }
  | { id: string; type: 'delay'; durationMs: number }

export function expressionNamed(character: CharacterRecord | undefined, name: string): CharacterExpression | undefined {
  return character?.expressions.find((expression) => expression.name === name)
}

function frameExpressionNames(presentation: SequencePresentation): string[] {
  // The set keeps the first of equal names, so 'A', 'B', 'A' gives two frames.
  return [...new Set(readList(presentation.frameExpressionNames).filter(isFilledText))]
}

/** The authored timeline, or for a sequence without one, the timeline that its frames amount to. */
export function resolveSequenceTimeline(presentation: SequencePresentation): SequenceTimelineBlock[] {
  const defaultDurationMs = 1000 / readPortraitFps(presentation.fps)
  if (!Array.isArray(presentation.timeline)) {
    const named = frameExpressionNames(presentation)
    // Paths stand in the place of expression names here; timelineFrames accepts such a name as
    // long as `frames` still lists it.
    const names = named.length > 0 ? named : readList(presentation.frames).map((frame) => readText(frame))
    return names.map((name, index) => ({
      id: `frame-${index}-${name}`,
      type: 'frame',
      expressionName: name,
      durationMs: defaultDurationMs,
    }))
  }

  // The index is that of the authored entry, counted before unusable ones are dropped. Entries of
  // another type, and frames without a name, give no block.
  const blocks = presentation.timeline.map(readRecord).flatMap((entry, index): SequenceTimelineBlock[] => {
    const { type, expressionName } = entry
    const id = readText(entry.id) || `block-${index}`
    const durationMs = readStrictNumber(entry.durationMs, defaultDurationMs, 1, MAX_SEQUENCE_BLOCK_DURATION_MS)
    if (type === 'delay') return [{ id, type, durationMs }]
    return type === 'frame' && isFilledText(expressionName) ? [{ id, type, expressionName, durationMs }] : []
  })
  return withDistinctIds(blocks)
}

/** The expressions whose images are the frames of a sequence without a timeline. */
function resolveSequenceFrameExpressions(
  character: CharacterRecord | undefined,
  { presentation }: CharacterExpression,
): CharacterExpression[] {
  if (presentation?.type !== 'sequence') return []
  return frameExpressionNames(presentation).flatMap((name) => expressionNamed(character, name) ?? [])
}

export function resolveExpressionPortraitSequence(
  character: CharacterRecord | undefined,
  expression: CharacterExpression | undefined,
  skin = '',
): PortraitSequenceConfig | undefined {
  if (expression?.presentation?.type !== 'sequence') return undefined
  const { presentation } = expression
  const timing = { fps: presentation.fps, loop: presentation.loop }
  const cover = resolveExpressionAssetForSkin(expression, skin)
  // An empty timeline still counts as one: it gives no frames, and `frames` is not used in its
  // place.
  if (Array.isArray(presentation.timeline)) {
    return normalizePortraitSequence({ ...timing, ...timelineFrames(character, presentation, skin) }, cover)
  }
  const images = resolveSequenceFrameExpressions(character, expression).map((frame) =>
    resolveExpressionAssetForSkin(frame, skin),
  )
  return normalizePortraitSequence({ ...timing, frames: images.length > 0 ? images : presentation.frames }, cover)
}

/** A delay lengthens the frame before it, or the first frame when there is none yet. */
function timelineFrames(character: CharacterRecord | undefined, presentation: SequencePresentation, skin: string) {
  // An expression wins over a path of the same name. The empty result for an unknown name makes
  // the loop skip that frame together with its duration.
  const imageOf = (name: string) => {
    const frame = expressionNamed(character, name)
    if (frame) return resolveExpressionAssetForSkin(frame, skin)
    return readList(presentation.frames).includes(name) ? name : ''
  }
  const kept: { image: string; durationMs: number }[] = []
  // Gathers delays until a frame is kept: 200 ms before a frame of 100 ms makes it last 300. A
  // skipped frame does not use the sum up, and later frames do not get it again.
  let leadingDelayMs = 0
  for (const block of resolveSequenceTimeline(presentation)) {
    const last = kept.at(-1)
    if (block.type === 'frame') {
      const image = imageOf(block.expressionName)
      if (image) kept.push({ image, durationMs: block.durationMs + (last ? 0 : leadingDelayMs) })
    } else if (last) last.durationMs += block.durationMs
    else leadingDelayMs += block.durationMs
  }
  return { frames: kept.map(({ image }) => image), frameDurationsMs: kept.map(({ durationMs }) => durationMs) }
}
