/*
 * Generates the default toolbar for a given canvas width and appearance. A fixed list of actions
 * supplies ids and order, `LOOKS` supplies colours and optional button states, and the page look
 * may replace an action's label and icon. Each action gets an equal slot holding a button, an icon
 * and a label, with a separator between slots. Roles are built from ids, so they stay the same
 * whatever the wording.
 */
import { PAGE_LOOKS } from '@engine/themes/data/page-looks'
import type { VisualUIProps, VisualUIStylePreset } from '@engine/types/visual-ui'
import { VISUAL_UI_TOOLBAR_TEMPLATE_ACTION_PROP } from '../../document/template-markers'
import { buttonPart, part, type TemplateCanvas, type TemplatePart, textPart } from './part'

export const TOOLBAR_TEMPLATE_ACTIONS = [
  { id: 'skip', label: '跳过', icon: '»' },
  { id: 'auto', label: '自动', icon: 'A' },
  { id: 'save', label: '存档', icon: 'S' },
  { id: 'load', label: '读档', icon: 'L' },
  { id: 'quickSave', label: '快存', icon: 'QS' },
  { id: 'quickLoad', label: '快读', icon: 'QL' },
  { id: 'history', label: '历史', icon: '↺' },
  { id: 'settings', label: '设置', icon: '◇' },
  { id: 'hide', label: '隐藏', icon: '—' },
] as const

/** The name of an action's part is the action's label followed by this word. */
export const TOOLBAR_PART_NAMES = { action: '按钮', icon: '图标', label: '文字', separator: '分隔线' } as const

/**
 * Left free at both ends of the bar; the slots divide what remains.
 */
const SIDE_MARGIN_PX = 28

interface BarLook {
  glyph: string
  accent: string
  separator: string
  buttonStates?: VisualUIProps
}

/**
 * Only spring-book sets `buttonStates`; for the others it is undefined, and spreading that adds no
 * props.
 */
const LOOKS: Readonly<Record<VisualUIStylePreset, BarLook>> = {
  dark: { glyph: '#e8edf2', accent: 'rgba(127,212,200,.7)', separator: 'rgba(170,210,204,.28)' },
  light: { glyph: '#071411', accent: 'rgba(43,128,116,.7)', separator: 'rgba(43,128,116,.24)' },
  'spring-book': {
    glyph: '#586267',
    accent: 'rgba(232,133,118,.7)',
    separator: 'rgba(133,127,118,.34)',
    buttonStates: {
      hoverFill: 'rgba(255,255,255,.54)',
      hoverColor: '#df8177',
      activeFill: 'linear-gradient(180deg, rgba(255,250,244,.94), rgba(252,235,227,.88))',
      activeColor: '#df8177',
      activeBorderColor: 'rgba(232,126,112,.8)',
      focusRingColor: 'rgba(233,133,118,.38)',
      focusRingWidth: 2,
      pressedOffsetY: 2,
      pressedScale: 97.5,
      transitionMs: 160,
    },
  },
}

export function toolbarContentTemplate(canvas: TemplateCanvas, appearance: VisualUIStylePreset): TemplatePart[] {
  const { glyph: color, accent, separator, buttonStates } = LOOKS[appearance]
  const { wording } = PAGE_LOOKS[appearance].toolbar
  // For a canvas 1856 wide this is (1856 - 56) / 9 = 200, so slot 0 runs from 28 to 228 with its
  // middle at 128. Widths are not rounded.
  const slotWidth = (canvas.width - 2 * SIDE_MARGIN_PX) / TOOLBAR_TEMPLATE_ACTIONS.length

  const slots = TOOLBAR_TEMPLATE_ACTIONS.flatMap((action, index) => {
    const { id } = action
    // The page look's wording is spread last and so wins over the default label and icon. The
    // label only goes into part names here; the text shown is a placeholder keyed by id.
    const { label, icon } = { ...action, ...wording[id] }
    const left = SIDE_MARGIN_PX + slotWidth * index
    const middle = left + slotWidth / 2
    // The button has no text of its own, as icon and label are separate parts above it. Together
    // those span from middle - 52 to middle + 52, which keeps the pair centred in the slot. The
    // action prop comes after the button states so that none of them can replace it.
    const parts = [
      buttonPart(
        label + TOOLBAR_PART_NAMES.action,
        `toolbar-action-${id}`,
        [left, 10, slotWidth, 64],
        '',
        { fill: 'transparent', borderColor: 'transparent', borderWidth: 1, radius: 17, color },
        { ...buttonStates, [VISUAL_UI_TOOLBAR_TEMPLATE_ACTION_PROP]: id },
      ),
      textPart(label + TOOLBAR_PART_NAMES.icon, `toolbar-icon-${id}`, [middle - 52, 28, 28, 28], icon, {
        fontSize: 24,
        color,
        textAlign: 'center',
      }),
      textPart(
        label + TOOLBAR_PART_NAMES.label,
        `toolbar-label-${id}`,
        [middle - 18, 27, 70, 30],
        `{{toolbar.${id}.label}}`,
        { fontSize: 18, fontWeight: 400, color, letterSpacing: 2, textAlign: 'center' },
      ),
    ]
    // Separators stand between slots, so the last action gets none: nine actions give eight
    // separators.
    if (index === TOOLBAR_TEMPLATE_ACTIONS.length - 1) return parts
    const name = label + TOOLBAR_PART_NAMES.separator
    return [
      ...parts,
      part('rect', name, `toolbar-separator-${id}`, [left + slotWidth - 1, 25, 1, 32], { fill: separator }),
    ]
  })
  return [
    part('rect', '顶部强调线', 'toolbar-accent', [(canvas.width - 380) / 2, 0, 380, 2], { fill: accent }),
    ...slots,
  ]
}
