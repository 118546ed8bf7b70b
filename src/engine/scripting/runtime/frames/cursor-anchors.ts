import { getOrCreate } from '@engine/base/maps'
import type { OPNode } from '@engine/types/operation'
import type { CursorAnchor } from '@engine/types/scripting'

/** The list of a frame never changes, so its anchors are counted once. */
const anchorsByList = new WeakMap<readonly OPNode[], ReadonlyMap<number, CursorAnchor>>()

/** Returns undefined for a node that was not compiled from an authored block; such a frame is restored by its index. */
export function captureCursorAnchor(nodes: readonly OPNode[], index: number): CursorAnchor | undefined {
  const anchors = getOrCreate(anchorsByList, nodes, () => indexAnchors(nodes))
  return anchors.get(index)
}

function indexAnchors(nodes: readonly OPNode[]): Map<number, CursorAnchor> {
  const anchors = new Map<number, CursorAnchor>()
  const groups = new Map<string, CursorAnchor[]>()
  for (const [index, { type, blockSource }] of nodes.entries()) {
    const { fragmentId, blockId } = blockSource ?? {}
    if (!fragmentId?.trim() || !blockId?.trim()) continue
    const key = JSON.stringify([fragmentId, blockId, type])
    const group = groups.get(key) ?? []
    const anchor = { fragmentId, blockId, opType: type, occurrence: group.length, count: 0 }
    group.push(anchor)
    groups.set(key, group)
    anchors.set(index, anchor)
  }
  for (const group of groups.values()) {
    for (const anchor of group) anchor.count = group.length
  }
  return anchors
}
