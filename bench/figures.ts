import { TestRunner } from 'vitest'

/** One row of the table. Runs are compared by `name`, so a renamed figure loses its past. */
export interface Figure {
  name: string
  unit: string
  value: number
}

declare module 'vitest' {
  interface TaskMeta {
    figures?: Figure[]
  }
}

/** Far beyond any opening that is measured, even on a busy machine. */
const LONGEST_WAIT_MS = 60_000

export function median(samples: readonly number[]): number {
  const sorted = samples.toSorted((a, b) => a - b)
  const middle = (sorted.length - 1) / 2
  return ((sorted[Math.floor(middle)] ?? Number.NaN) + (sorted[Math.ceil(middle)] ?? Number.NaN)) / 2
}

/** Hands the median of the samples to the table. */
export function report(name: string, unit: string, ...samples: number[]): void {
  const value = median(samples)
  if (!Number.isFinite(value)) throw new Error(`"${name}" was not measured.`)
  const meta = TestRunner.getCurrentTest()?.meta
  if (!meta) throw new Error(`"${name}" was reported outside a benchmark.`)
  meta.figures = [...(meta.figures ?? []), { name, unit, value }]
}

export async function elapsedMs(work: () => unknown): Promise<number> {
  const startMs = performance.now()
  await work()
  return performance.now() - startMs
}

/** The page's timer is too coarse for one short call, so calls are timed together. */
export function msPerCall(calls: number, work: (index: number) => void): number {
  const startMs = performance.now()
  for (let index = 0; index < calls; index++) work(index)
  return (performance.now() - startMs) / calls
}

/** Looks on every frame, since the interval of a poll would be part of the figures. */
export async function waitForFrameWhere(event: string, hasHappened: () => boolean): Promise<void> {
  const deadlineMs = performance.now() + LONGEST_WAIT_MS
  while (!hasHappened()) {
    if (performance.now() > deadlineMs) throw new Error(`The page never came to this: ${event}.`)
    await new Promise(requestAnimationFrame)
  }
}
