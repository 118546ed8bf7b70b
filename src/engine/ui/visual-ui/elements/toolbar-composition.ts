import { optionalText } from '@engine/content/optional-fields'
import { readLooseNumber, readOneOf, readRecord, readText } from '@engine/content/read'
import type { VisualUIElement, VisualUIProps, VisualUIRect, VisualUIStyle } from '@engine/types/visual-ui'
import { VISUAL_UI_TOOLBAR_ACTIONS, type VisualUIToolbarAction } from '@engine/types/visual-ui-runtime'
import {
  VISUAL_UI_SUB_TEMPLATE_KIND_PROP as KIND_PROP,
  VISUAL_UI_SUB_TEMPLATE_ROLE_PROP as ROLE_PROP,
  TOOLBAR_BUTTON_ROLE,
} from '../document/template-markers'
import { createVisualUIElementId } from './element-id'

export const TOOLBAR_COMPOSITION_SCHEMA = 'qev.visual-ui.toolbar/v2'

/** "active" is the on state of auto, skip and mute; "busy" shows while the button's action runs. */
export const TOOLBAR_STATES = ['normal', 'hover', 'pressed', 'active', 'disabled', 'busy'] as const
export type ToolbarState = (typeof TOOLBAR_STATES)[number]

export const TOOLBAR_LABELS: Readonly<Record<VisualUIToolbarAction, string>> = {
  skip: '跳过',
  jumpToChoice: '跳到下个选项',
  auto: '自动',
  save: '存档',
  load: '读档',
  quickSave: '快存',
  quickLoad: '快读',
  history: '历史',
  settings: '设置',
  mute: '静音',
  hide: '隐藏',
}

export const DEFAULT_TOOLBAR_ACCENT_COLOR = '#7fd4c8'

const CUSTOM_BUTTON_LABEL = '自定义按钮'
const BUTTON_WIDTH_PX = 150
const BUTTON_HEIGHT_PX = 60

const IMAGE_PROP_BY_STATE: Readonly<Record<ToolbarState, string>> = {
  normal: 'image',
  hover: 'imageHover',
  pressed: 'imagePressed',
  active: 'imageOn',
  disabled: 'itemDisabledImage',
  busy: 'toolbarBusyImage',
}

/** The states that show the accent colour unless the button says otherwise, and how much of it their fill holds. */
const ACCENT_FILL_PERCENT: Readonly<Partial<Record<ToolbarState, number>>> = { hover: 12, pressed: 24, active: 24 }

export function isComposedToolbar({ type, props }: VisualUIElement): boolean {
  return type === 'toolbar' && props?.compositionSchema === TOOLBAR_COMPOSITION_SCHEMA
}

export function isToolbarButtonComponent({ type, props }: VisualUIElement): boolean {
  if (type === 'toolbar-button') return true
  return (type === 'button' || type === 'group') && props?.[ROLE_PROP] === TOOLBAR_BUTTON_ROLE
}

/** The container's rectangle is the design canvas of the toolbar's content. */
export function toolbarCompositionContainer(toolbar: VisualUIElement): VisualUIElement | undefined {
  return toolbar.children?.find(({ props }) => props?.[KIND_PROP] === 'toolbar-content')
}

/** Undefined for a "custom" button, which runs its own `onClick` event. */
export function toolbarButtonAction(button: VisualUIElement): VisualUIToolbarAction | undefined {
  return readOneOf(button.props?.toolbarAction, VISUAL_UI_TOOLBAR_ACTIONS, undefined)
}

/** A text that the author typed into the label element wins over `toolbarLabel`; the generated text does not. */
export function toolbarButtonLabel(button: VisualUIElement): string {
  const action = toolbarButtonAction(button)
  const defaultLabel = action && TOOLBAR_LABELS[action]
  const ownLabel = optionalText(button.props?.toolbarLabel)
  const drawnLabel = findLabelText(button.children)
  if (ownLabel && drawnLabel === defaultLabel) return ownLabel
  return drawnLabel || ownLabel || button.name || defaultLabel || ''
}

function findLabelText(elements: readonly VisualUIElement[] = []): string | undefined {
  for (const { props, children } of elements) {
    const text = props?.[ROLE_PROP] === 'toolbar-label' ? readText(props.text) : ''
    const found = text && !text.includes('{{') ? text : findLabelText(children)
    if (found) return found
  }
  return undefined
}

