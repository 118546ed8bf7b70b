import { readText } from '@engine/content/read'
import type { SlotBox, V2Pair } from '@engine/types/slot-styles'

const PAIR = /^\s*\(([^,()]*),([^,()]*)\)\s*$/

/** The two components of "(x, y)", without blanks. What they mean is for whoever resolves them. */
export function splitPair(value: unknown): V2Pair | undefined {
  const [first, second] = (PAIR.exec(readText(value))?.slice(1) ?? []).map((part) => part.replace(/\s+/g, ''))
  return first && second ? [first, second] : undefined
}

export function v1PairToV2(value: unknown, fallback: Readonly<V2Pair>): V2Pair {
  return splitPair(value) ?? [...fallback]
}

/** The flat form has no anchors. */
export function boxV1ToV2(size: unknown, position: unknown, defaults: SlotBox): SlotBox {
  return {
    size: v1PairToV2(size, defaults.size),
    position: v1PairToV2(position, defaults.position),
    anchor: defaults.anchor,
  }
}
