import { parseCssColor } from '@engine/base/css-color'
import { readText } from '@engine/content/read'
import type { VisualUIElement, VisualUIProps } from '@engine/types/visual-ui'
import type { AssetUrlResolver, InlineStyle } from '../../../text/paint/css-values'
import { visualUIRoleTextAppearance, visualUIRoleTextPaintStyle } from '../../styles/text-style'
import { findTemplateRole } from '../dialog-panel/dialog-template'
import type { DialogPanel } from '../dialog-panel/read-panel'

export type FieldLook = ReturnType<typeof readFieldLook>

interface Options {
  panel: DialogPanel
  resolveAssetUrl: AssetUrlResolver
  /** The stored template of a dialog that is not drawn from it, but should match it. */
  templateParts: readonly VisualUIElement[] | undefined
}

/** The colours and text paints of the dialog's field and answers. */
export function readFieldLook(props: VisualUIProps, { panel, resolveAssetUrl, templateParts }: Options) {
  const colors = { accent: panel.controlAccent, ...panel.look.dialog.field, ...templateColors(templateParts) }
  const paintOf = (role: string, color: string) => visualUIRoleTextPaintStyle(props, role, color, resolveAssetUrl)
  const placeholderPaint =
    visualUIRoleTextAppearance(props, 'placeholder') && paintOf('placeholder', colors.placeholder)
  const variables: InlineStyle = {
    '--vui-dialog-accent': colors.accent,
    '--vui-dialog-input-background': colors.fill,
    '--vui-dialog-input-focus-background': colors.focusedFill,
    '--vui-dialog-input-border': colors.border,
    '--vui-dialog-error-color': colors.error,
    '--vui-dialog-placeholder-color': placeholderPaint?.color ?? colors.placeholder,
    '--vui-dialog-on-accent': colors.onAccent,
  }
  return {
    variables,
    valuePaint: paintOf('value', panel.textColor),
    placeholderPaint,
    answerPaint: paintOf('booleanChoice', panel.textColor),
    chosenAnswerPaint: paintOf('booleanChoice', colors.onAccent),
  }
}

/** Themes recolour the template. The look's colours would be dark on their dark panels, or light on light ones. */
function templateColors(parts: readonly VisualUIElement[] | undefined) {
  const colorOf = (role: string, key: 'fill' | 'color' | 'borderColor') => {
    const color = readText(findTemplateRole(parts, role)?.style?.[key])
    return parseCssColor(color)?.alpha ? color : undefined
  }
  const field = colorOf('input-field-surface', 'fill')
  const text = colorOf('input-control', 'color')
  const accent = colorOf('input-confirm', 'fill')
  const onAccent = colorOf('input-confirm', 'color')
  const error = colorOf('input-error', 'color')
  return {
    ...(field &&
      text && {
        fill: field,
        focusedFill: field,
        border: colorOf('input-field-surface', 'borderColor') ?? field,
        placeholder: `color-mix(in srgb, ${text} 65%, transparent)`,
      }),
    ...(accent && onAccent && { accent, onAccent }),
    ...(error && { error }),
  }
}
