import type { LipSyncShape } from '@engine/types/portrait'
import type { LipSyncEnvelope } from './envelope'
import { lipSyncPhrases } from './glyph-shapes'

const LEAST_VOICED_OPENNESS = 0.1

/** A shorter silence is a consonant, not a break between phrases. */
const SHORTEST_PAUSE_MS = 150

/** A shorter sound is a click or a breath. */
const SHORTEST_SEGMENT_MS = 40

/** A stretch of speech between two pauses. */
interface VoicedSegment {
  startMs: number
  lengthMs: number
}

export interface LipSyncTrack {
  events: { timeMs: number; shape: LipSyncShape }[]
}

/** Times a line's syllables to its voice. Returns undefined when the line has no syllable or the voice no sound. */
export function alignLipSyncTrack(
  glyphs: readonly string[],
  japaneseLine: boolean,
  envelope: LipSyncEnvelope,
): LipSyncTrack | undefined {
  const phrases = lipSyncPhrases(glyphs, japaneseLine)
  const segments = findVoicedSegments(envelope)
  if (phrases.length === 0 || segments.length === 0) return undefined
  const shares = phrases.length === segments.length ? phrases : shareByLength(phrases.flat(), segments)
  return { events: segments.flatMap((segment, index) => placeSyllables(shares[index] ?? [], segment)) }
}

/** Before the first syllable the mouth is already in its shape; the envelope keeps it shut until then. */
export function lipSyncTrackShapeAt({ events }: LipSyncTrack, timeMs: number): LipSyncShape {
  let shape = events[0]?.shape ?? 'open'
  for (const event of events) {
    if (event.timeMs > timeMs) break
    shape = event.shape
  }
  return shape
}

function findVoicedSegments({ frameMs, values }: LipSyncEnvelope): VoicedSegment[] {
  const segments: VoicedSegment[] = []
  for (const [frame, openness] of values.entries()) {
    if (openness < LEAST_VOICED_OPENNESS) continue
    const startMs = frame * frameMs
    const last = segments.at(-1)
    if (last && startMs - (last.startMs + last.lengthMs) < SHORTEST_PAUSE_MS) {
      last.lengthMs = startMs + frameMs - last.startMs
    } else segments.push({ startMs, lengthMs: frameMs })
  }
  return segments.filter(({ lengthMs }) => lengthMs >= SHORTEST_SEGMENT_MS)
}

/** For a speaker who pauses elsewhere than the text does: every syllable counts the same voiced time. */
function shareByLength(syllables: LipSyncShape[], segments: readonly VoicedSegment[]): LipSyncShape[][] {
  const totalMs = segments.reduce((sum, { lengthMs }) => sum + lengthMs, 0)
  const begunWithin = (voicedMs: number) => Math.ceil((voicedMs * syllables.length) / totalMs)
  let voicedMs = 0
  return segments.map(({ lengthMs }) => {
    const first = begunWithin(voicedMs)
    voicedMs += lengthMs
    return syllables.slice(first, begunWithin(voicedMs))
  })
}

function placeSyllables(syllables: LipSyncShape[], { startMs, lengthMs }: VoicedSegment): LipSyncTrack['events'] {
  if (syllables.length === 0) return [{ timeMs: startMs, shape: 'closed' }]
  return syllables.map((shape, index) => ({ timeMs: startMs + (index * lengthMs) / syllables.length, shape }))
}
