/** A value that follows its target on a critically damped spring, so a new target never jerks it. */
export interface FollowChannel {
  value: number
  velocity: number
  target: number
}

/** After this many time constants about 2 % of a step is left. */
const SETTLE_TIME_CONSTANTS = 5.8
const SHORTEST_SETTLE_SECONDS = 0.05

/** The spring's angular frequency, per second, for a follow that settles in the given time. */
export function followOmegaForDuration(durationMs: number): number {
  const seconds = Number.isFinite(durationMs) ? durationMs / 1000 : 0
  return SETTLE_TIME_CONSTANTS / Math.max(SHORTEST_SETTLE_SECONDS, seconds)
}

export function createFollowChannel(value: number, target = value): FollowChannel {
  return { value, velocity: 0, target }
}

/** The exact solution over the interval, so the path does not depend on the frame rate. */
export function stepFollowChannel(channel: FollowChannel, omega: number, dtSeconds: number): void {
  if (!(dtSeconds > 0 && omega > 0)) return
  const offset = channel.value - channel.target
  const slope = channel.velocity + omega * offset
  const decay = Math.exp(-omega * dtSeconds)
  channel.value = channel.target + (offset + slope * dtSeconds) * decay
  channel.velocity = (channel.velocity - omega * slope * dtSeconds) * decay
}

export function isFollowChannelSettled(channel: FollowChannel, omega: number, tolerance: number): boolean {
  return (
    Math.abs(channel.value - channel.target) <= tolerance &&
    Math.abs(channel.velocity) <= tolerance * Math.max(1, omega)
  )
}
