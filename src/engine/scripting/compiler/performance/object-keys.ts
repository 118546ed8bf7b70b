// What each member of a segment claims on stage. Cues with a common key run in order.
import { distinctBy } from '@engine/content/members'
import { EVERY, PERFORMANCE_OBJECT_KEYS, SOUND_TYPE_PREFIX } from '@engine/content/performance/object-keys'
import type { ChapterBlock } from '@engine/types/chapter'
import { resolveSoundTrack } from '../converters/sound'
import type { PerformanceTimingOptions } from './block-timing'
import { performancePartOf } from './segment-rules'

export function resolvePerformanceSegmentObjectKeys(block: ChapterBlock, options: PerformanceTimingOptions): string[] {
  return performancePartOf(block).objectKeys(block, options)
}

/**
 * Returns the keys of one segment's members, asked in their order. What addresses a whole family also gets the keys of
 * the members before it, so that a block that hides all effects waits for the one that is still appearing.
 */
export function createPerformanceObjectKeyResolver(
  options: PerformanceTimingOptions,
): (block: ChapterBlock) => string[] {
  const seen = new Set<string>()
  const soundKeysByType = new Map<string, Set<string>>()

  return (block) => {
    const own = resolvePerformanceSegmentObjectKeys(block, options)
    const all = own.flatMap((key) => {
      if (key.endsWith(EVERY)) return [key, ...[...seen].filter((other) => other.startsWith(key.slice(0, -1)))]
      if (key.startsWith(SOUND_TYPE_PREFIX)) {
        return [key, ...(soundKeysByType.get(key.slice(SOUND_TYPE_PREFIX.length)) ?? [])]
      }
      return [key]
    })
    for (const key of own) {
      if (key.endsWith(EVERY) || key.startsWith(SOUND_TYPE_PREFIX)) continue
      seen.add(key)
      if (key.startsWith(PERFORMANCE_OBJECT_KEYS.sound(''))) rememberSound(block, key)
    }
    return distinctBy(all, (key) => key)
  }

  function rememberSound({ props = {} }: ChapterBlock, key: string): void {
    const { type } = resolveSoundTrack(props)
    const keys = soundKeysByType.get(type) ?? new Set()
    soundKeysByType.set(type, keys.add(key))
  }
}
