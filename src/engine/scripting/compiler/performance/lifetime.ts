// Members whose effect ends by itself after a time.
import { optionalNonNegative } from '@engine/content/optional-fields'
import type { ChapterBlock } from '@engine/types/chapter'
import type { OPNode } from '@engine/types/operation'
import { readAuthoredLifetime } from './authored-timing'
import { performancePartOf } from './segment-rules'

/** Milliseconds; `total` is the sum of the three others. */
interface PerformanceLifetimeEnvelope {
  total: number
  fadeIn: number
  hold: number
  fadeOut: number
}

/** After how many milliseconds what the member starts ends by itself. */
export function readPerformanceLifetime(block: ChapterBlock): number | undefined {
  return performancePartOf(block).lifetime && readAuthoredLifetime(block)
}

/** Fades that do not fit into the lifetime shrink in proportion. */
export function resolvePerformanceLifetimeEnvelope(
  block: ChapterBlock,
  total = readPerformanceLifetime(block),
): PerformanceLifetimeEnvelope | null {
  const { lifetime } = performancePartOf(block)
  if (!lifetime || total === undefined || !(total >= 0)) return null
  const read = (field: string) => optionalNonNegative(block.props?.[field]) ?? lifetime.defaultFadeMs
  const fades = { fadeIn: read(lifetime.fadeInField), fadeOut: read(lifetime.fadeOutField) }
  const sum = fades.fadeIn + fades.fadeOut
  if (sum <= total) return { total, ...fades, hold: total - sum }
  const fadeIn = Math.round((total * fades.fadeIn) / sum)
  return { total, fadeIn, hold: 0, fadeOut: total - fadeIn }
}

/** The block that ends what the given one has started. */
export function buildPerformanceLifetimeEndBlock(block: ChapterBlock, fadeOutMs: number): ChapterBlock | null {
  return performancePartOf(block).lifetime?.endBlock(block, Math.max(0, Math.round(fadeOutMs))) ?? null
}

/** Writes the shortened fade into the operations that start the effect. */
export function applyPerformanceLifetimeFadeIn(block: ChapterBlock, nodes: readonly OPNode[], fadeIn: number): void {
  const { lifetime } = performancePartOf(block)
  for (const node of nodes) lifetime?.setFadeIn(node, fadeIn)
}
