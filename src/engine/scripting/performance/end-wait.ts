import { listenTo } from '@engine/base/event-emitter'
import { onAbort } from '@engine/base/signals'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { BuiltinInputAction } from '@engine/types/input'
import { ContentUIStatus } from '@engine/types/kinds'
import { OPType } from '@engine/types/operation'
import { ReplayableNode } from '../operations/replayable-node'
import { watchMenus } from '../operations/watch-menus'

interface PerformanceEndWaitData {
  /** The segment that the wait follows. */
  segmentId: string
}

/** Holds the script after a performance segment until the player goes on. */
export class OPPerformanceEndWait extends ReplayableNode<PerformanceEndWaitData> {
  #waitsForAction = false

  constructor(data: PerformanceEndWaitData) {
    super(OPType.OP_PerformanceEndWait, data)
  }

  async run(engine: QEVEngine): Promise<void> {
    if (engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getRunSignal().aborted) return
    // The text on screen takes the player's presses, and continues the script.
    if (hasTextOnScreen(engine)) return engine.pause()
    this.#waitsForAction = true
    await waitForAdvance(engine)
    this.#waitsForAction = false
  }

  runImmediately(): void {}

  override blocksIncrementalSeek(): boolean {
    return this.#waitsForAction
  }
}

export function hasTextOnScreen(engine: QEVEngine): boolean {
  const dialogue = engine.getSubSystem(QEVEngineSubSystem.DialogueSystem).getDialogueStatus()
  const page = engine.getSubSystem(QEVEngineSubSystem.ParagraphSystem).getParagraphStatus()
  return [dialogue, page].some((status) => (status ?? ContentUIStatus.Destroyed) !== ContentUIStatus.Destroyed)
}

/**
 * Where no text listens: ends with a press, in skip mode at once, and in auto mode after its interval. Neither mode
 * goes on behind a menu.
 */
export async function waitForAdvance(engine: QEVEngine, until?: AbortSignal): Promise<void> {
  const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  const input = engine.getSubSystem(QEVEngineSubSystem.DeviceInputSystem)
  const over = new AbortController()
  const end = () => over.abort()
  let isMenuOpen = false
  let autoDelay = new AbortController()
  const followModes = () => {
    autoDelay.abort()
    autoDelay = new AbortController()
    if (isMenuOpen) return
    if (scripting.isInSkipMode()) end()
    if (!scripting.isInAutoMode()) return
    const { signal } = autoDelay
    const elapsed = engine.getPerformanceClock().delay(scripting.getAutoModeInterval(), signal)
    void elapsed.then(() => signal.aborted || end())
  }
  const removers = [
    onAbort(scripting.getRunOverSignal(), end),
    onAbort(until, end),
    listenTo(scripting, 'skipMode', followModes),
    listenTo(scripting, 'autoMode', followModes),
    watchMenus(engine, (isOpen) => {
      isMenuOpen = isOpen
      followModes()
    }),
  ]
  await input.waitForAction(BuiltinInputAction.Advance, over.signal)
  autoDelay.abort()
  for (const remove of removers) remove()
}
