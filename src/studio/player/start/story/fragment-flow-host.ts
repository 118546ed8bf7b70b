import { createLogger } from '@engine/base/log'
import { createRuntimePerformanceCarry } from '@engine/content/performance/carry'
import {
  markEndChapterNodesAsCallReturn,
  markReturnToEntryNodesAsCallReturn,
} from '@engine/scripting/compiler/retarget'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { OPNode } from '@engine/types/operation'
import type { FragmentFlowHost, StoryProvider } from '@engine/types/story'
import { compileFragment, type StorySources } from './compile-fragment'
import { type ResolvedFragment, resolveRuntimeFragment } from './story-provider'
import { untilItArrives } from './until-it-arrives'

const log = createLogger('[fragment-flow]')

interface FragmentFlowSources extends StorySources {
  engine: QEVEngine
  story: StoryProvider
}

interface PreparedFragment {
  target: ResolvedFragment
  /** Never empty. */
  nodes: OPNode[]
}

async function prepareFragment(
  sources: FragmentFlowSources,
  fragmentId: string,
  chapterId?: string,
  signal?: AbortSignal,
): Promise<PreparedFragment> {
  const target = await resolveRuntimeFragment(sources.story, fragmentId, chapterId, signal)
  signal?.throwIfAborted()
  const carry = createRuntimePerformanceCarry(sources.engine)
  const nodes = await compileFragment(sources, target.chapter, target.fragment, carry)
  signal?.throwIfAborted()
  if (nodes.length === 0) throw new Error(`Fragment "${fragmentId}" 没有可执行内容（章节 ${target.chapter.id}）`)
  // An end of chapter ends the call alone. Ending the story would leave the player before a dead stage.
  markEndChapterNodesAsCallReturn(nodes)
  return { target, nodes }
}

export function createRuntimeFragmentFlowHost(sources: FragmentFlowSources): FragmentFlowHost {
  const { engine } = sources
  const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  let newestJump = 0

  async function jump(fragmentId: string, chapterId: string | undefined): Promise<void> {
    const request = ++newestJump
    const generation = engine.getReloadGeneration()
    const isWanted = () =>
      request === newestJump && generation === engine.getReloadGeneration() && !engine.isDestroyed()
    const prepared = await prepareFragment(sources, fragmentId, chapterId).catch((error: unknown) => {
      if (isWanted()) log.error('unsafe_goToFragment failed', { chapterId, fragmentId, error })
    })
    if (!prepared || !isWanted()) return
    const { target, nodes } = prepared
    await scripting
      .unsafe_transferToFragment(target.fragment.id, nodes, { chapterId: target.chapter.id })
      .catch((error: unknown) => engine.reportRunFailure(error))
  }

  return {
    async callFragment(fragmentId, { chapterId } = {}) {
      const signal = scripting.getRunSignal()
      // A stop leaves the run signal alone, but must end the search too.
      const runOver = scripting.getRunOverSignal()
      const prepare = () => prepareFragment(sources, fragmentId, chapterId, runOver)
      const { target, nodes } = await untilItArrives(prepare, runOver)
      runOver.throwIfAborted()
      await scripting.callFragment(target.fragment.id, nodes, { chapterId: target.chapter.id, signal })
    },

    unsafeGoToFragment: (fragmentId, { chapterId } = {}) => void jump(fragmentId, chapterId),

    async prepareGalleryReplay(fragmentId, { chapterId } = {}, preparing) {
      preparing?.throwIfAborted()
      const { target, nodes } = await prepareFragment(sources, fragmentId, chapterId, preparing)
      markReturnToEntryNodesAsCallReturn(nodes)
      preparing?.throwIfAborted()
      return {
        async execute(signal) {
          signal.throwIfAborted()
          await scripting.callFragment(target.fragment.id, nodes, { chapterId: target.chapter.id, signal })
        },
      }
    },
  }
}
