/*
 * Draws the toolbar from its stored template, filling in labels, hiding what is not offered and
 * applying hover and active styles. The elements are prepared first and then handed to the
 * projection, which calls back for the binding of each action and for line icons. All state is
 * read from the controls during rendering, so a change there shows with the next render.
 */
import { readNumeric, readTrimmed } from '@engine/content/read'
import type { VisualUIElement, VisualUIProps, VisualUIStyle } from '@engine/types/visual-ui'
import { VISUAL_UI_TOOLBAR_ACTIONS, type VisualUIToolbarAction } from '@engine/types/visual-ui-runtime'
import type { InlineStyle } from '../../../../text/paint/css-values'
import { visualUISubTemplateRole } from '../../../document/template-markers'
import type { VisualUITemplateActionBinding } from '../../../projection/action-button'
import { VisualUISmartTemplateProjection } from '../../../projection/projection'
import { visualUISmartTemplateContainerCanvas } from '../../../style-preset/containers'
import { visualUIToolbarTemplateAction } from '../../../templates/bindings'
import { materializeVisualUISubTemplate } from '../../../templates/materialize'
import type { WidgetProps } from '../../widget'
import { labelTokens } from '../label-tokens'
import { actionLabel, actionMark, toolbarActionFromRole } from './actions'
import { SpringBookToolbarIcon } from './line-icon'
import type { LegacyToolbar } from './read-toolbar'
import type { ToolbarControls } from './use-toolbar-controls'

const ACTION_PARTS = ['action', 'icon', 'label', 'separator']

interface Props extends Pick<WidgetProps, 'renderTemplateElement'> {
  template: VisualUIElement
  toolbar: LegacyToolbar
  controls: ToolbarControls
}

/** The template decides where everything stands: an action that is not offered leaves its place empty. */
export function ToolbarTemplate({ template, toolbar, controls, renderTemplateElement }: Props) {
  const { look, items } = toolbar
  const stored = template.children ?? []
  // Hiding takes two passes. `hiddenRoles` removes the parts named after a place, and the map
  // afterwards hides whatever is itself bound to an action that is not offered, whatever its role.
  const elements = materializeVisualUISubTemplate(stored, {
    tokens: labelTokens((action) => actionLabel(action, look)),
    hiddenRoles: hiddenRolesOf(stored, toolbar),
    // The state style is spread over the authored one, so each key it returns replaces the
    // author's value.
    roleStyle: (role, style, element) => ({ ...style, ...stateStyle(element, role, toolbar, controls) }),
  }).map((element) => {
    const action = visualUIToolbarTemplateAction(element)
    return action && !items.includes(action) ? { ...element, hidden: true } : element
  })

  function actionForElement(element: VisualUIElement): VisualUITemplateActionBinding | undefined {
    const action = visualUIToolbarTemplateAction(element)
    if (!action) return undefined
    // Elements bound to the same action get the same binding, and so light up and lock together.
    const binding = { ...controls.bindingOf(action), label: actionLabel(action, look) }
    if (!look.isPaper) return binding
    return { ...binding, className: 'vui-toolbar-paper-action', style: paperButtonVariables(element.props) }
  }

  function renderLineIcon(role: string | null, { props, style }: VisualUIElement) {
    const action = toolbarActionFromRole(role, 'toolbar-icon-')
    // A line icon replaces the text only while that is still the action's default mark. For any
    // other text undefined is returned, and the author's own characters stay.
    if (!action || props?.text !== actionMark(action, look)) return undefined
    // An empty colour becomes undefined, so the icon inherits the colour around it.
    const color = readTrimmed(style?.color) || undefined
    return (
      <div className="vui-fill" aria-hidden data-visual-ui-toolbar-icon={action} style={{ color }}>
        <SpringBookToolbarIcon action={action} busy={controls.stateOf(action).busy} />
      </div>
    )
  }

  return (
    <VisualUISmartTemplateProjection
      canvas={visualUISmartTemplateContainerCanvas(template)}
      elements={elements}
      renderTemplateElement={renderTemplateElement}
      actionForElement={actionForElement}
      renderRole={renderLineIcon}
    />
  )
}

