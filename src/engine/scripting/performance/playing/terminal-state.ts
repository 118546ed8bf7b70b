import { untilAborted } from '@engine/base/signals'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { ContentUIStatus } from '@engine/types/kinds'
import type { PerformanceTextState } from '@engine/types/operation'
import { OPShowParagraph } from '../../operations/dialogue/show-paragraph'
import { isAbortError } from '../../runtime/errors'
import { log } from '../log'
import { childPartOf } from '../planning/child-parts'
import type { PerformanceTerminalStep } from '../planning/terminal-steps'
import type { SegmentContent } from '../segment-content'
import type { PerformanceSegmentRun } from './segment-run'

/** What these steps leave on screen; "none" when they leave the text as it was. */
export function textStateAfterSteps(
  steps: readonly PerformanceTerminalStep[],
  content: SegmentContent,
): PerformanceTextState {
  const last = lastTextChild(steps, content)
  return (last !== undefined && content.textStateAfter(last)) || 'none'
}

function lastTextChild(steps: readonly PerformanceTerminalStep[], content: SegmentContent): number | undefined {
  return steps.findLast(({ nodeIndex }) => content.textStateAfter(nodeIndex))?.nodeIndex
}

interface TerminalManner {
  /** Leaves the last line on screen. */
  showsLastLine: boolean
  /** The player has passed the children over in the running story. */
  isSkipped?: boolean
}

/** Applies the children at once, as one seek that goes nowhere. */
export async function applyTerminalSteps(
  run: PerformanceSegmentRun,
  steps: readonly PerformanceTerminalStep[],
  manner: TerminalManner,
): Promise<void> {
  if (steps.length === 0) return
  try {
    if (!run.scripting.hasActiveSeekBoundary()) {
      // As in a load, what has begun earlier ends first: a replay's records know nothing of animations under way.
      const animations = run.engine.getSubSystem(QEVEngineSubSystem.AnimationSystem)
      await untilAborted(animations.settleAnimations(), run.scripting.getRunOverSignal())
    }
    await run.scripting.runPerformanceTerminalState(
      (signal) => applySteps(run, steps, { ...manner, signal }),
      run.runSignal,
    )
  } catch (error) {
    if (!run.runSignal.aborted && !isAbortError(error)) throw error
  }
}

async function applySteps(
  { engine, content, scripting }: PerformanceSegmentRun,
  steps: readonly PerformanceTerminalStep[],
  { showsLastLine, isSkipped, signal }: TerminalManner & { signal: AbortSignal },
): Promise<void> {
  const textState = textStateAfterSteps(steps, content)
  const lastLine = showsLastLine && textState === 'dialogue' ? lastTextChild(steps, content) : undefined
  for (const { nodeIndex, paragraphIndex } of steps) {
    signal.throwIfAborted()
    const node = content.runnable(nodeIndex)
    if (!node) {
      content.warnSkipped(nodeIndex)
      continue
    }
    if (content.isUntoldTag(engine, nodeIndex)) continue
    try {
      if (paragraphIndex !== undefined && node instanceof OPShowParagraph) {
        await node.runImmediatelyAtParagraph(engine, paragraphIndex)
      } else if (isSkipped && childPartOf(node).countsWhenSkipped) {
        await node.skip(engine)
      } else {
        await scripting.handleRunNode(content.nodes, node, nodeIndex, true, lastLine ?? -1, signal)
      }
    } catch (error) {
      signal.throwIfAborted()
      log.warn(`子指令 #${nodeIndex}（${node.type}）终态执行失败`, error)
    }
  }
  if (textState === 'paragraph' || textState === 'closed') await closeDialogueBox()

  async function closeDialogueBox(): Promise<void> {
    const dialogue = engine.getSubSystem(QEVEngineSubSystem.DialogueSystem)
    try {
      if (dialogue.getDialogueStatus() !== ContentUIStatus.Destroyed) await dialogue.destroyDialogue(false)
    } catch (error) {
      log.warn('终态关闭对话框失败', error)
    }
  }
}
