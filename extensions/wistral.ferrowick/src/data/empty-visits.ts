import type { ChapterDocument, EngineSDKContext } from '@qev-studio/sdk'
import { 空场片段名 } from '../schedule/chapters'
import type { EmptyVisit } from '../schedule/records'
import { EMPTY_VISITS_CHAPTER, LOCATIONS, MAP_CHAPTER } from '../schedule/tables'

/**
 * Returns the empty visits of all places. They have a chapter of their own, or else are part of the map's. The town
 * does without them when their chapter cannot be loaded.
 */
export async function 读取空场事件({ story }: Pick<EngineSDKContext, 'story'>): Promise<EmptyVisit[]> {
  for (const chapterName of [EMPTY_VISITS_CHAPTER, MAP_CHAPTER]) {
    const listed = story.listChapters().find(({ name, disabled }) => name === chapterName && !disabled)
    const chapter = listed && (await story.getChapter(listed.id).catch(warnOfMissingVisits))
    const visits = chapter ? emptyVisitsIn(chapter, listed.id) : []
    if (visits.length > 0) return visits
  }
  return []
}

function warnOfMissingVisits(error: unknown): undefined {
  console.warn('[ferrowick] 空场事件读取失败', error)
}

/** `chapterId` is the id that the story lists, which the chapter's own id need not equal. */
function emptyVisitsIn({ fragments = [] }: ChapterDocument, chapterId: string): EmptyVisit[] {
  return LOCATIONS.flatMap((place) => {
    const first = 空场片段名(place)
    return fragments
      .filter(({ name, blocks }) => blocks.length > 0 && (name === first || name?.startsWith(`${first} · `)))
      .map(({ id }) => ({
        location: place.id,
        emptyVisit: true,
        story: { chapterId, fragmentId: id, cast: [] },
      }))
  })
}
