/*
 * Keeps for each performance clock the set of sources that can list their animations, and gathers
 * the handles of all of them on request. Clocks are held weakly, so a set does not outlive its
 * clock here.
 */
import { createLogger } from '@engine/base/log'
import { getOrCreate } from '@engine/base/maps'
import type { PerformanceClock } from '@engine/base/performance-clock'
import type { PreviewAnimationHandle, PreviewAnimationSource } from '@engine/types/render'

const log = createLogger('[演出段预览]')

const sourcesByClock = new WeakMap<PerformanceClock, Set<PreviewAnimationSource>>()

/** Lets a performance preview find and position the source's animations. Returns the remover. */
export function registerPerformancePreviewAnimationSource(
  clock: PerformanceClock | undefined,
  source: PreviewAnimationSource,
): () => void {
  // Without a clock there is nothing to file the source under, and the remover does nothing.
  if (!clock) return () => {}
  const sources = getOrCreate(sourcesByClock, clock, () => new Set())
  sources.add(source)
  return () => void sources.delete(source)
}

export function listPerformancePreviewAnimations(clock: PerformanceClock | undefined): PreviewAnimationHandle[] {
  const handles = new Map<unknown, PreviewAnimationHandle>()
  // Copied first, so a source that registers or leaves while being listed does not disturb the
  // loop.
  for (const source of [...((clock && sourcesByClock.get(clock)) ?? [])]) {
    try {
      for (const handle of source.listPreviewAnimations()) {
        // When two sources report the same key, the first handle wins.
        if (handle && !handles.has(handle.key)) handles.set(handle.key, handle)
      }
    } catch (error) {
      log.warn('读取画面动画清单失败（忽略）', error)
    }
  }
  return [...handles.values()]
}
