import { dropAbsent, isRecord, type UnknownRecord } from '@engine/base/records'
import { presentMembers } from '@engine/content/members'
import type { PerformanceStateSnapshot } from '@engine/types/performance'
import type { ChapterFlowState } from '@engine/types/schedule'
import type { Decision } from '@engine/types/scripting'
import {
  type FragmentFrame,
  type FragmentRef,
  type MainCursorAnchor,
  type SavedExecution,
  SCRIPTING_ARCHIVE_SCHEMA_VERSION,
  type ScheduleFrame,
  type ScriptRuntimeFrame,
  type StackFrame,
} from '@engine/types/scripting'
import { normalizeChapterFlowState } from '../../flow/flow-state'
import { MAX_RUNTIME_FRAGMENT_DEPTH } from '../frames/fragment-depth'
import { createFragmentFrame, fragmentRef } from '../frames/fragment-identity'
import { isCursorPosition, normalizeCursorAnchor } from './archived-cursor'

const NODE_KINDS = ['branch', 'if', 'run-stack'] as const
const SCHEDULE_PHASES = ['resolving', 'preprocessing', 'chapter'] as const

/** "chain" is the oldest form: nothing but stack frames. Only the current one must name each frame's node kind. */
type RecordForm = 'chain' | 'frames' | 'current'

type Reader<Value> = (value: unknown, path: string) => Value

/** Reads the runtime's part of a save of any age. Nothing is repaired: a wrong position is worse than a failed load. */
export function normalizeScriptingArchiveData(value: unknown): SavedExecution {
  const stored = record(value, 'data')
  const form = formOf(stored)
  const entries =
    form === 'chain' ? list(stored.archivedStackChain ?? [], 'archivedStackChain') : list(stored.frames, 'frames')
  const frames = Array.from(entries, (entry, index) => readFrame(entry, `frames[${index}]`, form))
  if (frames.filter(({ kind }) => kind === 'fragment').length > MAX_RUNTIME_FRAGMENT_DEPTH) {
    invalid('frames.fragmentDepth')
  }
  return presentMembers({
    frames: dropAbsent(frames),
    pendingBranchDecisionId: optional(text, stored.pendingBranchDecisionId, 'pendingBranchDecisionId') || undefined,
    paragraphBlockId: optional(text, stored.paragraphBlockId, 'paragraphBlockId'),
    mainCursorAnchor: optional(readMainCursorAnchor, stored.mainCursorAnchor, 'mainCursorAnchor'),
    transferredFragment: optional(readFragmentRef, stored.transferredFragment, 'transferredFragment'),
    decisionVisits: optional(decisionVisits, stored.decisionVisits, 'decisionVisits'),
  })
}

function formOf(stored: UnknownRecord): RecordForm {
  const version = optional(cursor, stored.schemaVersion, 'schemaVersion') ?? 0
  if (version >= SCRIPTING_ARCHIVE_SCHEMA_VERSION) return 'current'
  return stored.frames === undefined ? 'chain' : 'frames'
}

function readMainCursorAnchor(value: unknown, path: string): MainCursorAnchor {
  const { cursorIndex, origin, occurrence } = record(value, path)
  return {
    cursorIndex: cursor(cursorIndex, `${path}.cursorIndex`),
    origin: text(origin, `${path}.origin`),
    occurrence: cursor(occurrence, `${path}.occurrence`),
  }
}

function readFrame(entry: unknown, path: string, form: RecordForm): ScriptRuntimeFrame {
  const stored = record(entry, path)
  if (form === 'chain' || stored.kind === 'stack') return readStackFrame(stored, path, form)
  if (stored.kind === 'fragment') return readFragmentFrame(stored, path)
  return stored.kind === 'schedule' ? readScheduleFrame(stored, path) : invalid(`${path}.kind`)
}

function readStackFrame(stored: UnknownRecord, path: string, form: RecordForm): StackFrame {
  const hasKind = form === 'current' || (form === 'frames' && stored.nodeKind !== undefined)
  const nodeKind = hasKind ? oneOf(NODE_KINDS, stored.nodeKind, `${path}.nodeKind`) : undefined
  const ifConditionResult = optional(flag, stored.ifConditionResult, `${path}.ifConditionResult`)
  const branchChoiceIndex = optional(cursor, stored.branchChoiceIndex, `${path}.branchChoiceIndex`)

  const hasResult = ifConditionResult !== undefined
  const hasChoice = branchChoiceIndex !== undefined
  if (hasResult && hasChoice) invalid(`${path}.controlFlowResult`)
  if (nodeKind === 'if' && !hasResult) invalid(hasChoice ? `${path}.branchChoiceIndex` : `${path}.ifConditionResult`)
  if (nodeKind === 'branch' && !hasChoice) {
    invalid(hasResult ? `${path}.ifConditionResult` : `${path}.branchChoiceIndex`)
  }
  if (nodeKind === 'run-stack' && (hasResult || hasChoice)) invalid(`${path}.controlFlowResult`)

  return {
    kind: 'stack',
    nodeKind,
    id: identifier(stored.id, `${path}.id`),
    cursorIndex: cursor(stored.cursorIndex, `${path}.cursorIndex`),
    cursorAnchor: normalizeCursorAnchor(stored.cursorAnchor),
    ifConditionResult,
    branchChoiceIndex,
  }
}

