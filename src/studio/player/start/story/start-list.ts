import { yieldToEventLoop } from '@engine/base/signals'
import { createPerformanceCarry } from '@engine/content/performance/carry'
import { retargetEndChapterNodes } from '@engine/scripting/compiler/retarget'
import { graphSourceCode } from '@engine/scripting/flow/schedule/graph-source-code'
import { OPSchedule } from '@engine/scripting/flow/schedule/schedule-node'
import { OPExecuteClosure } from '@engine/scripting/operations/execute-closure'
import type { OPNode } from '@engine/types/operation'
import type { ChapterLoaderApi, ManifestChapter, ManifestSchedule, PlayerManifest } from '@engine/types/project'
import { compileFragment, hasFragmentFlow, type StorySources } from './compile-fragment'
import { isPlayableChapter, preprocessingChapterIdOf } from './story-provider'

export interface HostChapter {
  id: string
  name: string
  startOpIndex: number
}

/** The main list of a game: seeks, reloads and saves address its nodes by index, across chapters. */
export interface StartList {
  nodes: OPNode[]
  hostChapters: HostChapter[]
  /** Where the last start chapter ends: the index of the schedule node, or the length of the list. */
  chapterRangeEnd: number
}

interface StartListSources extends StorySources {
  manifest: PlayerManifest
  chapters: ChapterLoaderApi
}

/** Hides the time that each request takes, and keeps the texts of a long story from being in memory all at once. */
const CHAPTERS_UNDER_WAY = 6

/** Plays a chapter that is compiled only when the story reaches it. */
type ChapterClosure = (chapterId: string) => OPExecuteClosure['data']['closure']

/** `onOpening` gets the first chapter's operations while the others are still on their way. */
export async function compileStartList(
  sources: StartListSources,
  closureOf: ChapterClosure,
  onOpening?: (nodes: readonly OPNode[]) => void,
): Promise<StartList> {
  const { manifest } = sources
  const preprocessingId = preprocessingChapterIdOf(manifest)
  const carry = createPerformanceCarry()
  function callFrom(startChapterId: string, chapterId: string): OPNode {
    const node = new OPExecuteClosure({ closure: closureOf(chapterId) })
    node.blockSource = { chapterCall: [startChapterId, chapterId] }
    return node
  }
  const entries: OPNode[][] = []
  const hostChapters: HostChapter[] = []
  let length = 0

  for await (const [{ id, name }, chapter] of loadInTurn(sources.chapters, startChapters(manifest))) {
    const own = hasFragmentFlow(chapter)
      ? [callFrom(id, id)]
      : await compileFragment(sources, chapter, chapter.fragments?.[0], carry)
    const entry = preprocessingId ? [callFrom(id, preprocessingId), ...own] : own
    if (entry.length === 0) continue
    if (entries.length === 0) onOpening?.(entry)
    entries.push(entry)
    hostChapters.push({ id, name, startOpIndex: length })
    length += entry.length
  }

  const scheduleIndex = manifest.schedule ? length : undefined
  for (const [index, entry] of entries.entries()) {
    retargetEndChapterNodes(entry, hostChapters[index + 1]?.startOpIndex ?? scheduleIndex)
  }
  const nodes = entries.flat()
  if (manifest.schedule) {
    // Lost later, it would end a game under way.
    if (manifest.schedule.strategy.type === 'graph') await graphSourceCode.fetch()
    const node = createScheduleNode(manifest, manifest.schedule)
    // Misspelt ids are dropped, and a game that has none left would end on an empty page before it began.
    const playsNothing = node.data.strategy.type === 'linear' && node.data.chapters.length === 0
    if (playsNothing && length === 0) throw new Error('manifest.schedule 没有列出任何可播放的章节')
    nodes.push(node)
  }
  if (nodes.length === 0) throw new Error(`没有可执行的 OP 节点(从章节 ${manifest.entryChapter} 开始所有章节都是空)`)
  return { nodes, hostChapters, chapterRangeEnd: length }
}

function startChapters(manifest: PlayerManifest): ManifestChapter[] {
  if (manifest.schedule) return chaptersNamed(manifest, manifest.schedule.entryChapterIds)
  const entry = manifest.chapters.findIndex(({ id }) => id === manifest.entryChapter)
  return manifest.chapters.slice(Math.max(entry, 0)).filter((chapter) => isPlayableChapter(chapter, manifest))
}

function chaptersNamed({ chapters }: PlayerManifest, ids: readonly string[] = []): ManifestChapter[] {
  return ids.flatMap((wanted) => chapters.find(({ id }) => id === wanted) ?? [])
}

/** The next chapters are on their way while the caller compiles one, and the page has a turn between two. */
async function* loadInTurn(loader: ChapterLoaderApi, references: readonly ManifestChapter[]) {
  const load = async (reference: ManifestChapter) => [reference, await loader.load(reference.id)] as const
  const underWay: ReturnType<typeof load>[] = []
  for (const [index, reference] of references.entries()) {
    const chapter = load(reference)
    // A failure is raised in its own turn, or never when an earlier chapter fails first.
    chapter.catch(() => {})
    underWay.push(chapter)
    const isLast = index === references.length - 1
    while (underWay.length >= (isLast ? 1 : CHAPTERS_UNDER_WAY)) {
      const next = underWay.shift()
      if (next) yield await next
      if (underWay.length > 0) await yieldToEventLoop()
    }
  }
}

function createScheduleNode(manifest: PlayerManifest, schedule: ManifestSchedule): OPSchedule {
  return new OPSchedule({
    schedulerId: schedule.id,
    chapters: chaptersNamed(manifest, schedule.scheduledChapterIds).map(({ id, name }) => ({ id, name })),
    strategy: schedule.strategy,
    graph: schedule.graph,
  })
}
