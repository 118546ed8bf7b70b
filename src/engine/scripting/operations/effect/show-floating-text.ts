import { QEVPoint, QEVSize } from '@engine/base/coordinates'
import { unlessFailing } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { sha256Hash } from '@engine/base/sha256'
import { uuid } from '@engine/base/uuid'
import {
  DEFAULT_FLOATING_TEXT_ANCHOR,
  DEFAULT_FLOATING_TEXT_POSITION,
  resolveFloatingTextAnimation,
} from '@engine/content/stage/floating-text'
import { floatingTextReadId } from '@engine/scripting/operations/content-ids'
import type { FloatingTextAnimation, FloatingTextRequest, FloatingTextStyle } from '@engine/types/effects'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { LocalizationRef } from '@engine/types/localization'
import { type ContentNode, type OPNodeData, OPType } from '@engine/types/operation'
import type { HistoryPlace } from '@engine/types/play-records'
import { ParseMode } from '@engine/types/text-reveal'
import { resolveRuntimeLocalizedText } from '@engine/ui/text/localized-text'
import { dialogueContentParser } from '@engine/ui/text/markup'
import { resolveDialogueVariableText } from '@engine/ui/text/variable-references'
import { markRead, wasReadBefore } from '../dialogue/content-id'
import { HistoryRecorder } from '../dialogue/history-recorder'
import { readVariable } from '../dialogue/resolve-line'
import { OPNodeBase } from '../node-base'
import { closeFloatingText, showFloatingTextAfterSeek } from '../ui/seek-screens'

const log = createLogger('[FloatingText]')

export interface OPShowFloatingText_NodeData extends OPNodeData {
  text: string
  localization?: LocalizationRef
  sourceContentId?: string
  id?: string
  /** An infinite text never blocks. */
  blocking?: boolean
  recordHistory?: boolean
  position?: string
  anchor?: string
  size?: string
  style?: FloatingTextStyle
  animation?: FloatingTextAnimation
}

/** A mistyped coordinate string would throw when the text opens, and end the story. */
function ifReadable(text: string | undefined, Units: typeof QEVPoint | typeof QEVSize): string | undefined {
  if (text === undefined || unlessFailing(() => new Units(text).calc(1, 1))) return text
  log.warn(`无法识别坐标「${text}」，改用默认值`)
  return undefined
}

export class OPShowFloatingText extends OPNodeBase<OPShowFloatingText_NodeData> implements ContentNode {
  #contentNodeId = ''
  #contentId?: { source: string; id: string }
  readonly #history = new HistoryRecorder()

  constructor(data: OPShowFloatingText_NodeData) {
    super(OPType.OP_ShowFloatingText, data)
  }

  /** The history tells a text once, and not in every round of a loop. */
  async run(engine: QEVEngine, { isRepeated = false } = {}): Promise<void> {
    const signal = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getRunOverSignal()
    if (signal.aborted) return
    if (!isRepeated) this.recordHistory(engine)
    await engine.getFloatingTexts().show(this.createRequest(engine, signal))
  }

  override runImmediately(engine: QEVEngine, { isRepeated = false } = {}): void {
    if (!isRepeated) this.recordHistory(engine)
    if (resolveFloatingTextAnimation(this.data.animation).infinite) {
      const signal = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getRunOverSignal()
      showFloatingTextAfterSeek(engine, this.createRequest(engine, signal))
      return
    }
    // Played, this text would have replaced the one with its id, which may be infinite and have no other end.
    if (this.data.id) closeFloatingText(engine, this.data.id)
  }

  override skip(engine: QEVEngine): void {
    this.runImmediately(engine)
  }

  override blocksIncrementalSeek(): boolean {
    return this.isBlocking()
  }

  setContentNodeId(id: string): void {
    this.#contentNodeId = id
  }

  keepHistoryPlace(engine: QEVEngine): HistoryPlace {
    return this.#history.keepPlace(engine)
  }

  /** Stored in the read records, and the same in every language and for all values of the variables. */
  getContentUUID(): string {
    const { sourceContentId, localization, id } = this.data
    const source = sourceContentId || localization?.blockId || this.#contentNodeId || id || ''
    if (this.#contentId?.source !== source) {
      const text = dialogueContentParser.parse(this.data.text, ParseMode.Erase)
      this.#contentId = { source, id: floatingTextReadId(sha256Hash(JSON.stringify({ source, text }))) }
    }
    return this.#contentId.id
  }

  resolveText(engine: QEVEngine): string {
    const text = resolveRuntimeLocalizedText(engine, this.data.text, this.data.localization)
    return resolveDialogueVariableText(text, (name) => readVariable(engine, name))
  }

  private createRequest(engine: QEVEngine, signal: AbortSignal): FloatingTextRequest {
    const { id, position, anchor, size, style, animation } = this.data
    const contentId = this.getContentUUID()
    const motion = resolveFloatingTextAnimation(animation)
    return {
      // Shown again, an endless text takes its own place; others may float side by side.
      id: id || (motion.infinite ? this.uuid : uuid()),
      text: this.resolveText(engine),
      position: ifReadable(position, QEVPoint) ?? DEFAULT_FLOATING_TEXT_POSITION,
      anchor: anchor ?? DEFAULT_FLOATING_TEXT_ANCHOR,
      size: ifReadable(size, QEVSize),
      style,
      animation: motion,
      blocking: this.isBlocking(),
      signal,
      onTextComplete: () => markRead(engine, contentId),
    }
  }

  private isBlocking(): boolean {
    return this.data.blocking !== false && !resolveFloatingTextAnimation(this.data.animation).infinite
  }

  private recordHistory(engine: QEVEngine): void {
    if (!this.data.recordHistory) return
    const contentId = this.getContentUUID()
    const entry = { uuid: contentId, text: this.resolveText(engine), isReadBefore: wasReadBefore(engine, contentId) }
    this.#history.enter(engine, [entry])
  }
}
