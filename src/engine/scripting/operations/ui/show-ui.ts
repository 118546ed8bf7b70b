import { createLogger } from '@engine/base/log'
import { dropAbsent } from '@engine/base/records'
import { untilAborted } from '@engine/base/signals'
import { readOneOf } from '@engine/content/read'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { UI_EXTENSION_HOST_KEY } from '@engine/types/extension'
import { type OPCompletion, OPType, type PreloadResource } from '@engine/types/operation'
import type { UILayer } from '@engine/types/ui'
import { isVisualUIBinding } from '@engine/ui/visual-ui/document/names'
import { ReplayableNode } from '../replayable-node'
import { isSlotUIRef, resolveScreenReference } from './screen-reference'
import { recordSeekUIShow, type ScreenRequest } from './seek-screens'

const log = createLogger('[OP_ShowUI]')

const UI_LAYERS: readonly UILayer[] = ['topmost', 'top', 'bottom', 'behind-scene']
const SKIP_IF_SEEKING = 'skip-if-seeking'

interface ShowUIData {
  /** An extension's screen, a visual-UI binding or a reference to a system slot. */
  extensionId: string
  props?: Record<string, unknown>
  size?: string
  position?: string
  interactable?: boolean
  layer?: string
  modal?: boolean
  /** Anything but the default "skip-if-seeking" makes a seek put the screen up at its target. */
  seekBehavior?: string
}

export class OPShowUI extends ReplayableNode<ShowUIData> {
  constructor(data: ShowUIData) {
    super(OPType.OP_ShowUI, data)
  }

  run(engine: QEVEngine): OPCompletion {
    const host = engine.getExtension(UI_EXTENSION_HOST_KEY)
    if (!host) {
      log.warn(
        "UIExtensionHost 未注册;Studio runtime 应在剧本运行前调 application.registerExtension('ui-extension-host', ...)",
      )
      return
    }
    const { path, props, options } = this.request()
    const runOver = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getRunOverSignal()
    // A screen that is still opening when a save is loaded must not show over that. A slot gets no signal: it would close
    // a screen that is up, too, which is for whoever ends the run to decide.
    const isSlot = isSlotUIRef(path)
    // A screen may write to its props, and the block may run again.
    const opening = host.open(path, { ...props }, options, this.isModal(), { signal: isSlot ? undefined : runOver })
    // The story can do without an extension's screen, and starting anew would not mend the program.
    const skipOnFailure = (error: unknown) => {
      if (!runOver.aborted) log.error(`界面 "${path}" 无法打开，已跳过:`, error)
    }
    // A modal screen answers when the player closes it, which a stop or a jump must not wait for.
    return untilAborted(isSlot ? opening : opening.catch(skipOnFailure), runOver)
  }

  runImmediately(engine: QEVEngine): OPCompletion {
    const { seekBehavior = SKIP_IF_SEEKING } = this.data
    if (this.isModal() || seekBehavior === SKIP_IF_SEEKING) return
    if (!recordSeekUIShow(engine, this.request())) return this.run(engine)
  }

  override shouldBreakSkipMode(): boolean {
    return this.isModal()
  }

  override blocksIncrementalSeek(): boolean {
    return this.isModal()
  }

  override getPreloadResources(engine: QEVEngine): PreloadResource[] {
    const binding = resolveScreenReference(engine, this.data.extensionId)
    return isVisualUIBinding(binding) ? [{ kind: 'visual-ui', binding }] : []
  }

  private isModal(): boolean {
    return this.data.modal === true
  }

  private request(): ScreenRequest {
    const { extensionId, props = {}, size, position, interactable, layer } = this.data
    const options = dropAbsent({ size, position, interactable, layer: readOneOf(layer, UI_LAYERS, undefined) })
    return { path: extensionId, props, options }
  }
}
