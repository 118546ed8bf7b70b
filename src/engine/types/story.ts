import type { ChapterDocument } from './chapter'
import type { ScheduleChapter } from './schedule'

/** The chapters of a game, as extensions and the gallery know them. */
export interface StoryProvider {
  listChapters(): ScheduleChapter[]
  getChapter(id: string): Promise<ChapterDocument | null>
}

export interface FragmentTarget {
  /** Needed when more than one chapter has a fragment of that id. */
  chapterId?: string
}

export interface GalleryReplay {
  execute(signal: AbortSignal): Promise<void>
}

/** Plays a fragment of any chapter while the game runs. */
export interface FragmentFlowHost {
  /** Resolves when the fragment has returned. */
  callFragment(fragmentId: string, target?: FragmentTarget): Promise<void>
  /** Drops whatever runs. Of several quick jumps only the newest takes effect; a failure is logged. */
  unsafeGoToFragment(fragmentId: string, target?: FragmentTarget): void
  prepareGalleryReplay(fragmentId: string, target?: FragmentTarget, signal?: AbortSignal): Promise<GalleryReplay>
}
