import { clamp01, lerp } from '@engine/base/numbers'

const DEFAULT_FRAME_MS = 10

/** Full opening is a loud frame, not the loudest: one shout would keep the mouth nearly shut for the rest. */
const REFERENCE_PERCENTILE = 0.95

/** A voice that is quieter than this holds nothing but noise. */
const LEAST_REFERENCE = 0.0001
const NOISE_FLOOR_RATIO = 0.15
const RELEASE_MS = 30
const SILENCE_SNAP = 0.02

export type LipSyncAudio = Pick<AudioBuffer, 'numberOfChannels' | 'sampleRate'> & {
  getChannelData(channel: number): Float32Array
}

export interface LipSyncEnvelope {
  frameMs: number
  values: Float32Array
}

/** How far the mouth is open in each frame: it opens at once with the voice and closes softly after it. */
export function computeLipSyncEnvelope(audio: LipSyncAudio, frameMs = DEFAULT_FRAME_MS): LipSyncEnvelope {
  const levels = measureFrameLevels(audio, frameMs)
  const reference = levels.slice().sort()[Math.floor(levels.length * REFERENCE_PERCENTILE)] ?? 0
  if (reference < LEAST_REFERENCE) return { frameMs, values: new Float32Array(levels.length) }

  const floor = reference * NOISE_FLOOR_RATIO
  const release = Math.exp(-frameMs / RELEASE_MS)
  let openness = 0
  const values = Float32Array.from(levels, (level) => {
    openness = Math.max(clamp01((level - floor) / (reference - floor)), openness * release)
    if (openness < SILENCE_SNAP) openness = 0
    return openness
  })
  return { frameMs, values }
}

/** Each value stands for the middle of its frame. Returns 0 outside the voice. */
export function sampleLipSyncEnvelope({ frameMs, values }: LipSyncEnvelope, timeMs: number): number {
  if (!(timeMs >= 0 && timeMs <= values.length * frameMs)) return 0
  const position = Math.max(0, timeMs / frameMs - 0.5)
  const index = Math.floor(position)
  const value = values[index] ?? 0
  return lerp(value, values[index + 1] ?? value, position - index)
}

/** The root mean square of each frame of the channels' mix. */
function measureFrameLevels(audio: LipSyncAudio, frameMs: number): Float64Array {
  const channels = Array.from({ length: Math.max(1, audio.numberOfChannels) }, (_, at) => audio.getChannelData(at))
  const sampleCount = channels[0]?.length ?? 0
  const frameSize = Math.max(1, Math.round((audio.sampleRate * frameMs) / 1000))
  return new Float64Array(Math.ceil(sampleCount / frameSize)).map((_, frame) => {
    const start = frame * frameSize
    const end = Math.min(sampleCount, start + frameSize)
    let squares = 0
    for (let at = start; at < end; at++) {
      let sum = 0
      for (const channel of channels) sum += channel[at] ?? 0
      squares += (sum / channels.length) ** 2
    }
    return Math.sqrt(squares / (end - start))
  })
}
