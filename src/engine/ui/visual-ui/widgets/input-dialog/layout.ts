/*
 * Names the values that the dialog works out once and hands to whichever layout it chose, so
 * neither layout reads the props again.
 */
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { DialogPanel } from '../dialog-panel/read-panel'
import type { FieldLook } from './read-field'
import type { InputQuestion } from './read-question'
import type { InputForm } from './use-input-form'

/** What both layouts of the input dialog draw. */
export interface InputLayoutProps {
  el: VisualUIElement
  question: InputQuestion
  form: InputForm
  panel: DialogPanel
  look: FieldLook
  closeLabel: string
}