function readFragmentFrame(stored: UnknownRecord, path: string): FragmentFrame {
  return {
    ...createFragmentFrame(readFragmentRef(stored, path), cursor(stored.cursorIndex, `${path}.cursorIndex`)),
    cursorAnchor: normalizeCursorAnchor(stored.cursorAnchor),
    portraitPerformance: optional(performanceState, stored.portraitPerformance, `${path}.portraitPerformance`),
  }
}

function readFragmentRef(value: unknown, path: string): FragmentRef {
  const { fragmentId, chapterId } = record(value, path)
  return fragmentRef(identifier(fragmentId, `${path}.fragmentId`), optional(identifier, chapterId, `${path}.chapterId`))
}

function readScheduleFrame(stored: UnknownRecord, path: string): ScheduleFrame {
  const phase = stored.phase === undefined ? 'resolving' : oneOf(SCHEDULE_PHASES, stored.phase, `${path}.phase`)
  const graphState = optional(flowState, stored.graphState, `${path}.graphState`)
  const activeChapterId = optional(identifier, stored.activeChapterId, `${path}.activeChapterId`)
  const isInChapter = phase !== 'resolving'
  if (graphState && (isInChapter !== (graphState.phase === 'chapter') || (isInChapter && !activeChapterId))) {
    invalid(`${path}.graphState.phase`)
  }

  return {
    kind: 'schedule',
    id: identifier(stored.id, `${path}.id`),
    phase,
    activeChapterId,
    lastCompletedChapterId: optional(identifier, stored.lastCompletedChapterId, `${path}.lastCompletedChapterId`),
    linearCursor: cursor(stored.linearCursor, `${path}.linearCursor`),
    cycle: cursor(stored.cycle, `${path}.cycle`),
    graphState,
    portraitPerformance: optional(performanceState, stored.portraitPerformance, `${path}.portraitPerformance`),
  }
}

function decisionVisits(value: unknown, path: string): Record<string, Decision[]> {
  return isDecisionVisits(value) ? value : invalid(path)
}

function isDecisionVisits(value: unknown): value is Record<string, Decision[]> {
  return isRecord(value) && Object.values(value).every((visits) => Array.isArray(visits) && visits.every(isDecision))
}

const isDecision = (value: unknown) =>
  typeof value === 'boolean' || typeof value === 'string' || isCursorPosition(value)

function flowState(value: unknown, path: string): ChapterFlowState {
  try {
    return normalizeChapterFlowState(value)
  } catch (cause) {
    return invalid(path, { cause })
  }
}

function performanceState(value: unknown, path: string): PerformanceStateSnapshot {
  return isPerformanceState(value) ? value : invalid(path)
}

/** The props are authored values, which the compiler reads tolerantly. */
function isPerformanceState(value: unknown): value is PerformanceStateSnapshot {
  return isRecord(value) && isRecord(value.props) && typeof value.cameraMode === 'string'
}

function optional<Value>(read: Reader<Value>, value: unknown, path: string): Value | undefined {
  return value === undefined ? undefined : read(value, path)
}

function oneOf<Name>(names: readonly Name[], value: unknown, path: string): Name {
  return names.find((name) => name === value) ?? invalid(path)
}

const record: Reader<UnknownRecord> = (value, path) => (isRecord(value) ? value : invalid(path))
const list: Reader<unknown[]> = (value, path) => (Array.isArray(value) ? value : invalid(path))
const flag: Reader<boolean> = (value, path) => (typeof value === 'boolean' ? value : invalid(path))
const text: Reader<string> = (value, path) => (typeof value === 'string' ? value : invalid(path))
const identifier: Reader<string> = (value, path) => text(value, path) || invalid(path)
const cursor: Reader<number> = (value, path) => (isCursorPosition(value) ? value : invalid(path))

function invalid(path: string, options?: ErrorOptions): never {
  throw new TypeError(`Invalid scripting archive ${path}`, options)
}
