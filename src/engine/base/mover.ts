import { getOrCreate } from './maps'

/** A size is a scale by another name. */
const CHANNELS: Readonly<Record<string, string>> = { width: 'scaleX', height: 'scaleY' }
/** Stands for the values that nobody has taken by name. */
const REST = '*'

const holders = new WeakMap<object, Map<string, Mover>>()
let lastTurn = 0

function channelOf(value: string): string {
  return CHANNELS[value] ?? value
}

function holderOf(target: object, value: string): Mover | undefined {
  const held = holders.get(target)
  return held?.get(channelOf(value)) ?? held?.get(REST)
}

/**
 * Something that sets values of the stage over time, such as an animation, a clip or a glide. Each value belongs to the
 * mover begun last of those that set it, and the others go on with what they have left. So a mover asks `moves` before
 * it writes, and needs to know of no other. A target is a sprite or the sub-system that has the value.
 */
export class Mover {
  private turn = ++lastTurn
  private animatesUntil = 0

  /**
   * `settle` is for a motion that must not be left half-way, such as an entrance. It is called before another takes one
   * of its values, and has to put them all where they would have ended, unless they have.
   */
  constructor(private readonly settle?: () => void) {}

  /** Takes what no later mover has. To be called before reading what a motion starts from. */
  take(target: object, values: Iterable<string>): void {
    const held = getOrCreate(holders, target, () => new Map())
    for (const value of values) {
      const holder = holderOf(target, value)
      if (holder === this || (holder && holder.turn > this.turn)) continue
      holder?.settle?.()
      held.set(channelOf(value), this)
    }
  }

  /** Holds also against an earlier mover that takes its values later. */
  takeAll(target: object): void {
    this.take(target, [...(holders.get(target)?.keys() ?? []), REST])
  }

  /** Also after the end: what was taken does not fall back to whoever had it before. */
  moves(target: object, value: string): boolean {
    return holderOf(target, value) === this
  }

  /** From now on it counts as begun last. */
  renew(): void {
    this.turn = ++lastTurn
  }

  /** For a motion that nothing may cut short, such as an exit: until `release`, only another such motion takes its values. */
  hold(): void {
    this.turn = Number.POSITIVE_INFINITY
  }

  /** Ends `hold`. Does nothing for a motion that never held its values. */
  release(): void {
    if (this.turn === Number.POSITIVE_INFINITY) this.renew()
  }

  /** Set by animations and clips: what a style makes of their values waits meanwhile. */
  set isAnimating(isAnimating: boolean) {
    this.animatesUntil = isAnimating ? Number.POSITIVE_INFINITY : ++lastTurn
  }

  static get now(): number {
    return lastTurn
  }

  /** Whether an animation has the value, or has had it since then. */
  static isAnimated(target: object, value: string, since = lastTurn): boolean {
    return (holderOf(target, value)?.animatesUntil ?? 0) > since
  }
}
