import type { ChapterDocument } from '@engine/types/chapter'
import type { ScheduleChapter } from '@engine/types/schedule'

export type { ChapterBlock, ChapterDocument, ChapterFragment } from '@engine/types/chapter'

/** A chapter's `id` and `name`, and `disabled` when the project says so. */
export type StoryChapterMeta = ScheduleChapter

/** Reads the story as it was authored. Everything returned is a copy; changing it does not change the game. */
export interface StoryAPI {
  /** Returns the chapters in the project's order, without loading them. */
  listChapters(): StoryChapterMeta[]
  /** Loads one chapter with its fragments and blocks. Resolves to null for an unknown id. */
  getChapter(chapterId: string): Promise<ChapterDocument | null>
  /** Loads every listed chapter. Rejects when one of them is missing. */
  getAllChapters(): Promise<ChapterDocument[]>
}
