/*
 * Replaces the step-by-step advances of a paragraph page with a single step that shows the page
 * where it ends up. Cues are gathered by their paragraph group id, and each group is checked
 * against the given steps. Where the page stays, its advance steps are dropped and the body step
 * that shows it receives a paragraphIndex.
 */
import { getOrCreate } from '@engine/base/maps'
import { nonNegativeNumberOr } from '@engine/base/numbers'
import { OPType } from '@engine/types/operation'
import type { SegmentContent } from '../segment-content'
import type { PerformanceTerminalStep } from './terminal-steps'

interface ParagraphGroupPresentation {
  steps: PerformanceTerminalStep[]
  /** Advances that the page, shown at its last paragraph, has made needless. */
  covered: ReadonlySet<number>
}

/**
 * Children are held by their node index; each advance keeps the paragraph of the cue it came from.
 */
interface ParagraphGroup {
  head: number | undefined
  advances: { child: number; paragraph: number }[]
  hides: number[]
}

/** A page that stays on screen is shown once, at the paragraph it has reached, and not advanced step by step. */
export function collapseShownParagraphGroups(
  steps: PerformanceTerminalStep[],
  content: SegmentContent,
): ParagraphGroupPresentation {
  const covered = new Set<number>()
  const heads = new Map<number, number>()
  // Steps may leave out children that have run or lie beyond the requested time, so groups are
  // matched against what is really there.
  const bodies = new Set(steps.filter(({ phase }) => phase === 'body').map(({ nodeIndex }) => nodeIndex))
  const all = new Set(steps.map(({ nodeIndex }) => nodeIndex))
  for (const { head, advances, hides } of findParagraphGroups(content)) {
    // The group stays untouched if its show child is not among the body steps, or if a hide child
    // is among the steps, since the page would then not remain.
    if (head === undefined || !bodies.has(head) || hides.some((child) => all.has(child))) continue
    const reached = advances.filter(({ child }) => bodies.has(child))
    for (const { child } of reached) covered.add(child)
    // Advances to paragraphs 1 and 2 give 2. The leading 0 covers a page without reached advances,
    // where Math.max would otherwise return -Infinity.
    heads.set(head, Math.max(0, ...reached.map(({ paragraph }) => paragraph)))
  }
  if (heads.size === 0) return { steps, covered }
  const collapsed = steps
    .filter(({ nodeIndex }) => !covered.has(nodeIndex))
    .map((step) => {
      const paragraphIndex = step.phase === 'body' ? heads.get(step.nodeIndex) : undefined
      // Compared with undefined because 0 is a valid paragraph.
      return paragraphIndex === undefined ? step : { ...step, paragraphIndex }
    })
  return { steps: collapsed, covered }
}

function findParagraphGroups(content: SegmentContent): Iterable<ParagraphGroup> {
  const groups = new Map<string, ParagraphGroup>()
  for (const { cue, bodyIndices, wrapUpIndices } of content.plans) {
    if (cue.kind !== 'paragraph' || !cue.paragraph?.groupId) continue
    const group = getOrCreate(groups, cue.paragraph.groupId, () => ({ head: undefined, advances: [], hides: [] }))
    const paragraph = nonNegativeNumberOr(cue.paragraph.index, 0)
    for (const child of bodyIndices) {
      const type = content.runnable(child)?.type
      // The first show child wins, and an index of 0 is kept as well.
      if (type === OPType.OP_ShowParagraph) group.head ??= child
      if (type === OPType.OP_AdvanceParagraph) group.advances.push({ child, paragraph })
    }
    group.hides.push(...wrapUpIndices.filter((child) => content.runnable(child)?.type === OPType.OP_HideParagraph))
  }
  return groups.values()
}
