import type { FragmentTarget } from '@engine/types/story'

/** The running story. */
export interface FlowAPI {
  /** Aborts when the game abandons this run, as a load does. Take it when a task begins, and give up once it aborts. */
  readonly signal: AbortSignal
  /** True while a save is being loaded, which replays the story up to the saved place. */
  readonly isRestoring: boolean
  /**
   * Plays a fragment and resolves when it has returned. Does nothing during a performance segment. A method must await
   * the call, or the story goes on behind the fragment.
   *
   * To load a save that was made in the fragment, the game runs the calling method again, so the method must make the
   * same call every time. When a shortcut or a screen makes the call, the story waits for it and then shows the
   * interrupted line again. A save made meanwhile goes on at that line.
   */
  callFragment(fragmentId: string, target?: FragmentTarget): Promise<void>
  /** Drops whatever runs and plays the fragment in its place. Does nothing during a performance segment. */
  unsafe_goToFragment(fragmentId: string, target?: FragmentTarget): void
  /** Reloads the page. */
  restart(): void
}

/** A running performance segment. Times are milliseconds. */
export interface PerformanceInfo {
  id: string
  time: number
  duration: number
  paused: boolean
  name?: string
}

export interface PerformanceChange {
  type: 'start' | 'end' | 'pause' | 'resume'
  /** The segment's id. */
  id: string
}

/** Performance segments: runs of blocks that play on a timeline and take no input. */
export interface PerformanceAPI {
  /** Returns whether a segment is running. */
  isActive(): boolean
  /** Returns whether the running segment is paused. */
  isPaused(): boolean
  /** Describes the running segment, or returns null. */
  getInfo(): PerformanceInfo | null
  /** Calls the listener when a segment starts, ends, pauses or resumes. Returns the remover. */
  onChange(listener: (change: PerformanceChange) => void): () => void
}

/** The game's variables. */
export interface VariablesAPI {
  /** Returns the variable's value. */
  get(name: string): unknown
  /** Writes the variable. Throws for a read-only system variable. */
  set(name: string, value: unknown): void
  /** A React hook: the variable's value and its setter. */
  useValue(name: string): [value: unknown, set: (value: unknown) => void]
}
