import { readRecord } from '@engine/content/read'
import type { BlockProps, ChapterBlock } from '@engine/types/chapter'
import { isControlNode, type OPNode } from '@engine/types/operation'

export function block(type: string, props: BlockProps = {}, id?: string): ChapterBlock {
  return { id, type, props }
}

/** A block of one operation, which `outline` shows by this name. */
export function mark(name: string): ChapterBlock {
  return block('setver', { key: name }, name)
}

/** A list as nested names: a condition or choice is its id with one list for each arm. */
export function outline(nodes: readonly OPNode[] | undefined): unknown[] | undefined {
  return nodes?.map((node) => {
    if (!isControlNode(node) || node.controlKind === 'run-stack') return readRecord(node.data).key ?? node.type
    const arms =
      node.controlKind === 'branch'
        ? node.data.choices.map((choice) => choice.nodes)
        : [node.data.trueStatment, node.data.falseStatment]
    return { [node.data.id]: arms.filter(Boolean).map(outline) }
  })
}
