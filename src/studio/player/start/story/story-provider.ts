import { untilAborted } from '@engine/base/signals'
import type { ChapterDocument, ChapterFragment } from '@engine/types/chapter'
import type { ChapterLoaderApi, ManifestChapter, PlayerManifest } from '@engine/types/project'
import type { StoryProvider } from '@engine/types/story'

export interface ResolvedFragment {
  chapter: ChapterDocument
  fragment: ChapterFragment
}

type ChapterListing = Pick<PlayerManifest, 'chapters' | 'schedule' | 'preprocessingChapterId'>

export function preprocessingChapterIdOf({ preprocessingChapterId, schedule }: ChapterListing): string | undefined {
  return preprocessingChapterId || schedule?.preprocessingChapterId || undefined
}

/** Tells the chapters of the story from the one that prepares every other. */
export function isPlayableChapter({ id, scheduleRole }: ManifestChapter, manifest: ChapterListing): boolean {
  return scheduleRole !== 'preprocessing' && id !== preprocessingChapterIdOf(manifest)
}

function publicId({ id, sourceId }: ManifestChapter): string {
  return sourceId || id
}

export function createPlayerStoryProvider(manifest: ChapterListing, loader: ChapterLoaderApi): StoryProvider {
  const playable = manifest.chapters.filter((chapter) => isPlayableChapter(chapter, manifest))
  return {
    listChapters: () => playable.map((chapter) => ({ id: publicId(chapter), name: chapter.name })),
    async getChapter(wanted) {
      const found = playable.find((chapter) => publicId(chapter) === wanted) ?? playable.find(({ id }) => id === wanted)
      return found ? loader.load(found.id) : null
    },
  }
}

/** Finds the one fragment of that id, in the named chapter or in the whole story. */
export async function resolveRuntimeFragment(
  story: StoryProvider,
  requestedId: string,
  chapterId?: string,
  signal?: AbortSignal,
): Promise<ResolvedFragment> {
  const fragmentId = requestedId.trim()
  if (!fragmentId) throw new Error('Fragment id 不能为空')
  const chapters = chapterId ? [await findChapter(story, chapterId, signal)] : await loadEnabledChapters(story, signal)
  const matches = chapters.flatMap((chapter) =>
    (chapter.fragments ?? []).filter(({ id }) => id === fragmentId).map((fragment) => ({ chapter, fragment })),
  )
  const [match] = matches
  if (!match) throw new Error(`${chapterId ? `章节 ${chapterId} ` : '项目'}中不存在 Fragment: ${fragmentId}`)
  if (matches.length > 1)
    throw new Error(`Fragment id "${fragmentId}" 命中 ${matches.length} 处，请传 chapterId 消除歧义`)
  return match
}

/** Saves name a chapter by the id inside its file, which need not be one that the manifest knows. */
async function findChapter(story: StoryProvider, chapterId: string, signal?: AbortSignal): Promise<ChapterDocument> {
  const listed = await loadChapter(story, chapterId, signal)
  if (listed) return listed
  for (const { id } of story.listChapters()) {
    if (id === chapterId) continue
    const chapter = await loadChapter(story, id, signal)
    if (chapter?.id === chapterId) return chapter
  }
  throw new Error(`章节不存在: ${chapterId}`)
}

async function loadEnabledChapters(story: StoryProvider, signal?: AbortSignal): Promise<ChapterDocument[]> {
  const chapters: ChapterDocument[] = []
  for (const { id, disabled } of story.listChapters()) {
    const chapter = !disabled && (await loadChapter(story, id, signal))
    if (chapter) chapters.push(chapter)
  }
  return chapters
}

async function loadChapter(story: StoryProvider, id: string, signal?: AbortSignal): Promise<ChapterDocument | null> {
  const chapter = await untilAborted(story.getChapter(id), signal)
  signal?.throwIfAborted()
  return chapter ?? null
}
