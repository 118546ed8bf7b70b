import { readNumeric, readOneOf, readText, readTrimmed } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { ReactNode } from 'react'
import type { InlineStyle } from '../../../text/paint/css-values'
import type { VisualUITemplateActionBinding } from '../../projection/action-button'
import { textStyles } from '../../styles/text-style'
import { materializeVisualUISubTemplate } from '../../templates/materialize'
import { DialogTemplate, dialogButtonFeedback, findTemplateRole, rolesWhere } from '../dialog-panel/dialog-template'
import type { WidgetProps } from '../widget'
import type { InputLayoutProps } from './layout'
import { counterText } from './read-question'

const ERROR_BORDER_COLOR = '#e35d56'

interface Props extends InputLayoutProps, Pick<WidgetProps, 'renderTemplateElement'> {
  container: VisualUIElement
}

/** A text question, drawn from the "input-content" template. */
export function TemplateLayout(props: Props) {
  const { el, question, form, panel, closeLabel, container, renderTemplateElement } = props
  const surfaceFocusesField = form.isRuntime && question.showLabel

  const cannotDismiss = !form.isRuntime || !question.dismissible
  const actions = new Map<string | null, VisualUITemplateActionBinding>([
    ['input-close', { label: closeLabel, disabled: cannotDismiss, onClick: form.close }],
    ['input-cancel', { label: question.cancelText, disabled: cannotDismiss, onClick: form.close }],
    ['input-confirm', { label: question.confirmText, disabled: !form.isRuntime, onClick: form.submitInputDialog }],
  ])

  function actionForElement(element: VisualUIElement, role: string | null) {
    const action = actions.get(role)
    return action && { ...dialogButtonFeedback(element, panel.look), ...action }
  }

  function renderRole(role: string | null, element: VisualUIElement, defaultNode: ReactNode): ReactNode {
    if (role === 'input-control') {
      const placeholder = readText(element.props?.placeholder, question.placeholder)
      const style = fieldStyle(element, props)
      return <input {...form.field} className="vui-fill vui-dialog-field" placeholder={placeholder} style={style} />
    }
    if (role === 'input-field-surface' && surfaceFocusesField) {
      return (
        <>
          {defaultNode}
          <label className="vui-dialog-field-cover" htmlFor={form.field.id} aria-label={question.label} />
        </>
      )
    }
    if (role === 'input-error') {
      return (
        <div className="vui-fill" role="alert">
          {defaultNode}
        </div>
      )
    }
    const isWaves = role === 'input-title-icon' && panel.look.hasLineIcons && element.props?.text === '≋'
    return isWaves ? <Waves color={readTrimmed(element.style?.color) || undefined} /> : undefined
  }

  return (
    <DialogTemplate
      {...{ container, renderTemplateElement, actionForElement, renderRole }}
      rect={el.rect}
      elements={filledElements(props)}
      interactiveRoles={rolesWhere({ 'input-control': true, 'input-field-surface': surfaceFocusesField })}
    />
  )
}

function filledElements({ container, question, form, panel }: Props): VisualUIElement[] {
  const elements = materializeVisualUISubTemplate(container.children ?? [], {
    tokens: {
      'input.title': question.title,
      'input.background': panel.backgroundImage,
      'input.description': question.description,
      'input.label': question.label,
      'input.placeholder': question.placeholder,
      'input.value': form.text,
      'input.counter': counterText(form.text, question.rules.maxLength),
      'input.error': form.error,
      'input.confirm': question.confirmText,
      'input.cancel': question.cancelText,
    },
    hiddenRoles: rolesWhere({
      'input-error': !form.error,
      'input-background': !panel.backgroundImage,
      'input-close': !question.dismissible,
      'input-cancel': !question.dismissible,
      'input-label': !question.showLabel,
      'input-label-divider': !question.showLabel,
    }),
    roleStyle: (role, style) =>
      role === 'input-field-surface' && form.error ? { ...style, borderColor: ERROR_BORDER_COLOR } : style,
  })
  const surface = findTemplateRole(elements, 'input-field-surface')
  if (question.showLabel || !surface) return elements
  const control = findTemplateRole(elements, 'input-control')
  return elements.map((element) => (element === control ? { ...element, rect: surface.rect } : element))
}

function fieldStyle({ style = {} }: VisualUIElement, { panel, look }: Props): InlineStyle {
  const color = readTrimmed(style.color)
  // The panel's own placeholder colour suits dark fields only, while a page may have light ones.
  const placeholder = !look.placeholderPaint && color && `color-mix(in srgb, ${color} 65%, transparent)`
  return {
    ...(placeholder && { '--vui-dialog-placeholder-color': placeholder }),
    ...textStyles(style),
    fontSize: readNumeric(style.fontSize),
    textAlign: readOneOf(style.textAlign, ['center', 'right'], 'left'),
    paddingInline: 30,
    border: `${readNumeric(style.borderWidth) ?? 0}px solid ${readTrimmed(style.borderColor, 'transparent')}`,
    borderRadius: readNumeric(style.radius) ?? 0,
    background: readTrimmed(style.fill, 'transparent'),
    color: color || panel.textColor,
    caretColor: color || look.valuePaint.color,
  }
}

function Waves({ color }: { color: string | undefined }) {
  return (
    <svg className="vui-fill vui-dialog-waves" viewBox="0 0 52 42" aria-hidden style={{ color }}>
      {[10, 21, 32].map((y) => (
        <path key={y} d={`M2 ${y}q6 -7 12 0t12 0t12 0t12 0`} />
      ))}
    </svg>
  )
}
