import { clamp } from '@engine/base/numbers'

/** A stalled page must not make animated effects jump. */
const LONGEST_STEP_MS = 100

/** Calls the listener before every frame is drawn, and returns its remover. */
export type FrameSource = (listener: (frameTimeMs: number) => void) => (() => void) | undefined

export interface ClockFollower {
  advance(stepSeconds: number, seed: number): void
}

/** The one clock of all animated lens filters. It listens for frames only while it has a follower. */
export class FilterClock {
  private readonly followers = new Set<ClockFollower>()
  private stopFrames?: () => void
  private lastFrameMs?: number

  constructor(private readonly frames: FrameSource) {}

  add(follower: ClockFollower): void {
    this.followers.add(follower)
    this.stopFrames ??= this.frames(this.onFrame)
  }

  remove(follower: ClockFollower): void {
    if (!this.followers.delete(follower) || this.followers.size > 0) return
    this.stopFrames?.()
    this.stopFrames = undefined
    this.lastFrameMs = undefined
  }

  private readonly onFrame = (frameTimeMs: number): void => {
    const stepMs = clamp(frameTimeMs - (this.lastFrameMs ?? frameTimeMs), 0, LONGEST_STEP_MS)
    this.lastFrameMs = frameTimeMs
    const seed = Math.random()
    for (const follower of this.followers) follower.advance(stepMs / 1000, seed)
  }
}
