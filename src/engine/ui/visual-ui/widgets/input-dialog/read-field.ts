import { parseCssColor } from '@engine/base/css-color'
import { readText } from '@engine/content/read'
import type { VisualUIElement, VisualUIProps, VisualUIStylePreset } from '@engine/types/visual-ui'
import type { AssetUrlResolver, InlineStyle } from '../../../text/paint/css-values'
import { visualUIRoleTextAppearance, visualUIRoleTextPaintStyle } from '../../styles/text-style'
import { findTemplateRole } from '../dialog-panel/dialog-template'
import type { DialogPanel } from '../dialog-panel/read-panel'

const FIELD_COLORS = {
  dark: {
    fill: 'rgba(2,8,14,.55)',
    focusedFill: 'rgba(2,8,14,.72)',
    border: 'rgba(170,210,204,.22)',
    error: '#e98b86',
    placeholder: 'rgba(226,239,237,.46)',
    onAccent: '#071411',
  },
  light: {
    fill: 'rgba(248,252,253,.88)',
    focusedFill: 'rgba(255,255,255,.98)',
    border: 'rgba(43,128,116,.32)',
    error: '#b84a4a',
    placeholder: 'rgba(42,65,74,.6)',
    onAccent: '#071411',
  },
  'spring-book': {
    fill: 'rgba(255,253,248,.88)',
    focusedFill: 'rgba(255,255,255,.98)',
    border: 'rgba(189,159,137,.46)',
    error: '#b84a4a',
    placeholder: 'rgba(104,113,119,.62)',
    onAccent: '#fffaf4',
  },
} satisfies Record<VisualUIStylePreset, unknown>

export type FieldLook = ReturnType<typeof readFieldLook>

interface Options {
  panel: DialogPanel
  resolveAssetUrl: AssetUrlResolver
  /** The stored template of a dialog that is not drawn from it, but should match it. */
  templateParts: readonly VisualUIElement[] | undefined
}

/** The colours and text paints of the dialog's field and answers. */
export function readFieldLook(props: VisualUIProps, { panel, resolveAssetUrl, templateParts }: Options) {
  const colors = { accent: panel.accent, ...FIELD_COLORS[panel.preset], ...templateColors(templateParts) }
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

/** Themes recolour the template. The preset's colours would be dark on their dark panels, or light on light ones. */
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
