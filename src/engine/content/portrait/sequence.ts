/*
 * Normalises an image sequence and works out which of its frames shows at a given time.
 * Normalisation keeps paths and durations the same length, which the frame lookup requires before
 * it uses the durations at all. Otherwise the lookup goes by the frame rate.
 */
import { positiveOr } from '@engine/base/numbers'
import { isRecord } from '@engine/base/records'
import type { PortraitSequenceConfig } from '@engine/types/portrait'
import { readList, readStrictNumber, readTrimmed } from '../read'

const DEFAULT_PORTRAIT_SEQUENCE_FPS = 12
const MIN_PORTRAIT_SEQUENCE_FPS = 1
const MAX_PORTRAIT_SEQUENCE_FPS = 60

/** Sums of durations such as 1000/12 miss a frame's end by rounding. */
const FRAME_END_TOLERANCE_MS = 1e-7

export function readPortraitFps(value: unknown): number {
  return readStrictNumber(value, DEFAULT_PORTRAIT_SEQUENCE_FPS, MIN_PORTRAIT_SEQUENCE_FPS, MAX_PORTRAIT_SEQUENCE_FPS)
}

export function normalizePortraitSequence(
  raw: unknown,
  fallbackAssetPath?: string,
): PortraitSequenceConfig | undefined {
  if (!isRecord(raw)) return undefined
  const fps = readPortraitFps(raw.fps)
  const durations = readList(raw.frameDurationsMs)
  // Paths and durations are paired before empty paths are filtered out; filtering first would give
  // later frames the wrong durations.
  const frames = readList(raw.frames)
    .map((path, index) => ({ path: readTrimmed(path), durationMs: positiveOr(durations[index], 1000 / fps) }))
    .filter((frame) => frame.path)
  const fallback = readTrimmed(fallbackAssetPath)
  if (frames.length === 0 && fallback) frames.push({ path: fallback, durationMs: 1000 / fps })
  if (frames.length === 0) return undefined
  // Durations are written only if the record had a list, with gaps filled from the rate. Anything
  // but an explicit false loops.
  return {
    frames: frames.map((frame) => frame.path),
    ...(Array.isArray(raw.frameDurationsMs) && { frameDurationsMs: frames.map((frame) => frame.durationMs) }),
    fps,
    loop: raw.loop !== false,
  }
}

/** Durations count only when there is one for every frame; otherwise the rate applies. */
export function portraitSequenceFrameIndex(
  elapsedMs: number,
  frameCount: number,
  fps: number | undefined,
  loop: boolean,
  frameDurationsMs?: readonly number[],
): number {
  // Also keeps a count of 0 away from the remainder below.
  if (frameCount <= 1) return 0
  const timeMs = readStrictNumber(elapsedMs, 0, 0)
  const rate = positiveOr(fps, DEFAULT_PORTRAIT_SEQUENCE_FPS)
  if (!Array.isArray(frameDurationsMs) || frameDurationsMs.length !== frameCount) {
    const passed = Math.floor((timeMs * rate) / 1000)
    return loop ? passed % frameCount : Math.min(passed, frameCount - 1)
  }

  const durations = frameDurationsMs.map((duration) => positiveOr(duration, 1000 / rate))
  // Every duration is positive by now, so the total can safely divide the time.
  const totalMs = durations.reduce((sum, duration) => sum + duration, 0)
  let position = loop ? timeMs % totalMs : timeMs
  // A time just short of a full round, such as 299.99999995 of 300, belongs to the next round's
  // first frame.
  if (loop && totalMs - position < FRAME_END_TOLERANCE_MS) position = 0
  for (const [index, duration] of durations.entries()) {
    // With three frames of 100 ms, 150 fails the first test, leaves 50, and so shows frame 1.
    if (position < duration - FRAME_END_TOLERANCE_MS) return index
    position -= duration
  }
  // Reached when a sequence that does not loop has run out: it holds its last frame.
  return frameCount - 1
}
