import type { LipSyncShape } from '@engine/types/portrait'
import type { LipSyncBeat, LipSyncMouth } from '@engine/types/portrait-display'
import { type LipSyncEnvelope, sampleLipSyncEnvelope } from './envelope'
import { isJapaneseLine, lipSyncGlyphShape } from './glyph-shapes'
import { alignLipSyncTrack, type LipSyncTrack, lipSyncTrackShapeAt } from './track'

/** Every sample replays the line's glyphs; no dialogue box holds this many. */
const EVENT_LIMIT = 2048

interface GlyphEvent {
  timeMs: number
  shape: LipSyncShape
  pause: boolean
}

interface RunningBeat {
  startMs: number
  shape: LipSyncShape
  queued?: GlyphEvent
}

/** The mouth of one dialogue box's current line: in step with its voice, or with its glyphs as they are typed. */
export class LipSyncDriver {
  private events: GlyphEvent[] = []
  private japaneseLine = false
  private lastShape: LipSyncShape = 'open'
  private lineGlyphs: readonly string[] = []
  private aligned?: { uri: string; envelope: LipSyncEnvelope; track?: LipSyncTrack }

  constructor(private readonly now: () => number = () => performance.now()) {}

  beginLine(text: string): void {
    this.reset()
    this.japaneseLine = isJapaneseLine(text)
  }

  reset(): void {
    this.events = []
    this.japaneseLine = false
    this.lastShape = 'open'
    this.setLineGlyphs([])
  }

  setLineGlyphs(glyphs: readonly string[]): void {
    this.lineGlyphs = glyphs
    this.aligned = undefined
  }

  recordGlyph(glyph: string): void {
    if (this.events.length >= EVENT_LIMIT) return
    const shape = lipSyncGlyphShape(glyph, { japaneseLine: this.japaneseLine })
    const pause = shape === 'pause'
    if (!pause && shape !== 'hold') this.lastShape = shape
    this.events.push({ timeMs: this.now(), shape: pause ? 'closed' : this.lastShape, pause })
  }

  /** The typed mouth: it opens at most once a beat, however fast the glyphs come. Null while no beat runs. */
  sample({ beatMs, openRatio }: LipSyncBeat): LipSyncMouth | null {
    if (!(beatMs > 0)) return null
    const nowMs = this.now()
    const beat = findRunningBeat(this.events, beatMs, nowMs)
    if (!beat) return null
    const isOpen = (nowMs - beat.startMs) / beatMs < openRatio && beat.shape !== 'closed'
    return isOpen ? { openness: 1, shape: beat.shape } : { openness: 0, shape: 'closed' }
  }

  /** The voiced mouth at a playback position. */
  sampleVoice(uri: string, envelope: LipSyncEnvelope, positionMs: number): LipSyncMouth {
    const track = this.voiceTrack(uri, envelope)
    return {
      openness: sampleLipSyncEnvelope(envelope, positionMs),
      shape: track ? lipSyncTrackShapeAt(track, positionMs) : 'open',
    }
  }

  voiceTrack(uri: string, envelope: LipSyncEnvelope): LipSyncTrack | undefined {
    if (this.aligned?.uri !== uri || this.aligned.envelope !== envelope) {
      this.aligned = { uri, envelope, track: alignLipSyncTrack(this.lineGlyphs, this.japaneseLine, envelope) }
    }
    return this.aligned.track
  }
}

/** Replayed for each sample, because every portrait asks with a beat length of its own. */
function findRunningBeat(events: readonly GlyphEvent[], beatMs: number, nowMs: number): RunningBeat | undefined {
  let beat: RunningBeat | undefined
  for (const event of events) {
    if (event.timeMs > nowMs) break
    beat = advance(beat, beatMs, event.timeMs)
    if (!beat) beat = { startMs: event.timeMs, shape: event.shape }
    else if (!beat.queued?.pause) beat.queued = event
  }
  return advance(beat, beatMs, nowMs)
}

function advance(beat: RunningBeat | undefined, beatMs: number, timeMs: number): RunningBeat | undefined {
  if (!beat || beat.startMs + beatMs > timeMs) return beat
  return beat.queued && advance({ startMs: beat.startMs + beatMs, shape: beat.queued.shape }, beatMs, timeMs)
}
