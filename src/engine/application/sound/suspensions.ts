import { getOrCreate } from '@engine/base/maps'
import type { ClockPauseEvent, PerformanceClock } from '@engine/base/performance-clock'
import type { QEVSoundType } from '@engine/types/kinds'
import type { SoundPlayer } from './sound-player'

interface TypeSuspension {
  depth: number
  readonly players: Set<SoundPlayer>
}

/** Holds back all sounds of a type, or those of a performance while its clock is paused, and lets them go on after. */
export class Suspensions {
  private readonly types = new Map<QEVSoundType, TypeSuspension>()
  private readonly performanceScopes = new Set<object>()
  /** While the performance clock is paused: the generation of each playback that waits for it. */
  private heldByClock?: Map<SoundPlayer, symbol>

  constructor(
    private readonly players: ReadonlyMap<string, SoundPlayer>,
    private readonly performanceClock: PerformanceClock,
  ) {}

  /** Whether what starts now belongs to a performance. */
  get isPerforming(): boolean {
    return this.performanceScopes.size > 0 && !this.performanceClock.isPaused()
  }

  /** True when a suspension takes the player: it must not start now, the end of the suspension starts it. */
  defer(player: SoundPlayer): boolean {
    const suspension = this.types.get(player.type)
    if (suspension) {
      suspension.players.add(player)
      return true
    }
    if (!player.isPerforming || !this.heldByClock) return false
    this.heldByClock.set(player, player.generation)
    return true
  }

  forget(player: SoundPlayer): void {
    this.types.get(player.type)?.players.delete(player)
    this.heldByClock?.delete(player)
  }

  /** Counted: the sounds go on when the last holder has released them. */
  suspendType(type: QEVSoundType): () => void {
    const suspension = getOrCreate(this.types, type, () => ({ depth: 0, players: new Set<SoundPlayer>() }))
    if (++suspension.depth === 1) {
      for (const player of [...this.players.values()]) {
        if (player.type === type && player.suspend()) suspension.players.add(player)
      }
    }
    let released = false
    return () => {
      if (released || this.types.get(type) !== suspension) return
      released = true
      if (--suspension.depth > 0) return
      this.types.delete(type)
      for (const player of suspension.players) player.continueAfterHold()
    }
  }

  beginPerformanceScope(): () => void {
    const scope = {}
    this.performanceScopes.add(scope)
    return () => {
      if (!this.performanceScopes.delete(scope) || this.performanceScopes.size > 0) return
      for (const player of this.players.values()) player.leavePerformance()
    }
  }

  followClock({ paused, released }: ClockPauseEvent): void {
    if (paused) {
      if (!this.heldByClock) this.holdPerformanceSounds()
      return
    }
    const held = this.heldByClock
    this.heldByClock = undefined
    // A forced release abandons the performance, so its sounds must not come back.
    if (!held || released) return
    for (const [player, generation] of held) {
      if (player.generation === generation) player.continueWithClock()
    }
  }

  /** Nothing that is held goes on. */
  clear(): void {
    this.types.clear()
    this.performanceScopes.clear()
    this.heldByClock = undefined
  }

  private holdPerformanceSounds(): void {
    const held = new Map<SoundPlayer, symbol>()
    this.heldByClock = held
    for (const player of [...this.players.values()]) {
      if (player.isPerforming && !player.output.isFadingOut && player.suspend()) held.set(player, player.generation)
    }
  }
}
