/*
 * Shows a floating text and keeps its traces in the history and the read records. Live play
 * records the history, builds a request and waits for the text system to show it. A replay keeps
 * just the history entry and the texts that would still be there at its end, which are the
 * infinite ones. The content id ties the history entry to the read mark, so both use the same one.
 */
import { QEVPoint, QEVSize } from '@engine/base/coordinates'
import { unlessFailing } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { uuid } from '@engine/base/uuid'
import {
  DEFAULT_FLOATING_TEXT_ANCHOR,
  DEFAULT_FLOATING_TEXT_POSITION,
  resolveFloatingTextAnimation,
} from '@engine/content/stage/floating-text'
import type { FloatingTextAnimation, FloatingTextRequest, FloatingTextStyle } from '@engine/types/effects'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { LocalizationRef } from '@engine/types/localization'
import { type OPNodeData, OPType } from '@engine/types/operation'
import { resolveRuntimeLocalizedText } from '@engine/ui/text/localized-text'
import { resolveDialogueVariableText } from '@engine/ui/text/variable-references'
import { ContentNodeBase } from '../dialogue/content-node'
import { markRead, wasReadBefore } from '../dialogue/read-marks'
import { readVariable } from '../dialogue/resolve-line'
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
  // The trial calculation finds strings that can be parsed but not calculated. An absent text
  // passes through without a warning, and the caller picks the default.
  if (text === undefined || unlessFailing(() => new Units(text).calc(1, 1))) return text
  log.warn(`无法识别坐标「${text}」，改用默认值`)
  return undefined
}

export class OPShowFloatingText extends ContentNodeBase<OPShowFloatingText_NodeData> {
  constructor(data: OPShowFloatingText_NodeData) {
    super(OPType.OP_ShowFloatingText, data)
  }

  /** The history tells a text once, and not in every round of a loop. */
  async run(engine: QEVEngine, { isRepeated = false } = {}): Promise<void> {
    const signal = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getRunOverSignal()
    // A run that is already over must leave neither a history entry nor a text behind.
    if (signal.aborted) return
    if (!isRepeated) this.recordHistory(engine)
    await engine.getFloatingTexts().show(this.createRequest(engine, signal))
  }

  override runImmediately(engine: QEVEngine, { isRepeated = false } = {}): void {
    if (!isRepeated) this.recordHistory(engine)
    // A finite text would be gone by the end of the seek, so only an infinite one is handed on to
    // be shown after it.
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

  resolveText(engine: QEVEngine): string {
    // Translation comes before the variables, so that placeholders inside a translated text are
    // filled in as well.
    const text = resolveRuntimeLocalizedText(engine, this.data.text, this.data.localization)
    return resolveDialogueVariableText(text, (name) => readVariable(engine, name))
  }

  /** Stored in the read records, and the same in every language and for all values of the variables. */
  getContentUUID(): string {
    const { text, sourceContentId, localization, id } = this.data
    // The first source that is not empty wins, since `||` also passes over ''. Changing this order
    // changes the ids and loses the read marks stored under the old ones.
    const source = sourceContentId || localization?.blockId || this.contentNodeId || id || ''
    return this.contentIdOf({ kind: 'floating-text', text, source })
  }

  private createRequest(engine: QEVEngine, signal: AbortSignal): FloatingTextRequest {
    const { id, position, anchor, size, style, animation } = this.data
    // Taken once, outside the callback, so that the mark set on completion carries the id of the
    // text that was shown.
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
    // Blocking is the default: an absent value with a finite animation gives true, while
    // `blocking: true` with an infinite one gives false, because waiting for that would never end.
    return this.data.blocking !== false && !resolveFloatingTextAnimation(this.data.animation).infinite
  }

  private recordHistory(engine: QEVEngine): void {
    if (!this.data.recordHistory) return
    const contentId = this.getContentUUID()
    // The read state is looked up as the entry is made, before this showing can mark the text as
    // read.
    const entry = { uuid: contentId, text: this.resolveText(engine), isReadBefore: wasReadBefore(engine, contentId) }
    this.history.enter(engine, [entry])
  }
}
