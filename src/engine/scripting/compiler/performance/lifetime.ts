/** Members whose effect ends by itself after a time. */
import { performanceParticleEffectId, performanceStageMaskId } from '@engine/content/performance/object-ids'
import { readTrimmed } from '@engine/content/read'
import type { ChapterBlock } from '@engine/types/chapter'
import type { OPNode } from '@engine/types/operation'
import { OPShowParticles } from '../../operations/effect/particles'
import { OPShowStageMask } from '../../operations/effect/stage-mask'
import { OPAddVideo } from '../../operations/effect/video'
import { OPPlaySound } from '../../operations/sound/play-sound'
import { resolveSoundTrack } from '../converters/sound'
import { resolveVideoId } from '../converters/video'
import { readLifetimeFades, readPerformanceLifetime, supportsPerformanceLifetime } from './authored-timing'

/** Milliseconds; `total` is the sum of the three others. */
export interface PerformanceLifetimeEnvelope {
  total: number
  fadeIn: number
  hold: number
  fadeOut: number
}

/** Fades that do not fit into the lifetime shrink in proportion. */
export function resolvePerformanceLifetimeEnvelope(
  block: ChapterBlock,
  total = readPerformanceLifetime(block),
): PerformanceLifetimeEnvelope | null {
  const fades = readLifetimeFades(block)
  if (!fades || total === undefined || !(total >= 0)) return null
  const sum = fades.fadeIn + fades.fadeOut
  if (sum <= total) return { total, ...fades, hold: total - sum }
  const fadeIn = Math.round((total * fades.fadeIn) / sum)
  return { total, fadeIn, hold: 0, fadeOut: total - fadeIn }
}

/** The block that ends what the given one has started. */
export function buildPerformanceLifetimeEndBlock(block: ChapterBlock, fadeOutMs: number): ChapterBlock | null {
  const { type, props = {} } = block
  if (!supportsPerformanceLifetime(type)) return null
  const fadeOut = Math.max(0, Math.round(fadeOutMs))
  const fadeOutDuration = String(fadeOut)
  switch (type) {
    case 'sound': {
      const { type: soundType } = resolveSoundTrack(props)
      const soundId = readTrimmed(props.soundId)
      return { type: 'stopSound', props: { action: 'stop', soundType, soundId, fadeDuration: fadeOutDuration } }
    }
    case 'video':
      return { type: 'stopVideo', props: { videoId: resolveVideoId(props), fadeOutDuration } }
    case 'particle': {
      const effectId = performanceParticleEffectId(block)
      return { type: 'particle', props: { mode: 'hide', effectId, fadeOutDuration } }
    }
    case 'stageMask':
      return { type: 'hideStageMask', props: { maskId: performanceStageMaskId(block), exitDuration: fadeOut } }
  }
}

/** Writes the shortened fade into the operations that start the effect. */
export function applyPerformanceLifetimeFadeIn(nodes: readonly OPNode[], fadeIn: number): void {
  for (const node of nodes) {
    if (node instanceof OPPlaySound) node.data = { ...node.data, fadeDuration: fadeIn }
    else if (node instanceof OPAddVideo) node.data = { ...node.data, fadeInDuration: fadeIn }
    else if (node instanceof OPShowParticles) node.data = { ...node.data, duration: fadeIn }
    else if (node instanceof OPShowStageMask) node.data = { ...node.data, enterDuration: fadeIn }
  }
}
