/*
 * Shows an alert or a confirmation through the message slot. An alert yields undefined and stores
 * nothing. A confirmation gathers the screen's reports into one boolean, which goes to the input
 * history and, if a result variable is named and the restore guard allows it, into that variable.
 * A replay opens no box and stores the recorded answer again by the same path.
 */
import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { LocalizationRefs } from '@engine/types/localization'
import { OPType } from '@engine/types/operation'
import { INTERNAL_SYSTEM_SLOT, type MessageInvocation } from '@engine/types/system-slots'
import { QuestionNode } from './question-node'
import { shouldSkipVariableWriteDuringRestore } from './restore-write-guard'

const log = createLogger('[OPSystemMessage]')

interface SystemMessageData
  extends Pick<MessageInvocation, 'mode' | 'title' | 'message' | 'confirmText' | 'cancelText' | 'tone'> {
  id: string
  localizations?: LocalizationRefs
  /** Receives the confirmation as a boolean. */
  resultVariable?: string
}

/** Shows a message box. In confirm mode it completes with the player's answer. */
export class OPSystemMessage extends QuestionNode<SystemMessageData> {
  constructor(data: SystemMessageData) {
    super(OPType.OP_SystemMessage, data)
  }

  async run(engine: QEVEngine): Promise<boolean | undefined> {
    let confirmed: boolean | undefined
    const message = this.invocation(engine, (result) => {
      // The first report stands, even a false one, and anything but a strict true is a no.
      confirmed ??= result === true
    })
    try {
      // The run is over, so nothing may be stored, not even an answer that was already reported.
      if (!(await this.ask(engine, INTERNAL_SYSTEM_SLOT.Message, message))) return undefined
    } catch (error) {
      log.warn('标准消息框调用失败，按取消处理', error)
      // Overrides a yes reported before the failure. The flow goes on to the store below, so the
      // cancellation is recorded like a real answer.
      confirmed = false
    }
    // A box closed without any report counts as a no.
    return this.data.mode === 'confirm' ? this.store(engine, confirmed ?? false) : undefined
  }

  async runImmediately(engine: QEVEngine): Promise<boolean | undefined> {
    if (this.data.mode !== 'confirm') return undefined
    const recorded = engine.getSubSystem(QEVEngineSubSystem.HistorySystem).getHistoryInputBoxData(this.data.id)
    // A missing record also gives false.
    return this.store(engine, recorded === 'true')
  }

  private invocation(engine: QEVEngine, onResolve: (result: unknown) => void): MessageInvocation {
    const { mode, title = '提示', message = '', confirmText, cancelText, tone } = this.data
    const alert: MessageInvocation = {
      mode: 'alert',
      title: this.localize(engine, 'title', title),
      message: this.localize(engine, 'message', message),
      ...(confirmText && { confirmText: this.localize(engine, 'confirmText', confirmText) }),
      ...(tone && { tone }),
    }
    // An alert gets neither a cancel text nor the callback, so it has no way to report an answer.
    if (mode !== 'confirm') return alert
    return {
      ...alert,
      mode,
      ...(cancelText && { cancelText: this.localize(engine, 'cancelText', cancelText) }),
      onResolve,
    }
  }

  private store(engine: QEVEngine, confirmed: boolean): boolean {
    // Recorded before the variable is touched, so a failing write cannot lose the choice; a replay
    // can still read it.
    engine.getSubSystem(QEVEngineSubSystem.HistorySystem).recordInputBoxData(this.data.id, String(confirmed))
    const variable = this.data.resultVariable?.trim()
    if (variable && !shouldSkipVariableWriteDuringRestore(engine, variable)) {
      // A write that throws is logged and the story goes on with the answer.
      attempt(
        () => engine.getSubSystem(QEVEngineSubSystem.VariableSystem).setValue(variable, confirmed),
        (error) => log.error(`结果变量 "${variable}" 写入失败，已保留消息选择历史`, error),
      )
    }
    return confirmed
  }
}
