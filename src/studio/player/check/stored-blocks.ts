import type { UnknownRecord } from '@engine/base/records'
import { readId, readList, readRecord, readText } from '@engine/content/read'
import { resolveControlFlowStructures } from '@engine/scripting/compiler/control-flow/resolve'

interface StoredBlock {
  block: Readonly<UnknownRecord>
  /** Tells an author where it stands. */
  place: string
  /** It is disabled, or a choice, option or condition around it is. */
  isSwitchedOff: boolean
}

/** The blocks of a chapter, as its file has them. */
export function storedBlocksOf(chapter: unknown): StoredBlock[] {
  return readList(readRecord(chapter).fragments).flatMap((fragment, position) => {
    const blocks = readList(readRecord(fragment).blocks).map((stored) => readRecord(stored))
    const ranges = disabledRangesOf(blocks)
    return blocks.map((block, index) => ({
      block,
      place: `${describeFragment(fragment, position)}，块 "${readId(block.id) || index + 1}"`,
      isSwitchedOff:
        readRecord(block.props).disabled === true || ranges.some(({ start, end }) => start <= index && index < end),
    }))
  })
}

function disabledRangesOf(blocks: readonly Readonly<UnknownRecord>[]): { start: number; end: number }[] {
  const { structures } = resolveControlFlowStructures(
    blocks.map(({ type, props }) => ({ type: readText(type), props: readRecord(props) })),
  )
  return structures.flatMap(({ disabled, startIndex, lastIndex, arms }) =>
    disabled
      ? [{ start: startIndex, end: lastIndex + 1 }]
      : arms.filter((arm) => arm.disabled).map(({ markerIndex, bodyEnd }) => ({ start: markerIndex, end: bodyEnd })),
  )
}

export function describeFragment(fragment: unknown, position: number): string {
  return `片段 "${readId(readRecord(fragment).id) || position + 1}"`
}
