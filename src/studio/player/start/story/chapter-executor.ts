import { createRuntimePerformanceCarry } from '@engine/content/performance/carry'
import { fetchNeededCode } from '@engine/scripting/compiler/needed-code'
import { markEndChapterNodesAsCallReturn } from '@engine/scripting/compiler/retarget'
import { abortable } from '@engine/scripting/flow/abortable'
import { runChapterFragmentFlow } from '@engine/scripting/flow/fragment-flow'
import { graphSourceCode } from '@engine/scripting/flow/schedule/graph-source-code'
import type { ChapterDocument } from '@engine/types/chapter'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { ChapterLoaderApi } from '@engine/types/project'
import type { ScheduleRuntime } from '@engine/types/schedule'
import { compileFragment, hasFragmentFlow, type StorySources } from './compile-fragment'
import { untilItArrives } from './until-it-arrives'

export interface ChapterExecutorSources extends StorySources {
  chapters: ChapterLoaderApi
  onChapterReturned(chapterId: string): void
}

/** Loads and compiles a chapter inside the running script, and plays it as a call. */
export async function executeChapter(
  engine: QEVEngine,
  sources: ChapterExecutorSources,
  chapterId: string,
): Promise<void> {
  const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  const signal = scripting.getRunSignal()
  // A stop leaves the run signal alone, but must end the wait for a chapter too.
  const runOver = scripting.getRunOverSignal()
  const chapter = await untilItArrives(() => loadWithCode(sources.chapters, chapterId), runOver)
  runOver.throwIfAborted()

  if (hasFragmentFlow(chapter)) {
    const { dataSource, voiceResolver } = sources
    await runChapterFragmentFlow(engine, chapter, { dataSource, voiceResolver }, chapterId)
  } else {
    const fragment = chapter.fragments?.[0]
    const compiling = compileFragment(sources, chapter, fragment, createRuntimePerformanceCarry(engine))
    const nodes = await abortable(compiling, runOver)
    if (!fragment || nodes.length === 0) return
    markEndChapterNodesAsCallReturn(nodes)
    await scripting.callFragment(fragment.id, nodes, { chapterId, signal })
  }
  sources.onChapterReturned(chapterId)
}

/** The network can withhold the code that compiles and orders a chapter's blocks, as it can the chapter. */
async function loadWithCode(chapters: ChapterLoaderApi, chapterId: string): Promise<ChapterDocument> {
  const chapter = await chapters.load(chapterId)
  await fetchNeededCode(chapter.fragments ?? [])
  if (hasFragmentFlow(chapter)) await graphSourceCode.fetch()
  return chapter
}

export function createScheduleRuntime(
  engine: QEVEngine,
  sources: ChapterExecutorSources,
  preprocessingChapterId: string | undefined,
): ScheduleRuntime {
  const execute = (chapterId: string) => executeChapter(engine, sources, chapterId)
  return {
    async executeChapter(chapterId) {
      await execute(chapterId)
      // A load does not replay a finished chapter, so a loop that outlived it would be gone then.
      await engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).stopBackgroundPerformances()
    },
    beforeChapter: preprocessingChapterId ? () => execute(preprocessingChapterId) : undefined,
  }
}
