/*
 * Puts together the dialog that asks for one value. Props become a question, the question becomes
 * a form with the state and actions, and the panel and field looks are read beside them. A text
 * question with a filled template is drawn by the template layout and anything else by the plain
 * one, both from the same bundle of values. Confirming goes through the form element's submit
 * event, whether it comes from the button or from Enter.
 */
import { KEEPS_INPUT_ATTRIBUTE } from '@engine/types/input'
import { isComposingKey } from '../../../composition'
import { useEscapeHandler } from '../../../use-escape-handler'
import { usePageLook } from '../../contexts'
import { resolvePresetVisualUISubTemplateContainer } from '../../style-preset/containers'
import { findVisualUISubTemplateContainer } from '../../templates/sub-templates'
import { findTemplateRole } from '../dialog-panel/dialog-template'
import { dialogProps, readDialogPanel } from '../dialog-panel/read-panel'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import type { WidgetProps } from '../widget'
import { PlainLayout } from './plain-layout'
import { readFieldLook } from './read-field'
import { useInputQuestion } from './read-question'
import { TemplateLayout } from './template-layout'
import { useInputForm } from './use-input-form'
import './input-dialog.css'

/** Asks for the value of one variable, writes it and closes its screen. It reports the value in no other way. */
export function VisualUIInputDialog({ el, services, renderTemplateElement }: WidgetProps) {
  const pageLook = usePageLook()
  const translate = useVisualUIInterfaceTranslator(services)
  const props = dialogProps(el, services)
  const question = useInputQuestion(props, services)
  const form = useInputForm(question, services)
  const panel = readDialogPanel({ el, services }, { props, look: pageLook })
  // A question that may not be dismissed stays open on Escape, but the handler still returns true.
  // It is switched on at runtime only.
  useEscapeHandler(() => {
    if (question.dismissible) form.close()
    return true
  }, form.isRuntime)

  const container = resolvePresetVisualUISubTemplateContainer(el, 'input-dialog', 'input-content', pageLook.id)
  // A number or a yes or no gets no template here even when one is stored, and a template without
  // children counts as none.
  const template = question.valueType === 'string' && container.children?.length ? container : undefined
  // The template as found on the element, without the preset. It is not drawn, and only lends its
  // parts to the field look when the plain layout is used.
  const storedTemplate = findVisualUISubTemplateContainer(el, 'input-dialog', 'input-content')
  const look = readFieldLook(props, {
    panel,
    resolveAssetUrl: services.resolveAssetUrl,
    templateParts: template ? undefined : storedTemplate?.children,
  })
  // A template with its own background part paints the picture itself, so the form must not paint
  // it a second time.
  const drawsPicture = !findTemplateRole(template?.children, 'input-background')
  const layout = { el, question, form, panel, look, closeLabel: translate('关闭输入框') }
  return (
    <form
      className="vui-fill vui-dialog vui-input-dialog"
      role="dialog"
      noValidate
      aria-modal={form.isRuntime || undefined}
      aria-label={question.title}
      data-visual-ui-smart="input-dialog"
      data-visual-ui-dialog-preset={pageLook.id}
      data-visual-ui-input-template={template && 'input-content'}
      {...{ [KEEPS_INPUT_ATTRIBUTE]: '' }}
      style={{ ...panel.style, ...(drawsPicture && panel.pictureStyle), ...look.variables }}
      onKeyDown={(event) => {
        // Some browsers submit the form on the Enter that picks an input method's candidate.
        if (event.key === 'Enter' && isComposingKey(event.nativeEvent)) event.preventDefault()
      }}
      onSubmit={(event) => {
        // Without this the browser would send the form and load a page over the game.
        event.preventDefault()
        form.submitInputDialog()
      }}
    >
      {template ? (
        <TemplateLayout {...layout} container={template} renderTemplateElement={renderTemplateElement} />
      ) : (
        <PlainLayout {...layout} />
      )}
    </form>
  )
}
