import type { VisualUIProps, VisualUIStylePreset } from '@engine/types/visual-ui'
import type { AssetUrlResolver, InlineStyle } from '../../../text/paint/css-values'
import { visualUIRoleTextAppearance, visualUIRoleTextPaintStyle } from '../../styles/text-style'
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

/** The colours and text paints of the dialog's field and answers. */
export function readFieldLook(props: VisualUIProps, panel: DialogPanel, resolveAssetUrl: AssetUrlResolver) {
  const colors = FIELD_COLORS[panel.preset]
  const paintOf = (role: string, color: string) => visualUIRoleTextPaintStyle(props, role, color, resolveAssetUrl)
  const placeholderPaint =
    visualUIRoleTextAppearance(props, 'placeholder') && paintOf('placeholder', colors.placeholder)
  const variables: InlineStyle = {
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
