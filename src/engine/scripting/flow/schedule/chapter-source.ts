import type { QEVEngine } from '@engine/types/engine'
import type {
  ScheduleChapter,
  ScheduleDecision,
  ScheduleNodeData,
  ScheduleRuntime,
  ScheduleStrategyInput,
} from '@engine/types/schedule'
import type { ScheduleFrame } from '@engine/types/scripting'
import type { SeekPurpose } from '@engine/types/seek'
import type { ExtensionStrategies } from './extension-strategies'

export interface Schedule {
  engine: QEVEngine
  data: ScheduleNodeData
  runtime: ScheduleRuntime
  strategies: ExtensionStrategies
  /** Asked after every chapter; true ends the schedule there, whatever its strategy would say. */
  wasEndedFromInside?(): boolean
}

/** A strategy at work on one schedule frame. It keeps all of its progress in that frame. */
export interface ChapterSource {
  next(signal: AbortSignal): ScheduleDecision | Promise<ScheduleDecision>
  completed?(chapterId: string): void
}

export function enabledChapters({ chapters }: ScheduleNodeData): ScheduleChapter[] {
  return chapters.filter(({ disabled }) => !disabled)
}

export function createStrategyInput(
  schedulerId: string,
  chapters: readonly ScheduleChapter[],
  progress: { cycle: number; activeChapterId?: string; lastCompletedChapterId?: string | null },
): ScheduleStrategyInput {
  return {
    schedulerId,
    chapters: chapters.map(({ id, name }, index) => ({ id, name, index })),
    activeChapterId: progress.activeChapterId ?? null,
    lastCompletedChapterId: progress.lastCompletedChapterId ?? null,
    cycle: progress.cycle,
  }
}

export function isRestore(purpose: SeekPurpose | undefined): boolean {
  return purpose === 'archive-restore' || purpose === 'snapshot-restore'
}

export function createLinearSource(data: ScheduleNodeData, frame: ScheduleFrame): ChapterSource {
  const chapters = enabledChapters(data)
  return {
    next() {
      const chapter = chapters[frame.linearCursor]
      return chapter ? { kind: 'chapter', chapterId: chapter.id } : { kind: 'end', reason: 'linear-completed' }
    },
    completed(chapterId) {
      // Searched from the cursor: the first entry of a chapter that is listed twice would never move it.
      const position = chapters.findIndex(({ id }, index) => id === chapterId && index >= frame.linearCursor)
      if (position >= 0) frame.linearCursor = position + 1
    },
  }
}