export function createToolbarButton(action: VisualUIToolbarAction | 'custom' = 'auto'): VisualUIElement {
  const label = action === 'custom' ? CUSTOM_BUTTON_LABEL : TOOLBAR_LABELS[action]
  const rect = { x: 0, y: 0, w: BUTTON_WIDTH_PX, h: BUTTON_HEIGHT_PX }
  return {
    id: createVisualUIElementId('toolbar-button'),
    type: 'toolbar-button',
    name: label,
    rect,
    props: { [ROLE_PROP]: TOOLBAR_BUTTON_ROLE, toolbarAction: action, toolbarLabel: label },
    children: [
      buttonPart(
        'rect',
        '按钮底图',
        { ...rect },
        { [ROLE_PROP]: 'toolbar-surface' },
        { fill: 'transparent', radius: 12 },
      ),
      buttonPart(
        'text',
        '按钮图标',
        { x: 12, y: 17, w: 26, h: 26 },
        { text: '◇', [ROLE_PROP]: 'toolbar-icon' },
        { fontSize: 22, textAlign: 'center' },
      ),
      buttonPart(
        'text',
        '按钮文字',
        { x: 43, y: 17, w: 95, h: 26 },
        { text: label, [ROLE_PROP]: 'toolbar-label' },
        { fontSize: 18, textAlign: 'center' },
      ),
    ],
  }
}

function buttonPart(
  type: string,
  name: string,
  rect: VisualUIRect,
  props: VisualUIProps,
  style: VisualUIStyle,
): VisualUIElement {
  return { id: createVisualUIElementId(type), type, name, rect, props, style }
}

/** A field that was emptied takes the fallback instead of reading as 0. */
export function toolbarNumber(value: unknown, fallback: number, min = 0, max = 10_000): number {
  return value === null || value === '' ? fallback : readLooseNumber(value, fallback, min, max)
}

/** Lines up the shown buttons of a "flow" toolbar in the box. Every other element keeps its authored rectangle. */
export function layoutToolbarButtons(
  toolbar: VisualUIElement,
  elements: readonly VisualUIElement[],
  box: { width: number; height: number },
): readonly VisualUIElement[] {
  const props = readRecord(toolbar.props)
  if (props.toolbarLayout !== 'flow') return elements

  const gap = toolbarNumber(props.gap, 4, 0, 200)
  const padding = toolbarNumber(props.toolbarPadding, 8, 0, 200)
  const w = toolbarNumber(props.buttonWidth, BUTTON_WIDTH_PX, 1)
  const h = toolbarNumber(props.buttonHeight, BUTTON_HEIGHT_PX, 1)
  const isVertical = props.direction === 'vertical'
  const takesRoom = (element: VisualUIElement) => isToolbarButtonComponent(element) && !element.hidden

  const stride = (isVertical ? h : w) + gap
  const runLength = elements.filter(takesRoom).length * stride - gap
  const freeRoom = Math.max(0, (isVertical ? box.height : box.width) - 2 * padding - runLength)
  const start = padding + freeRoom * (props.align === 'start' ? 0 : props.align === 'end' ? 1 : 0.5)

  // Buttons are counted rather than looked up by id, because the ids of children may repeat.
  let placed = 0
  return elements.map((element) => {
    if (!takesRoom(element)) return element
    const along = start + placed++ * stride
    const place = isVertical ? { x: (box.width - w) / 2, y: along } : { x: along, y: (box.height - h) / 2 }
    return { ...element, rect: { ...place, w, h } }
  })
}

/** The empty text when the button has no picture. */
export function toolbarStateImage(props: VisualUIProps | undefined, state: ToolbarState): string {
  const imageOf = (shown: ToolbarState) => readText(props?.[IMAGE_PROP_BY_STATE[shown]])
  return imageOf(state) || (state === 'pressed' && imageOf('hover')) || imageOf('normal')
}

/** A member that is undefined leaves the authored style of the button's parts in force. */
export function toolbarStateAppearance(
  button: VisualUIElement,
  state: ToolbarState,
  accentColor?: string,
): { color: string | undefined; fill: string | undefined } {
  const { [`${state}Color`]: color, [`${state}Fill`]: fill, accentColor: ownAccent } = readRecord(button.props)
  const accent = accentColor || readText(ownAccent) || DEFAULT_TOOLBAR_ACCENT_COLOR
  const percent = ACCENT_FILL_PERCENT[state]
  const accented = percent ? { color: accent, fill: `color-mix(in srgb, ${accent} ${percent}%, transparent)` } : {}
  return {
    color: typeof color === 'string' ? color : accented.color,
    fill: typeof fill === 'string' ? fill : accented.fill,
  }
}
