/*
 * Turns the authored props of one toolbar button into what a renderer needs. `readToolbarButton`
 * gathers the facts that hold in every state, and `toolbarButtonStyle` builds the inline style for
 * one state on a given canvas. Numbers are passed to `toolbarNumber` with a default and bounds.
 */
import { isRecord } from '@engine/base/records'
import { readNumeric, readTrimmed } from '@engine/content/read'
import type { VisualUIAction, VisualUIElement } from '@engine/types/visual-ui'
import type { InlineStyle } from '../../../../text/paint/css-values'
import { visualUISubTemplateRole } from '../../../document/template-markers'
import {
  TOOLBAR_STATES,
  type ToolbarState,
  toolbarButtonAction,
  toolbarButtonLabel,
  toolbarNumber,
  toolbarStateImage,
} from '../../../elements/toolbar-composition'
import { visualUISmartTemplateElementStyle } from '../../../projection/placement'
import type { TemplateCanvas } from '../../../templates/trees/part'

const LONGEST_TIME_MS = 60_000
const DISABLED_OPACITY_PERCENT = 46
const BUSY_LOOK_PROPS = [
  'toolbarBusyImage',
  'busyColor',
  'busyFill',
  'busyOpacity',
  'busyBorderColor',
  'busyBorderWidth',
]
/**
 * The capital keeps other words out: `busyFill` matches, while `busy` alone or `busyness` does
 * not.
 */
const BUSY_PART_PROP = /^busy[A-Z]/

export const WIDEST_LINE_PX = 24

/** What does not depend on the button's state. */
export function readToolbarButton(button: VisualUIElement) {
  const { props = {} } = button
  const action = toolbarButtonAction(button)
  return {
    action,
    label: toolbarButtonLabel(button),
    canRun: action !== undefined || customActionOf(button) !== undefined,
    isSwitchedOff: props.toolbarDisabled === true,
    hasBusyLook: hasBusyLook(button),
    debounceMs: toolbarNumber(props.debounceMs, 0, 0, LONGEST_TIME_MS),
    imageLayers: imageLayersOf(button),
  }
}

/**
 * Both conditions count: an `onClick` record left on a button whose `toolbarAction` is not
 * `custom` gives undefined.
 */
export function customActionOf({ props, events }: VisualUIElement): VisualUIAction | undefined {
  return props?.toolbarAction === 'custom' && isRecord(events?.onClick) ? events.onClick : undefined
}

function hasBusyLook({ props = {}, children = [] }: VisualUIElement): boolean {
  // Null and the empty string count as unset, but zero does not: `busyOpacity: 0` is a busy look.
  if (BUSY_LOOK_PROPS.some((name) => (props[name] ?? '') !== '')) return true
  // On a direct child the key alone is enough, whatever its value.
  return children.some((child) => Object.keys(child.props ?? {}).some((name) => BUSY_PART_PROP.test(name)))
}

/** Every distinct picture once, with the first state that uses it. */
function imageLayersOf({ props }: VisualUIElement): { image: string; state: ToolbarState }[] {
  // Pictures a, b, a and an empty one for four states leave a with the first state and b with the
  // second.
  return TOOLBAR_STATES.map((state) => ({ state, image: toolbarStateImage(props, state) })).filter(
    ({ image }, index, all) => image && all.findIndex((layer) => layer.image === image) === index,
  )
}

export function toolbarButtonStyle(
  button: VisualUIElement,
  { canvas, state, accentColor }: { canvas: TemplateCanvas; state: ToolbarState; accentColor: string },
): InlineStyle {
  const { props = {}, style = {} } = button
  const placement = visualUISmartTemplateElementStyle(button, canvas)
  const surface = button.children?.find((child) => visualUISubTemplateRole(child) === 'toolbar-surface')
  // A disabled button starts from 46 percent instead of its authored opacity. With `style.opacity`
  // 80 it gets 0.46 when disabled and 0.8 otherwise, unless the state's own opacity prop replaces
  // either.
  const restingOpacity = state === 'disabled' ? DISABLED_OPACITY_PERCENT : toolbarNumber(style.opacity, 100, 0, 100)
  const offsetY = toolbarNumber(props.pressedOffsetY, 2, -20, 40)
  const scale = toolbarNumber(props.pressedScale, 97.5, 1, 200) / 100
  // The placement is spread first so that the keys below can replace its values. The press is
  // appended to the placement's transform, since replacing that would lose it: by default `
  // translateY(2px) scale(0.975)`.
  return {
    ...placement,
    borderRadius: readNumeric(surface?.style?.radius) ?? readNumeric(style.radius),
    opacity: toolbarNumber(props[`${state}Opacity`], restingOpacity, 0, 100) / 100,
    transform: placement.transform + (state === 'pressed' ? ` translateY(${offsetY}px) scale(${scale})` : ''),
    '--toolbar-transition': `${toolbarNumber(props.transitionMs, 160, 0, LONGEST_TIME_MS)}ms`,
    '--toolbar-focus-color': readTrimmed(props.focusRingColor, accentColor),
    '--toolbar-focus-width': `${toolbarNumber(props.focusRingWidth, 2, 0, WIDEST_LINE_PX)}px`,
  }
}
