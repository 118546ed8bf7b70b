import { createPerformanceCarry, normalizePerformanceSnapshot } from '@engine/content/performance/carry'
import { markEndChapterNodesAsCallReturn } from '@engine/scripting/compiler/retarget'
import { fragmentFlowSchedule } from '@engine/scripting/flow/fragment-flow'
import type { ChapterLoaderApi, ManifestChapter, PlayerManifest } from '@engine/types/project'
import type { FragmentRef, SavedStory } from '@engine/types/scripting'
import { compileFragment, type StorySources } from './compile-fragment'
import type { ResolvedFragment } from './story-provider'

interface SavedStorySources extends StorySources {
  manifest: Pick<PlayerManifest, 'chapters'>
  chapters: ChapterLoaderApi
}

export function createSavedStory(sources: SavedStorySources): SavedStory {
  return {
    async prepareFragment(saved) {
      const { chapter, fragment } = await findSavedFragment(sources, saved)
      const carry = createPerformanceCarry(normalizePerformanceSnapshot(saved.portraitPerformance))
      const nodes = await compileFragment(sources, chapter, fragment, carry)
      markEndChapterNodesAsCallReturn(nodes)
      return nodes
    },
    loadChapter: (chapterId) => sources.chapters.load(chapterId),
    fragmentFlowOf: async (chapterId) => fragmentFlowSchedule(await sources.chapters.load(chapterId)),
  }
}

/** A save names a chapter by one of the manifest's ids for it, or by the id inside its file. */
async function findSavedFragment(
  { manifest, chapters }: SavedStorySources,
  { fragmentId, chapterId }: FragmentRef,
): Promise<ResolvedFragment> {
  const isListedAs = ({ id, sourceId }: ManifestChapter) => id === chapterId || sourceId === chapterId
  const likeliestFirst = [...manifest.chapters].sort((a, b) => Number(isListedAs(b)) - Number(isListedAs(a)))
  for (const listed of likeliestFirst) {
    const chapter = await chapters.load(listed.id)
    const isMeant = chapterId === undefined || isListedAs(listed) || chapter.id === chapterId
    const fragment = isMeant && chapter.fragments?.find(({ id }) => id === fragmentId)
    if (fragment) return { chapter, fragment }
  }
  throw new Error(`存档所在的片段已不在项目中: ${fragmentId}`)
}
