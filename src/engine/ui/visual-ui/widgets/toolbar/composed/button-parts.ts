import { presentMembers } from '@engine/content/members'
import { optionalText } from '@engine/content/optional-fields'
import { readText } from '@engine/content/read'
import type { VisualUIElement, VisualUIProps, VisualUIStyle } from '@engine/types/visual-ui'
import { visualUISubTemplateRole } from '../../../document/template-markers'
import {
  TOOLBAR_LABELS,
  type ToolbarState,
  toolbarButtonAction,
  toolbarButtonLabel,
  toolbarNumber,
  toolbarStateAppearance,
  toolbarStateImage,
} from '../../../elements/toolbar-composition'
import { materializeVisualUISubTemplate } from '../../../templates/materialize'
import type { WidgetProps } from '../../widget'
import { labelTokens } from '../label-tokens'
import { WIDEST_LINE_PX } from './read-button'

interface PartsOptions {
  state: ToolbarState
  accentColor: string
  showLabels: boolean
  conditionVisible: WidgetProps['conditionVisible']
}

/** The children of a button as one of its states shows them. */
export function toolbarButtonParts(button: VisualUIElement, options: PartsOptions): VisualUIElement[] {
  const { state, accentColor, showLabels, conditionVisible } = options
  const action = toolbarButtonAction(button)
  const label = toolbarButtonLabel(button)
  const { color, fill } = toolbarStateAppearance(button, state, accentColor)
  const surfaceStyle = {
    ...borderOf(button.props, 'normal'),
    ...borderOf(button.props, state),
    ...presentMembers({ fill }),
  }

  const styleByRole = (role: string | null): VisualUIStyle | undefined => {
    if (role === 'toolbar-surface') return surfaceStyle
    return role === 'toolbar-icon' || role === 'toolbar-label' ? presentMembers({ color }) : undefined
  }
  const isShown = (part: VisualUIElement) =>
    !part.hidden && conditionVisible(part) && (showLabels || visualUISubTemplateRole(part) !== 'toolbar-label')

  // Only the button responds, so a part loses its events.
  function finish({ events: _, ...part }: VisualUIElement): VisualUIElement {
    const isLabel = visualUISubTemplateRole(part) === 'toolbar-label'
    if (isLabel && action && part.props?.text === TOOLBAR_LABELS[action]) part.props = { ...part.props, text: label }
    if (part.type === 'image') part.props = stateImageProps(part.props, state)
    if (part.children) part.children = part.children.filter(isShown).map(finish)
    return part
  }

  const parts = materializeVisualUISubTemplate(button.children ?? [], {
    tokens: labelTokens(() => label),
    roleStyle: (role, style, { props }) => ({ ...style, ...styleByRole(role), ...ownStateStyle(props, state) }),
  })
  const hasImage = toolbarStateImage(button.props, state) !== ''
  return parts
    .filter((part) => isShown(part) && !(hasImage && visualUISubTemplateRole(part) === 'toolbar-surface'))
    .map(finish)
}

function stateImageProps({ carousel: _, ...props }: VisualUIProps = {}, state: ToolbarState): VisualUIProps {
  return { ...props, asset: toolbarStateImage({ ...props, image: readText(props.asset) || props.image }, state) }
}

function ownStateStyle(props: VisualUIProps = {}, state: ToolbarState): VisualUIStyle {
  const opacity = props[`${state}Opacity`]
  return {
    ...borderOf(props, state),
    ...presentMembers({
      fill: optionalText(props[`${state}Fill`]),
      color: optionalText(props[`${state}Color`]),
      opacity: opacity === undefined ? undefined : toolbarNumber(opacity, 100, 0, 100),
    }),
  }
}

function borderOf(props: VisualUIProps = {}, state: ToolbarState): VisualUIStyle {
  const width = props[`${state}BorderWidth`] ?? ''
  return presentMembers({
    borderColor: optionalText(props[`${state}BorderColor`]),
    borderWidth: width === '' ? undefined : toolbarNumber(width, 0, 0, WIDEST_LINE_PX),
  })
}
