/*
 * Cleans up the editor's layout data: groups of nodes and named presets of positions. Entries that
 * cannot be used are dropped without an error, and the first usable one wins where ids repeat.
 * Groups are checked against the graph's nodes, whereas presets are not, so a preset may name a
 * node that does not exist.
 */
import { isFiniteNumber } from '@engine/base/numbers'
import { readList, readRecord, readStrictNumber, readText, readTrimmed } from '@engine/content/read'
import type { ChapterFlowGroup, ChapterFlowLayoutPreset, ChapterFlowNode } from '@engine/types/schedule'

/** A node belongs to the first group that names it; start and end nodes belong to none. */
export function normalizeChapterFlowGroups(stored: unknown, nodes: readonly ChapterFlowNode[]): ChapterFlowGroup[] {
  // Groups and nodes share one set of ids, so a group can take neither a node's id nor that of an
  // earlier group.
  const takenIds = new Set(nodes.map(({ id }) => id))
  const candidates = nodes.filter(({ id, kind }) => kind !== 'start' && kind !== 'end' && id.trim())
  const unplaced = new Map(candidates.map((node) => [node.id, node]))
  const place = (nodeId: unknown): ChapterFlowNode[] => {
    const node = unplaced.get(readText(nodeId))
    // Deleting the node claims it. With groups [n1, n2] and [n2, n3], the second keeps only n3; an
    // id repeated within one group is also placed once.
    return node && unplaced.delete(node.id) ? [node] : []
  }

  const groups: ChapterFlowGroup[] = []
  for (const group of readList(stored).map(readRecord)) {
    const id = readTrimmed(group.id)
    const name = readTrimmed(group.name)
    // This must come before place runs, or a rejected group would use up nodes that a later group
    // names.
    if (!id || !name || takenIds.has(id)) continue
    const members = readList(group.nodeIds).flatMap(place)
    // Math.min of no members would give Infinity as the default position below.
    if (members.length === 0) continue

    takenIds.add(id)
    groups.push({
      id,
      name,
      nodeIds: members.map((node) => node.id),
      collapsed: group.collapsed === true,
      x: readStrictNumber(group.x, Math.min(...members.map(({ x }) => x))),
      y: readStrictNumber(group.y, Math.min(...members.map(({ y }) => y))),
    })
  }
  return groups
}

export function normalizeLayoutPresets(stored: unknown): ChapterFlowLayoutPreset[] {
  const presets = new Map<string, ChapterFlowLayoutPreset>()
  for (const entry of readList(stored).map(readRecord)) {
    const id = readText(entry.id)
    const name = readTrimmed(entry.name)
    if (!id.trim() || !name || presets.has(id)) continue

    const positions = readPositions(entry.positions, 'nodeId').map(([nodeId, { x, y }]) => ({ nodeId, x, y }))
    const preset: ChapterFlowLayoutPreset = { id, name, positions }
    // Without a stored list the key stays absent, which keeps "none stored" distinct from an empty
    // list.
    if (Array.isArray(entry.groupPositions)) {
      preset.groupPositions = readPositions(entry.groupPositions, 'groupId').map(([groupId, at]) => ({
        groupId,
        ...at,
      }))
    }
    presets.set(id, preset)
  }
  return [...presets.values()]
}

interface Position {
  x: number
  y: number
  collapsed: boolean
}

/** The first usable entry of each id, in stored order. */
function readPositions(stored: unknown, idField: string): [id: string, Position][] {
  const positions = new Map<string, Position>()
  for (const entry of readList(stored).map(readRecord)) {
    const id = readText(entry[idField])
    const { x, y } = entry
    // An entry with a bad coordinate does not occupy its id, so a later entry with the same id can
    // still be used.
    if (!id.trim() || positions.has(id) || !isFiniteNumber(x) || !isFiniteNumber(y)) continue
    positions.set(id, { x, y, collapsed: entry.collapsed === true })
  }
  return [...positions]
}
