/*
 * Rebuilds a pose's folder tree from stored data and flattens it into rows that know whether a
 * folder above hides them. The set of placed ids is shared by the whole walk, so an id appears
 * once however often the data repeats it. Layers that the walk did not place are added at the top
 * level, so none is lost.
 */
import { ownValue } from '@engine/base/records'
import type { DifferentialPose } from '@engine/types/character-record'
import { isFilledText } from '../members'
import { readList, readRecord, readText } from '../read'

export const MAX_PORTRAIT_FOLDER_DEPTH = 16
const MAX_PORTRAIT_FOLDERS = 256

type PortraitTreeNode =
  { type: 'layer'; id: string } | { type: 'folder'; id: string; name: string; children: PortraitTreeNode[] }

/** The pose's folders and layers, topmost first, with every layer in it exactly once. */
export function normalizePortraitTree(pose: Pick<DifferentialPose, 'layers' | 'layerTree'>): PortraitTreeNode[] {
  const layerIds = new Set(pose.layers.map((layer) => layer.id))
  const placed = new Set<string>()
  let folderCount = 0

  const walk = (nodes: unknown, depth: number): PortraitTreeNode[] =>
    readList(nodes).flatMap((node): PortraitTreeNode[] => {
      const { id, type, name, children } = readRecord(node)
      if (!isFilledText(id) || placed.has(id)) return []
      if (type === 'layer' && layerIds.has(id)) {
        placed.add(id)
        return [{ type, id }]
      }
      // A folder may not take a layer's id, since that would mark the layer as placed.
      if (type !== 'folder' || layerIds.has(id) || !readText(name).trim()) return []
      // Depth starts at 0, so 16 folders can nest. A refused folder's children are not walked; its
      // layers return at the end as unplaced.
      if (depth >= MAX_PORTRAIT_FOLDER_DEPTH || folderCount >= MAX_PORTRAIT_FOLDERS) return []
      folderCount++
      // Marked before the children are walked, so a folder that contains itself ends there.
      placed.add(id)
      return [{ type, id, name: readText(name), children: walk(children, depth + 1) }]
    })

  const tree = walk(pose.layerTree, 0)
  // Reversed to match the topmost-first order: unplaced a, b, c are added as c, b, a.
  const unplaced = [...layerIds].filter((id) => !placed.has(id)).reverse()
  return [...tree, ...unplaced.map((id): PortraitTreeNode => ({ type: 'layer', id }))]
}

/** The tree in reading order. A folder is hidden only when the map says false for it. */
export function portraitTreeRows(
  tree: readonly PortraitTreeNode[],
  folderVisibility: Readonly<Record<string, boolean>>,
  ancestorHidden = false,
): { node: PortraitTreeNode; ancestorHidden: boolean }[] {
  return tree.flatMap((node) => {
    const row = { node, ancestorHidden }
    if (node.type === 'layer') return [row]
    // A hidden folder's own row is not marked, but everything below it is, even inside a folder
    // that is visible itself.
    const hidesChildren = ancestorHidden || ownValue(folderVisibility, node.id) === false
    return [row, ...portraitTreeRows(node.children, folderVisibility, hidesChildren)]
  })
}
