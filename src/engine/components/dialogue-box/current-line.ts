/*
 * Holds the present line as plain data and keeps the speaker variable and the "line" event in step
 * with it. A request handed in is published at once; variable changes are collected by name and
 * turned into new text only when the line is complete. A refresh changes the shown text and the
 * store before it publishes, so listeners find the screen and the data already agreeing.
 */
import type { QEVEventEmitter } from '@engine/base/event-emitter'
import { createLogger } from '@engine/base/log'
import type { DialogueEvents, DialogueLine, VariableRefreshResult } from '@engine/types/dialogue'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { ContentUIStatus } from '@engine/types/kinds'
import { CURRENT_SPEAKER_VARIABLE } from '@engine/types/variables'
import type { DialogueBoxStore } from './dialogue-box-store'
import type { LineRequest } from './line-request'

const log = createLogger('[Dialogue]')

/** Who says what just now, for listeners and the speaker variable. Follows the variables that the line shows. */
export class CurrentLine {
  private line: DialogueLine | null = null
  private request: LineRequest | null = null
  private readonly changedVariables = new Set<string>()

  constructor(
    private readonly engine: QEVEngine,
    private readonly store: DialogueBoxStore,
    private readonly events: QEVEventEmitter<DialogueEvents>,
    private readonly showText: (text: string) => void,
  ) {}

  get isSet(): boolean {
    return this.line !== null
  }

  get(): DialogueLine | null {
    return this.line && { ...this.line }
  }

  set(request: LineRequest | null): void {
    this.request = request
    this.changedVariables.clear()
    this.publish(
      request && { characterId: request.characterId || null, speakerName: request.name ?? '', text: request.text },
    )
  }

  /** A line that is still being typed keeps its words until it is complete. */
  refresh(variableNames: readonly string[]): VariableRefreshResult {
    if (!this.request?.resolveContent || !this.request.isCurrent()) return 'unavailable'
    for (const name of variableNames) this.changedVariables.add(name)
    return this.store.state.status === ContentUIStatus.WaitingForInput ? this.flushRefresh() : 'queued'
  }

  flushRefresh(): VariableRefreshResult {
    const { line, request } = this
    if (!line || !request?.isCurrent() || this.changedVariables.size === 0) return 'unchanged'
    const names = [...this.changedVariables]
    // Cleared before the resolver runs, so a failing resolver costs these names: they are not
    // tried again at the next flush.
    this.changedVariables.clear()

    let content: Partial<DialogueLine> | null | undefined
    try {
      content = request.resolveContent?.(names)
    } catch (error) {
      log.error('刷新变量文案失败:', error)
      return 'unavailable'
    }
    // Whatever the resolver leaves undefined keeps its present value. An answer with only a new
    // speakerName changes the name alone, and the text is not drawn again.
    const { text = line.text, speakerName = line.speakerName } = content ?? {}
    if (text === line.text && speakerName === line.speakerName) return 'unchanged'

    if (text !== line.text) this.showText(text)
    this.store.replaceVisibleContent(text, speakerName)
    this.publish({ ...line, text, speakerName })
    return 'updated'
  }

  private publish(line: DialogueLine | null): void {
    // Stored before the variable is written, so code that reacts to the write and asks for the
    // line gets the new one.
    this.line = line
    const variables = this.engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
    const speaker = line?.speakerName ?? ''
    if (
      variables.isSystemVariable(CURRENT_SPEAKER_VARIABLE) &&
      variables.getValue(CURRENT_SPEAKER_VARIABLE) !== speaker
    ) {
      variables.setSystemValue(CURRENT_SPEAKER_VARIABLE, speaker)
    }
    this.events.emit('line', this.get())
  }
}
