import type { PerformanceClock } from '@engine/base/performance-clock'
import { onAbort } from '@engine/base/signals'
import { portraitRuntimes } from '@engine/portraits/runtimes'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { OPNode, PreloadResource } from '@engine/types/operation'
import { OPChangeCharacter } from '../../operations/character/change-character'
import { resolveShowData } from '../../operations/character/resolve-show-data'
import { ResourceLoadingSession } from '../../preload/loading-session'
import { loadStrategyResource } from '../../preload/resources'
import { isAbortError } from '../../runtime/errors'
import { log } from '../log'
import type { SegmentContent } from '../segment-content'
import { withinClockTime } from './clock-wait'

/** A line waits for the characters that come or change before it, and its time would be over before they are there. */
const LONG_PATIENCE_MS = 60_000
const PATIENCE_MS = 3000
/** All of them are waited for, so none has to come first. */
const MOST_CHARACTER_LOADS = 6

/**
 * Waits for the pictures of a segment's characters, and then a little for the others. What is not there in time goes on
 * loading until `signal`. A background loop waits long for all: nobody waits for its start, but whoever stops it waits
 * for the scenes that it has begun to show.
 */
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
  const load = (wanted: readonly PreloadResource[], limitMs: number, mostLoads?: number) =>
    withinClockTime(session.request(wanted, mostLoads).catch(warn), limitMs, { clock, signal })
  const characterNodes = content.characterNodes()
  const characters = picturesOf(content, engine, characterNodes)
  if (characters.length > 0) {
    // What draws layered characters is fetched with the first of them, and their pictures do not bring it.
    const isLayered = (node: OPNode) =>
      node instanceof OPChangeCharacter && resolveShowData(engine, node.data).differential !== undefined
    const code =
      characterNodes.some(isLayered) &&
      withinClockTime(portraitRuntimes.differential().catch(warn), LONG_PATIENCE_MS, { clock, signal })
    await load(characters, LONG_PATIENCE_MS, MOST_CHARACTER_LOADS)
    if (code) await code
  }
  await load(resources, content.data.backgroundLoop ? LONG_PATIENCE_MS : PATIENCE_MS)
}

/** Sounds start when they can, and screens load by themselves. */
function picturesOf(content: SegmentContent, engine: QEVEngine, nodes?: OPNode[]): PreloadResource[] {
  try {
    return content.getPreloadResources(engine, nodes).filter(({ kind }) => kind !== 'audio' && kind !== 'visual-ui')
  } catch (error) {
    log.warn('汇总演出段预热资源失败，直接开播', error)
    return []
  }
}