/** The parts named after an action go with their button, which the author may have bound to another action. */
function hiddenRolesOf(stored: readonly VisualUIElement[], { items, showLabels }: LegacyToolbar): Set<string> {
  // Maps the place a button is named after to the action it runs, or to null if it runs none of
  // the toolbar's.
  const boundActions = new Map<VisualUIToolbarAction, VisualUIToolbarAction | null>()
  for (const element of stored) {
    const place = toolbarActionFromRole(visualUISubTemplateRole(element), 'toolbar-action-')
    if (place && element.type === 'button') boundActions.set(place, visualUIToolbarTemplateAction(element))
  }
  return new Set(
    VISUAL_UI_TOOLBAR_ACTIONS.flatMap((place) => {
      // `has` tells a place without a button, which stands for its own action, from a button bound
      // to none, whose parts stay. With `items` of only `mute`, a skip button bound to mute keeps
      // its parts; with only `skip`, all four parts named after skip are hidden.
      const action = boundActions.has(place) ? boundActions.get(place) : place
      if (action && !items.includes(action)) return ACTION_PARTS.map((part) => `toolbar-${part}-${place}`)
      return showLabels ? [] : [`toolbar-label-${place}`]
    }),
  )
}

/** What hover and an active mode change in an element's style. */
function stateStyle(
  element: VisualUIElement,
  role: string | null,
  toolbar: LegacyToolbar,
  controls: ToolbarControls,
): VisualUIStyle | undefined {
  const { type, props = {}, style = {} } = element
  // A button goes by the action it is bound to. Icons and labels have no binding here and go by
  // the action in their role.
  const action =
    type === 'button'
      ? visualUIToolbarTemplateAction(element)
      : (toolbarActionFromRole(role, 'toolbar-icon-') ?? toolbarActionFromRole(role, 'toolbar-label-'))
  if (!action) return undefined
  const { active, hovered } = controls.stateOf(action)
  // Undefined spreads to nothing, so an idle element keeps its authored style.
  if (!active && !hovered) return undefined
  if (type !== 'button') return { color: toolbar.accent }

  // Active wins over hover for fill, colour and border width.
  const state = active ? 'active' : 'hover'
  // False or an empty string here falls through to the hover border colour, if hovered, and then
  // to the authored one.
  const activeBorder = active && readTrimmed(props.activeBorderColor, toolbar.activeBorder)
  const borderWidth = readNumeric(props[`${state}BorderWidth`])
  // As these keys overwrite the authored style, border and opacity must repeat the authored value
  // where the state brings none; an undefined would erase it. A hover opacity applies to an active
  // button too, since there is no separate active one.
  return {
    fill: readTrimmed(props[`${state}Fill`], toolbar[`${state}Background`]),
    color: readTrimmed(props[`${state}Color`], toolbar.accent),
    borderColor: activeBorder || (hovered && readTrimmed(props.hoverBorderColor)) || style.borderColor,
    borderWidth: borderWidth === undefined ? style.borderWidth : Math.max(0, borderWidth),
    opacity: (hovered ? readNumeric(props.hoverOpacity) : undefined) ?? style.opacity,
  }
}

/**
 * Passes the paper button's timing, focus ring and press to the stylesheet as custom properties.
 * The scale is authored in percent: 97.5 becomes 0.975, and anything below 1 becomes 0.01, so a
 * pressed button never collapses to nothing.
 */
function paperButtonVariables(props: VisualUIProps = {}): InlineStyle {
  return {
    '--vui-toolbar-transition': `${Math.max(0, readNumeric(props.transitionMs) ?? 160)}ms`,
    '--vui-toolbar-focus-width': `${Math.max(0, readNumeric(props.focusRingWidth) ?? 2)}px`,
    '--vui-toolbar-focus-color': readTrimmed(props.focusRingColor, 'rgba(233,133,118,.38)'),
    '--vui-toolbar-pressed-offset': `${readNumeric(props.pressedOffsetY) ?? 2}px`,
    '--vui-toolbar-pressed-scale': `${Math.max(1, readNumeric(props.pressedScale) ?? 97.5) / 100}`,
  }
}
