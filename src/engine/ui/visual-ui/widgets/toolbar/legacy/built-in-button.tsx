/*
 * Draws the button of one action without a template: an icon or text mark, an optional label and,
 * outside the paper look, a badge while its mode is on. The controls supply the state and the
 * input bindings for the action, and the toolbar read beforehand supplies colours and sizes. The
 * component itself holds no state.
 */
import type { VisualUIToolbarAction } from '@engine/types/visual-ui-runtime'
import type { CSSProperties } from 'react'
import { VisualUITextPaintLayer } from '../../../../text/paint/text-paint-layer'
import { TEXT_PAINT_CONTENT_PROPS, visualUIRoleTextPaintStyle } from '../../../styles/text-style'
import type { WidgetProps } from '../../widget'
import { ACTIVE_BADGE, actionLabel, actionMark } from './actions'
import { SpringBookToolbarIcon } from './line-icon'
import type { LegacyToolbar } from './read-toolbar'
import type { ToolbarControls } from './use-toolbar-controls'

const BUSY_MARK = '·'
const IDLE_MARK_COLOR = 'rgba(232,237,242,0.52)'
const IDLE_LIGHT_MARK_COLOR = 'rgba(7,20,17,0.52)'
const IDLE_ICON_COLOR = '#586267'
const BADGE_STYLE: CSSProperties = { fontSize: 7, fontWeight: 800, letterSpacing: 1 }

interface Props extends Pick<WidgetProps, 'el' | 'services'> {
  action: VisualUIToolbarAction
  toolbar: LegacyToolbar
  controls: ToolbarControls
}

export function BuiltInButton({ action, el, services, toolbar, controls }: Props) {
  const { look, accent, showLabels } = toolbar
  const { active, hovered, busy } = controls.stateOf(action)
  // These two are taken out because they need a name or a spread of their own; whatever remains
  // goes onto the button as props.
  const { ariaPressed, dataAttributes, ...input } = controls.bindingOf(action)
  const { isPaper, hasLineIcons } = look
  const label = actionLabel(action, look)
  // Hover and an active mode share the accent. Only the idle colour differs between icon, mark and
  // label, so the caller passes it.
  const accentedOr = (idleColor: string) => (active || hovered ? accent : idleColor)

  const painted = (role: string, color: string, text: string | undefined, style?: CSSProperties) => (
    <VisualUITextPaintLayer
      paintStyle={visualUIRoleTextPaintStyle(el.props, role, color, services.resolveAssetUrl)}
      contentProps={TEXT_PAINT_CONTENT_PROPS}
      style={style}
    >
      {text}
    </VisualUITextPaintLayer>
  )
  // The line icon draws in the current text colour, so its wrapper sets the colour, while a text
  // mark takes it through its paint style. Either way a dot replaces the icon while the action is
  // busy.
  const icon = hasLineIcons ? (
    <span
      className="vui-toolbar-icon"
      aria-hidden
      data-visual-ui-toolbar-icon={action}
      style={{ color: accentedOr(IDLE_ICON_COLOR) }}
    >
      <SpringBookToolbarIcon action={action} busy={busy} />
    </span>
  ) : (
    painted(
      'mark',
      accentedOr(look.isDark ? IDLE_MARK_COLOR : IDLE_LIGHT_MARK_COLOR),
      busy ? BUSY_MARK : actionMark(action, look),
      markStyle(action, toolbar),
    )
  )

  // The spreads come before `aria-label`, `aria-pressed` and `style`, so these win over a key of
  // the same name. An active button keeps its active background under the pointer. The paper look
  // marks a mode by its border instead of a badge, and its border is transparent otherwise, so the
  // colour can change without moving anything.
  return (
    <button
      type="button"
      className={`vui-toolbar-button ${isPaper ? 'vui-toolbar-paper-button' : 'vui-toolbar-compact-button'}`}
      {...dataAttributes}
      {...input}
      aria-label={label}
      aria-pressed={ariaPressed}
      style={{
        ...buttonSize(toolbar),
        color: accentedOr(toolbar.color),
        letterSpacing: toolbar.letterSpacing,
        background: active ? toolbar.activeBackground : hovered ? toolbar.hoverBackground : 'none',
        ...(isPaper
          ? { borderColor: active ? toolbar.activeBorder : 'transparent' }
          : { borderRadius: toolbar.buttonRadius, transform: hovered ? 'translateY(-1px)' : undefined }),
      }}
    >
      {icon}
      {showLabels && painted('label', accentedOr(toolbar.color), label, { whiteSpace: 'nowrap' })}
      {active && !isPaper && (
        <span className="vui-toolbar-badge">{painted('activeBadge', accent, ACTIVE_BADGE, BADGE_STYLE)}</span>
      )}
    </button>
  )
}

/**
 * The vertical case is tested first, so there both looks fill the bar's width. In a horizontal
 * paper bar the buttons share the width equally, and `minWidth: 0` lets them shrink below their
 * content. Others keep their natural width, with a minimum that depends on the label.
 */
function buttonSize({ look: { isPaper }, isVertical, showLabels }: LegacyToolbar): CSSProperties {
  const labelled = isPaper ? { gap: 7, paddingInline: 8 } : { gap: 8, paddingInline: 14 }
  const spacing = showLabels ? labelled : { gap: 0, paddingInline: 10 }
  if (isVertical) return { ...spacing, width: '100%', minHeight: 48 }
  if (isPaper) return { ...spacing, height: '100%', flex: '1 1 0', minWidth: 0 }
  return { ...spacing, height: '100%', flex: '0 0 auto', minWidth: showLabels ? 92 : 48 }
}

/**
 * The mark takes 70 percent of the bar's font size but at least 10: a size of 18 gives about 12.6,
 * and 12 gives 10 instead of 8.4.
 */
function markStyle(action: VisualUIToolbarAction, { fontSize }: LegacyToolbar): CSSProperties {
  return {
    minWidth: action === 'quickSave' || action === 'quickLoad' ? 20 : 14,
    fontFamily: 'monospace',
    fontSize: Math.max(10, fontSize * 0.7),
    fontWeight: 800,
  }
}
