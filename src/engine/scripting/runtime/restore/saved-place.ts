import { readText } from '@engine/content/read'
import type { ArchiveRecord } from '@engine/types/archive'
import { type QEVEngine, SAVED_STORY_KEY } from '@engine/types/engine'
import { type ControlNode, isControlNode, type OPNode } from '@engine/types/operation'
import type { ScheduleNodeData } from '@engine/types/schedule'
import type { FragmentFrame, ScheduleFrame, ScriptRuntimeFrame, StackFrame } from '@engine/types/scripting'
import { ExtensionStrategies } from '../../flow/schedule/extension-strategies'
import { graphSourceCode } from '../../flow/schedule/graph-source-code'
import { OPSchedule } from '../../flow/schedule/schedule-node'
import { resolveArchivedCursor } from './archived-cursor'
import { assertFitsSavedFrame, assertFitsSavedPendingChoice, assertFitsSavedSchedule } from './checks'
import { resolveMainCursor } from './main-cursor'
import { normalizeScriptingArchiveData } from './saved-execution'
import { findUnanchoredPlace } from './unanchored-place'

interface Place {
  /** Absent in a schedule, and where the save has no anchor. */
  node?: OPNode
  /** The chapter that is called there, where the story tells. */
  chapterId?: string
}

/**
 * Follows a save through all the frames that it stands in, as far as the project tells what they play. An update may
 * have changed that, which the replay would find out only when the running game has ended.
 */
export async function assertSavedPlaceExists(
  engine: QEVEngine,
  mainList: readonly OPNode[],
  { cursorIndex, internalSystemDatas, currentSpeaker, currentDialogueContent }: ArchiveRecord,
): Promise<void> {
  const saved = normalizeScriptingArchiveData(internalSystemDatas?.scriptingSystem ?? {})

  let place: Place = {}
  // After a transfer, the main list is another.
  if (!saved.transferredFragment) {
    const index = saved.mainCursorAnchor
      ? resolveMainCursor(mainList, saved.mainCursorAnchor, cursorIndex)
      : findUnanchoredPlace(engine, mainList, {
          number: cursorIndex,
          controlId: saved.frames[0]?.id ?? saved.pendingBranchDecisionId,
          line: { speaker: readText(currentSpeaker), text: readText(currentDialogueContent) },
        })
    const node = mainList[index]
    if (!node) throw new Error(`The story ends before the place that the save was made at: ${index}`)
    place = { node, chapterId: node.blockSource?.chapterCall?.[1] }
  }
  for (const frame of saved.frames) place = await enterFrame(engine, frame, place)
  if (place.node) assertFitsSavedPendingChoice(saved.pendingBranchDecisionId, place.node)
}

async function enterFrame(engine: QEVEngine, frame: ScriptRuntimeFrame, { node, chapterId }: Place): Promise<Place> {
  if (node) assertFitsSavedFrame(frame, node)
  const story = engine.getExtension(SAVED_STORY_KEY)
  switch (frame.kind) {
    case 'stack':
      return node && isControlNode(node) ? placeIn(savedArm(node, frame), frame) : {}
    case 'fragment':
      return placeIn(await story?.prepareFragment(frame), frame)
    case 'schedule': {
      const schedule = node instanceof OPSchedule ? node.data : chapterId && (await story?.fragmentFlowOf(chapterId))
      if (schedule) await assertGoesOnIn(engine, schedule, frame)
      return frame.phase === 'chapter' ? { chapterId: frame.activeChapterId } : {}
    }
  }
}

/** A save without anchors is placed by the line it shows. */
function placeIn(list: readonly OPNode[] | undefined, frame: StackFrame | FragmentFrame): Place {
  return list && frame.cursorAnchor ? { node: list[resolveArchivedCursor(list, frame).index] } : {}
}

/** Undefined where the history holds the decision, as with older saves. */
function savedArm(node: ControlNode, saved: StackFrame): readonly OPNode[] | undefined {
  const { branchChoiceIndex, ifConditionResult } = saved
  switch (node.controlKind) {
    case 'branch':
      return branchChoiceIndex === undefined ? undefined : (node.data.choices[branchChoiceIndex]?.nodes ?? [])
    case 'if':
      if (ifConditionResult === undefined) return undefined
      return (ifConditionResult ? node.data.trueStatment : node.data.falseStatment) ?? []
    case 'run-stack':
      return node.data.nodes
  }
}

async function assertGoesOnIn(engine: QEVEngine, data: ScheduleNodeData, saved: ScheduleFrame): Promise<void> {
  assertFitsSavedSchedule(saved, data.schedulerId)
  if (data.strategy.type !== 'graph') {
    // While the preprocessing chapter plays, no other frame names the chapter that follows it.
    const chapterId = saved.phase === 'resolving' ? undefined : saved.activeChapterId
    if (chapterId) await engine.getExtension(SAVED_STORY_KEY)?.loadChapter(chapterId)
    return
  }
  const { createGraphSource } = await graphSourceCode.fetch()
  const schedule = { engine, data, strategies: new ExtensionStrategies(engine), runtime: { async executeChapter() {} } }
  createGraphSource(schedule, structuredClone(saved), { runStartedAsRestore: true, restored: true })
}
