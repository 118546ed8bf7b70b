import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { perEngine } from '@engine/base/per-engine'
import { isAbortError } from '@engine/scripting/runtime/errors'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { OPNode } from '@engine/types/operation'
import type { GalleryReplay } from '@engine/types/story'
import type { VariableRecord } from '@engine/types/variables'
import type { UIExtensionHostOptions } from './host-options'
import { waitForUILifecycle } from './opening'

const log = createLogger('[片段鉴赏]')

/** Whether a gallery fragment is being replayed in the engine. */
const activeReplaySessions = perEngine(() => ({ isActive: false }))

interface ReplayRequest {
  fragmentId: string
  chapterId?: string
  /** Counts only while the replay is being prepared: the replay then closes the screen that asked for it. */
  signal?: AbortSignal
}

/** Plays one fragment in place of the running game, and then returns to the game's entry. */
export async function replayGalleryFragment(
  engine: QEVEngine,
  flow: UIExtensionHostOptions['fragmentFlowHost'],
  { fragmentId, chapterId, signal }: ReplayRequest,
): Promise<void> {
  const session = activeReplaySessions(engine)
  if (session.isActive) throw new Error('已有片段鉴赏正在回放，请稍候')
  session.isActive = true
  try {
    const runSignal = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getRunSignal()
    signal?.throwIfAborted()
    if (!flow?.prepareGalleryReplay) throw new Error('当前运行环境不支持片段鉴赏回放')
    const replay = await flow.prepareGalleryReplay(
      fragmentId,
      chapterId ? { chapterId } : undefined,
      signal ?? runSignal,
    )
    // A game returns to its entry by loading the page again. A preview keeps its page, so it must keep its variables.
    const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
    const keptVariables = engine.isPreview() ? structuredClone(await variables.onSaveSlot()) : undefined
    signal?.throwIfAborted()
    runSignal.throwIfAborted()
    await takeOverAndPlay(engine, replay, keptVariables)
  } finally {
    session.isActive = false
  }
}

/** The game is gone once this begins, so a failed step still leads back to the entry. The first failure is thrown. */
async function takeOverAndPlay(engine: QEVEngine, replay: GalleryReplay, keptVariables?: VariableRecord) {
  const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  const failures: unknown[] = []
  const remember = (error: unknown) => void failures.push(error)
  const entryNodes = [...scripting.getNodes()]
  const generation = engine.getReloadGeneration()

  const resetting = scripting.softReset().catch(remember)
  attempt(() => engine.getSubSystem(QEVEngineSubSystem.UISystem).closeAllContainers(), remember)
  await resetting
  // After a load that began during the reset, the run signal is the load's.
  if (engine.getReloadGeneration() !== generation) return
  const signal = scripting.getRunSignal()
  if (failures.length === 0) {
    await play(engine, replay, signal).catch((error) => {
      // The player has left the replay, by loading a save for instance.
      if (!(signal.aborted && isAbortError(error))) remember(error)
    })
  }

  // A save that was loaded meanwhile has begun a run of its own, which must be left alone.
  const ownsRuntime = () => scripting.getRunSignal() === signal && !signal.aborted
  if (keptVariables && ownsRuntime()) {
    const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
    await variables.restoreSlotSnapshotForTemporarySession(keptVariables).catch(remember)
  }
  if (ownsRuntime()) returnToEntry(engine, entryNodes)
  if (failures.length > 0) throw failures[0]
}

async function play(engine: QEVEngine, replay: GalleryReplay, signal: AbortSignal): Promise<void> {
  signal.throwIfAborted()
  await engine.resetPresentationForRuntimeSeek()
  signal.throwIfAborted()
  engine.getSubSystem(QEVEngineSubSystem.SoundSystem).stopAndUnloadAll()
  // The main loop is not running, so a reset drops the waiting line without ever ending its wait.
  await waitForUILifecycle(replay.execute(signal), signal)
  signal.throwIfAborted()
}

function returnToEntry(engine: QEVEngine, entryNodes: readonly OPNode[]): void {
  if (engine.isPreview() && engine.getPreviewOptions().restartBehavior !== 'suppress') {
    engine.reload(entryNodes, 0, { hard: true }).catch((error) => log.error('返回预览入口失败', error))
    return
  }
  if (engine.isPreview()) {
    attempt(
      () => engine.getSubSystem(QEVEngineSubSystem.SoundSystem).stopAndUnloadAll(),
      (error) => log.warn('清理局部预览音频失败', error),
    )
  }
  void engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).restart(true)
}
