/*
 * Decides which elements are typed into and what should be in view along with them. A field is
 * first judged by itself, then by whether it lies in the stage. From such a field the search goes
 * outwards to its dialog, and from the dialog inwards to the buttons that finish the typing.
 */
import { isInStage, pathToStage } from './element-tree'
import { hasArea } from './geometry'

const TEXT_INPUT_TYPES = new Set(['text', 'search', 'email', 'url', 'tel', 'password', 'number'])
const INPUT_DIALOG_SELECTOR = '[data-visual-ui-smart="input-dialog"], [data-qev-input-dialog], [role="dialog"], form'
const CONFIRM_SELECTOR = [
  'button[type="submit"]',
  'input[type="submit"]',
  'input[type="image"]',
  '[data-visual-ui-template-role="input-confirm"]',
  '[data-qev-input-confirm]',
].join()

/** Whether focusing the element brings up a keyboard for text. */
export function isTextInput(element: unknown): boolean {
  // With `inputmode="none"` the browser is asked to show no soft keyboard, so this overrules the
  // element's type.
  if (!(element instanceof HTMLElement) || element.getAttribute('inputmode') === 'none') return false
  if (element instanceof HTMLInputElement) return isWritable(element) && TEXT_INPUT_TYPES.has(element.type)
  if (element instanceof HTMLTextAreaElement) return isWritable(element)
  // Custom fields have no `disabled` or `readOnly` property to rely on, so their state is read
  // from attributes.
  if (element.matches('[role="textbox"], [data-qev-keyboard-input="true"]')) {
    return !element.matches('[disabled], [aria-disabled="true"], [aria-readonly="true"]')
  }
  return element.isContentEditable === true
}

export function isStageInput(stage: Element, element: unknown): element is HTMLElement {
  return element instanceof HTMLElement && isTextInput(element) && isInStage(stage, element)
}

/** The dialog around a field, or the field itself when it stands alone. */
export function inputDialog(stage: Element, field: Element): Element {
  // The path starts at the field, so the innermost match wins: a form within a `role="dialog"`
  // element is the dialog. The stage itself is not on the path and can never be chosen.
  return pathToStage(stage, field).find((element) => element.matches(INPUT_DIALOG_SELECTOR)) ?? field
}

/** The controls that the player needs to finish typing: those that confirm, else every button. */
export function visibleConfirmControls(stage: Element, dialog: Element): Element[] {
  // A submit button inside a form can be found both ways, and the set keeps it once.
  const confirming = new Set([...dialog.querySelectorAll(CONFIRM_SELECTOR), ...submittersOf(stage, dialog)])
  // The choice is made before hidden controls are dropped, so a hidden confirm button still keeps
  // the other buttons out.
  const controls = confirming.size > 0 ? confirming : dialog.querySelectorAll('button, [role="button"]')
  return [...controls].filter(isVisible)
}

/** A form's buttons may stand outside it, tied to it by their "form" attribute. */
function submittersOf(stage: Element, form: Element): Element[] {
  const root = form.getRootNode()
  if (!(form instanceof HTMLFormElement) || !(root instanceof Document || root instanceof ShadowRoot)) return []
  return [...root.querySelectorAll<HTMLButtonElement | HTMLInputElement>('button, input')].filter(
    (control) => control.form === form && ['submit', 'image'].includes(control.type) && isInStage(stage, control),
  )
}

function isWritable({ disabled, readOnly }: HTMLInputElement | HTMLTextAreaElement): boolean {
  return !disabled && !readOnly
}

function isVisible(control: Element): boolean {
  if (control.hasAttribute('hidden') || !hasArea(control.getBoundingClientRect())) return false
  // An element hidden by `visibility` keeps its box, so the area alone does not tell.
  const { visibility } = getComputedStyle(control)
  return visibility !== 'hidden' && visibility !== 'collapse'
}
