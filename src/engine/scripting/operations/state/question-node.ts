import { untilAborted } from '@engine/base/signals'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { LocalizationRefs } from '@engine/types/localization'
import type { InternalSystemSlot } from '@engine/types/system-slots'
import { resolveRuntimeLocalizedText } from '@engine/ui/text/localized-text'
import { ReplayableNode } from '../replayable-node'

/** An operation that holds the story until the player has answered a screen. A replay takes the recorded answer. */
export abstract class QuestionNode<Data extends { localizations?: LocalizationRefs }> extends ReplayableNode<Data> {
  override isSkippable(): boolean {
    return false
  }

  override shouldBreakSkipMode(): boolean {
    return true
  }

  override shouldBreakAutoMode(): boolean {
    return true
  }

  override blocksIncrementalSeek(): boolean {
    return true
  }

  protected localize(engine: QEVEngine, field: string, text: string): string {
    return resolveRuntimeLocalizedText(engine, text, this.data.localizations?.[field])
  }

  /** True when the screen has closed; false as soon as the run is over, whatever the screen does then. */
  protected async ask(engine: QEVEngine, slot: InternalSystemSlot, payload: object): Promise<boolean> {
    const signal = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getRunOverSignal()
    if (signal.aborted) return false
    const invoke = async () => engine.getInternalSystemSlotHost().invoke(slot, payload, { modal: true, signal })
    await untilAborted(invoke(), signal)
    return !signal.aborted
  }
}
