import type { PerformanceClock } from '@engine/base/performance-clock'
import { onAbort } from '@engine/base/signals'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { PreloadResource } from '@engine/types/operation'
import { ResourceLoadingSession } from '../../preload/loading-session'
import { loadStrategyResource } from '../../preload/resources'
import { isAbortError } from '../../runtime/errors'
import { log } from '../log'
import type { SegmentContent } from '../segment-content'
import { withinClockTime } from './clock-wait'

const TIMEOUT_MS = 60_000

/** Waits for a segment's pictures and portraits. What is not there in time goes on loading until `signal`. */
export async function preloadSegment(
  content: SegmentContent,
  { engine, clock, signal }: { engine: QEVEngine; clock: PerformanceClock; signal: AbortSignal },
): Promise<void> {
  const resources = picturesOf(content, engine)
  if (resources.length === 0 || signal.aborted) return
  const assets = engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem)
  const warn = (error: unknown) => {
    if (!isAbortError(error)) log.warn('演出段资源预热失败，照常开播', error)
  }
  // One that is missing must not end the wait for the others.
  const session = new ResourceLoadingSession((resource, loading) =>
    loadStrategyResource(resource, assets, loading).catch(warn),
  )
  onAbort(signal, () => session.dispose())
  await withinClockTime(session.request(resources).catch(warn), TIMEOUT_MS, { clock, signal })
}

/** Sounds start when they can, and screens load by themselves. */
function picturesOf(content: SegmentContent, engine: QEVEngine): PreloadResource[] {
  try {
    return content.getPreloadResources(engine).filter(({ kind }) => kind !== 'audio' && kind !== 'visual-ui')
  } catch (error) {
    log.warn('汇总演出段预热资源失败，直接开播', error)
    return []
  }
}
