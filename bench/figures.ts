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
