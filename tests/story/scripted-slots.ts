import { onAbort } from '@engine/base/signals'
import { readList, readRecord, readText } from '@engine/content/read'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { INTERNAL_SYSTEM_SLOT, type SystemSlotHostApi, type SystemSlotInvokeOptions } from '@engine/types/system-slots'

const TYPED_TEXT = '小满'
/** Any other modal, such as a title screen, is left at once. */
const QUESTION_SLOTS: string[] = [INTERNAL_SYSTEM_SLOT.Choice, INTERNAL_SYSTEM_SLOT.Input, INTERNAL_SYSTEM_SLOT.Message]

export interface Question {
  /** The options of a choice, else the slot's name. */
  text: string
  /** Counts round, so that any number names an option. */
  answer(option: number): void
}

/** Stands where the screens for choices, inputs and messages would, and keeps each open until the test answers. */
export class ScriptedSlots implements SystemSlotHostApi {
  readonly open = new Set<Question>()

  constructor(private readonly engine: QEVEngine) {}

  async invoke(slot: string, payload?: unknown, { modal, signal }: SystemSlotInvokeOptions = {}): Promise<void> {
    if (!modal || !QUESTION_SLOTS.includes(slot)) return
    const { text, answer } = this.read(slot, payload)
    let stopListening = () => {}
    await new Promise<void>((resolve) => {
      const close = () => {
        this.open.delete(question)
        resolve()
      }
      const question: Question = {
        text,
        answer(option) {
          answer(option)
          close()
        },
      }
      this.open.add(question)
      stopListening = onAbort(signal, close)
    })
    stopListening()
  }

  async close(): Promise<void> {}

  isOpened(): boolean {
    return false
  }

  slotOfOpened(): undefined {
    return undefined
  }

  notifyBindingClosed(): void {}

  getBinding(): undefined {
    return undefined
  }

  listSlots(): [] {
    return []
  }

  private read(slot: string, payload: unknown): Question {
    const { choices, onSelect, variable } = readRecord(payload)
    if (slot === INTERNAL_SYSTEM_SLOT.Choice && typeof onSelect === 'function') {
      const options = readList(choices).map(readRecord)
      return {
        text: options.map(({ text }) => text).join(' | '),
        answer: (option) => onSelect(options[option % options.length]?.originalIndex),
      }
    }
    if (slot !== INTERNAL_SYSTEM_SLOT.Input) return { text: slot, answer() {} }
    const variables = this.engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
    return { text: slot, answer: () => variables.setValue(readText(variable), TYPED_TEXT) }
  }
}
