/*
 * Asks for a text answer in the engine's built-in input view, for input boxes that name no
 * variable. A context object shared with the view holds the current text and the error message.
 * Each submission passes through it to the authored callback, and an accepting verdict closes the
 * view. The answer is recorded only once the modal has ended with the run still going. The input
 * that writes a variable uses the same two recorders, so both kinds leave the same traces.
 */
import { untilAborted } from '@engine/base/signals'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { LocalizationRefs } from '@engine/types/localization'
import type { InputInvocation } from '@engine/types/system-slots'
import type { InputBoxContext, UIContainerOptions } from '@engine/types/ui'

const CONTAINER: UIContainerOptions = { size: '(42%, 35%)', position: '(35%,center)', interactable: true }

export function addAnswerToHistory(engine: QEVEngine, answer: string): void {
  engine.getSubSystem(QEVEngineSubSystem.HistorySystem).addHistoryData({ text: `[→] ${answer}`, isChoice: false })
}

/**
 * Kept twice under the same id: a replay first recalls the decision and turns to the history entry
 * when there is none.
 */
export function recordAnswer(engine: QEVEngine, inputId: string, answer: string): void {
  engine.getSubSystem(QEVEngineSubSystem.HistorySystem).recordInputBoxData(inputId, answer)
  engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).recordDecision(inputId, answer)
}

/** With `variable` the answer is asked through the input slot and written there; without, the callbacks get it. */
export interface InputBoxData extends Partial<Omit<InputInvocation, 'dismissible'>> {
  id: string
  /** The older name of `confirmText`. */
  buttonText?: string
  /** The older name of `defaultValue`. */
  default_value?: string
  localizations?: LocalizationRefs
  onInputChanged?(value: string, previous: string): void
  onInputValidated?(value: string): boolean
  onInputSubmitted?(value: string): InputSubmitResult | Promise<InputSubmitResult>
}

interface InputSubmitResult {
  status: boolean
  message?: string
}

/** Shows the engine's own input view until an answer is accepted. Returns undefined when the run ends first. */
export async function askWithBuiltInView(engine: QEVEngine, data: InputBoxData): Promise<string | undefined> {
  const signal = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getRunOverSignal()
  if (signal.aborted) return undefined

  const ui = engine.getSubSystem(QEVEngineSubSystem.UISystem)
  // Set only through the context's close, so a view that goes away by other means records nothing.
  let answer: string | undefined
  // Uses `context` and `closeView`, which are assigned further down, so it must not run while the
  // context or the view is still being created.
  const context = createContext(engine, data, signal, () => {
    answer = context.value
    closeView()
  })
  const view = ui.createInputView(context)
  const closeView = () => {
    if (ui.isUIOpened(view.id)) view.close(true)
  }
  await untilAborted(ui.openModal(view, CONTAINER), signal)
  // The wait can end by an answer or by the stop, so the signal is asked again. An answer given
  // just as the run stops is dropped.
  if (signal.aborted) {
    closeView()
    return undefined
  }
  if (answer !== undefined) recordAnswer(engine, data.id, answer)
  return answer
}

function createContext(engine: QEVEngine, data: InputBoxData, signal: AbortSignal, close: () => void): InputBoxContext {
  const context: InputBoxContext = {
    id: data.id,
    value: data.default_value ?? '',
    default_value: data.default_value ?? '',
    title: data.title ?? '',
    placeholder: data.placeholder ?? '',
    description: data.description ?? '',
    errorMessage: '',
    setValue(value) {
      // Taken before the overwrite: going from "Mi" to "Mia" reports ("Mia", "Mi").
      const previous = context.value
      context.value = value
      if (!signal.aborted) data.onInputChanged?.(value, previous)
    },
    setErrorMessage(message) {
      context.errorMessage = message
    },
    onInputValidated: () => data.onInputValidated?.(context.value) ?? true,
    // No earlier text is known here, so the current value is passed as both arguments.
    onInputChanged() {
      if (!signal.aborted) data.onInputChanged?.(context.value, context.value)
    },
    async onInputSubmitted() {
      if (signal.aborted) return { status: true }
      // Written before the verdict, so a refused attempt shows in the history too, while only the
      // accepted text is recorded under the id.
      addAnswerToHistory(engine, context.value)
      const verdict = data.onInputSubmitted ? await data.onInputSubmitted(context.value) : { status: true }
      if (verdict.status) close()
      else context.setErrorMessage(verdict.message ?? '')
      return verdict
    },
    close,
  }
  return context
}
