/*
 * Runs an input box live or replays it, for a named variable or for callbacks. Live with a
 * variable, the input slot's screen writes the variable, and the step then reads it back to record
 * it. Without one, the built-in view does the asking and recording. A replay opens no screen: it
 * takes the recorded text, or else a fallback, and puts it into the variable unless the restore
 * guard forbids the write.
 */
import {
  defaultInputLabel,
  emptyInputValue,
  isInputValue,
  normalizeInputLengthBounds,
  normalizeInputNumberBounds,
  normalizeInputStep,
  parseRecordedInputValue,
  resolveInputValueType,
} from '@engine/content/input-value'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import { INTERNAL_SYSTEM_SLOT, type InputInvocation } from '@engine/types/system-slots'
import { addAnswerToHistory, askWithBuiltInView, type InputBoxData, recordAnswer } from './built-in-input'
import { QuestionNode } from './question-node'
import { shouldSkipVariableWriteDuringRestore } from './restore-write-guard'

/** Asks the player for a value: into a variable through the input slot, or for callbacks in the built-in view. */
export class OPInputBox extends QuestionNode<InputBoxData> {
  constructor(data: InputBoxData) {
    super(OPType.OP_InputBox, data)
  }

  async run(engine: QEVEngine): Promise<unknown> {
    if (!this.data.variable) return askWithBuiltInView(engine, this.data)
    const variable = this.data.variable.trim()
    // A name of blanks only counts as truthy above, so it ends here instead of reaching the
    // built-in view.
    if (!variable) return undefined
    if (!(await this.ask(engine, INTERNAL_SYSTEM_SLOT.Input, this.invocation(engine, variable)))) return undefined

    // The slot's result is not used; what the screen stored is the answer, so this read must come
    // after the wait.
    const answer = engine.getSubSystem(QEVEngineSubSystem.VariableSystem).getValue(variable)
    // When the variable holds no usable input value, nothing is recorded, yet the value is still
    // returned.
    if (isInputValue(answer)) {
      recordAnswer(engine, this.data.id, String(answer))
      addAnswerToHistory(engine, String(answer))
    }
    return answer
  }

  async runImmediately(engine: QEVEngine): Promise<unknown> {
    const { id, variable, default_value } = this.data
    const history = engine.getSubSystem(QEVEngineSubSystem.HistorySystem)
    const recalled = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).recallDecision(id)
    // A decision that is not text cannot be an answer here, so the history entry is asked instead.
    const recorded = typeof recalled === 'string' ? recalled : history.getHistoryInputBoxData(id)
    const name = variable?.trim()
    const answer = name ? this.replayInto(engine, name, recorded) : (recorded ?? default_value ?? 'Determined')
    // A fallback is recorded as well, so a later replay finds the same answer even if the variable
    // has changed by then. An existing decision is left as it is.
    if (recalled === undefined) recordAnswer(engine, id, String(answer))
    // Only an answer that was really recorded gets a history line; a fallback gets none.
    if (recorded !== undefined) addAnswerToHistory(engine, recorded)
    return answer
  }

  /**
   * Without a variable the box does not halt skip mode, unlike the base class, which always does.
   */
  override shouldBreakSkipMode(): boolean {
    return Boolean(this.data.variable)
  }

  private replayInto(engine: QEVEngine, variable: string, recorded: string | undefined): unknown {
    const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
    const current = variables.getValue(variable)
    // Must be settled before parsing, since the record is plain text: "4" becomes the number 4 for
    // a number input.
    const type = resolveInputValueType(this.data.valueType, current)
    // The present value goes before the authored default here, while the live screen offers the
    // authored default first.
    const answer =
      recorded === undefined
        ? (current ?? this.authoredDefault() ?? emptyInputValue(type))
        : parseRecordedInputValue(recorded, type)
    // The answer is returned, and recorded by the caller, even when the write is held back.
    if (!shouldSkipVariableWriteDuringRestore(engine, variable)) variables.setValue(variable, answer)
    return answer
  }

  private authoredDefault(): InputBoxData['defaultValue'] {
    return this.data.defaultValue ?? this.data.default_value
  }

  private invocation(engine: QEVEngine, variable: string): InputInvocation {
    const { data } = this
    const current = engine.getSubSystem(QEVEngineSubSystem.VariableSystem).getValue(variable)
    const valueType = resolveInputValueType(data.valueType, current)
    // Only a string input can be optional: for other types `required` is true whatever the data
    // says. The newer field names win over the older ones, and a current value serves as default
    // only if it is a valid input value.
    return {
      variable,
      valueType,
      title: this.localize(engine, 'title', data.title ?? '请输入'),
      description: this.localize(engine, 'description', data.description ?? ''),
      label: this.localize(engine, 'label', data.label ?? defaultInputLabel(valueType)),
      showLabel: data.showLabel ?? true,
      placeholder: this.localize(engine, 'placeholder', data.placeholder ?? '请输入…'),
      defaultValue: this.authoredDefault() ?? (isInputValue(current) ? current : undefined),
      confirmText: this.localize(engine, 'confirmText', data.confirmText ?? data.buttonText ?? '确认'),
      requiredText: this.localize(engine, 'requiredText', data.requiredText ?? '请填写后再继续'),
      required: valueType !== 'string' || (data.required ?? true),
      ...normalizeInputLengthBounds(data.minLength, data.maxLength),
      ...normalizeInputNumberBounds(data.minValue, data.maxValue),
      step: normalizeInputStep(data.step),
      trueText: this.localize(engine, 'trueText', data.trueText ?? '是'),
      falseText: this.localize(engine, 'falseText', data.falseText ?? '否'),
      dismissible: false,
    }
  }
}
