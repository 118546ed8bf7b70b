import { readRecord } from '@engine/content/read'
import type { OPNode } from '@engine/types/operation'
import { OPEndChapter } from '../operations/flow/end-chapter'
import { OPReturnToEntry } from '../operations/flow/return-to-entry'

/** The list and all that are nested in it. A list that several calls share comes once. */
export function collectNodeLists(root: OPNode[]): Set<OPNode[]> {
  const lists = new Set([root])
  // Iterating a set also visits what is added meanwhile.
  for (const list of lists) {
    for (const node of list) {
      for (const arm of armsOf(node)) lists.add(arm)
    }
  }
  return lists
}

/** The lists that a node holds. */
export function armsOf({ data }: OPNode): OPNode[][] {
  const { trueStatment, falseStatment, nodes, choices } = readRecord(data)
  const options = Array.isArray(choices) ? choices.map((choice) => readRecord(choice).nodes) : []
  return [trueStatment, falseStatment, nodes, ...options].filter((nested) => Array.isArray(nested))
}

function* allNodes(root: OPNode[]): Generator<OPNode> {
  for (const list of collectNodeLists(root)) yield* list
}

/** Makes every end of chapter jump to that index of the main list; without one they stop the script. */
export function retargetEndChapterNodes(nodes: OPNode[], targetNodeIndex?: number): void {
  for (const node of allNodes(nodes)) {
    if (!(node instanceof OPEndChapter)) continue
    if (targetNodeIndex === undefined) delete node.data.targetNodeIndex
    else node.data.targetNodeIndex = targetNodeIndex
  }
}

export function markEndChapterNodesAsCallReturn(nodes: OPNode[]): void {
  for (const node of allNodes(nodes)) {
    if (!(node instanceof OPEndChapter)) continue
    node.data.returnFromCall = true
    delete node.data.targetNodeIndex
  }
}

export function markReturnToEntryNodesAsCallReturn(nodes: OPNode[]): void {
  for (const node of allNodes(nodes)) {
    if (node instanceof OPReturnToEntry) node.data.returnFromCall = true
  }
}
