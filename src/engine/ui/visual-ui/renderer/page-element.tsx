import { readNumeric, readText } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { type CSSProperties, memo } from 'react'
import { type InlineStyle, px, safeVisualUIColor } from '../../text/paint/css-values'
import { compileVisualUICustomCssForScope } from '../custom-css/compile'
import { visualUIPageCssScope } from '../custom-css/scope'
import { visualUISelectorId } from '../document/selector-id'
import { isToolbarButtonComponent } from '../elements/toolbar-composition'
import { KEYBOARD_BUTTON_PROPS } from '../keyboard-controls'
import { isRuntimeChoiceInvocation } from '../pointer-passthrough'
import type { ExitMotionSnapshot } from '../presence/template-motion'
import { resolveVisualUITransform } from '../styles/element-style'
import { DEFAULT_VISUAL_UI_TEXT_COLOR } from '../styles/text-style'
import {
  type ChoiceTemplateSet,
  frameOpacity,
  isSplitChoiceList,
  splitChoiceNeedsLayeredMotion,
} from '../widgets/choice-list/templates'
import { elementBody } from '../widgets/element-body'
import { containsVisualUIPointerInteraction, framePointerEvents, shownChildren } from '../widgets/pointer-policy'
import { type FrameHandlers, rectangleSurfaceRadius } from './element-frame'
import { computeElementScreenRect, placementOnHost } from './layout'
import { type ElementPreview, VisualUIElementPresenceFrame } from './presence-frame'
import type { PageScope } from './use-page-scope'
import { pressSelectionGroup } from './use-press-selection'

const DROP_SHADOW = /drop-shadow\(/i

interface Props {
  el: VisualUIElement
  page: PageScope
  wanted: boolean
  /** Changes with the conditions and click subscriptions inside the element. Only `memo` reads it. */
  revision: string | undefined
  selected: boolean
  pressed: boolean
  zIndex?: number
  templates?: ChoiceTemplateSet
  exitMotionSnapshot?: ExitMotionSnapshot
  animationPreview?: ElementPreview
}

/** A top-level element: laid out at its design size, and scaled as a whole to its place on the screen. */
export const PageElement = memo(function PageElement(props: Props) {
  const { el, page, wanted, templates } = props
  const { scale } = page.layout
  return (
    <VisualUIElementPresenceFrame
      el={el}
      desired={wanted}
      interactive={page.services.mode === 'runtime'}
      pageExiting={page.exiting}
      externalMotion={page.externalMotion}
      exitMotionSnapshot={props.exitMotionSnapshot}
      animationPreview={props.animationPreview}
      splitChoiceLayeredMotion={splitChoiceNeedsLayeredMotion(el, templates)}
      backdropFilter={backdropFilterOf(el, scale)}
      customCss={customCssOf(el, page)}
      positionStyle={positionStyle(props)}
      motionScale={scale}
      handlers={wanted ? frameHandlers(el, page) : undefined}
      renderChildren={() => <ElementContent {...props} />}
    />
  )
})

/** Memoised, so that the end of the frame's motion does not draw a long list again. */
const ElementContent = memo(function ElementContent({ el, page, templates, selected, pressed }: Props) {
  const { w: width, h: height } = placementOnHost(el, page.layout).rect
  return (
    <div className="vui-scaled" style={{ width, height, transform: `scale(${page.layout.scale})` }}>
      <div className="vui-fill" style={{ transform: resolveVisualUITransform(el).cssTransform }}>
        <div
          className="vui-css"
          style={styledBoxDefaults(el)}
          {...(isKeyboardButton(el, page) && KEYBOARD_BUTTON_PROPS)}
          data-visual-ui-selected={selected || undefined}
          data-visual-ui-pressed={pressed || undefined}
          data-visual-ui-drop-shadow={DROP_SHADOW.test(readText(el.style?.customCss)) ? '' : undefined}
        >
          {elementBody(
            el,
            page.services,
            page.conditionVisible,
            page.readConditionValue,
            page.rootPassthrough,
            page.clickHandlerFor,
            page.hoverHandlerFor,
            page.soundHandlersFor,
            templates,
            isRuntimeChoiceInvocation(page.services),
          )}
        </div>
      </div>
    </div>
  )
})

/** A text or image button. A toolbar's button is a control of its own. */
function isPlainButton(el: VisualUIElement): boolean {
  return el.type === 'button' && !isToolbarButtonComponent(el)
}

/** A group that is clicked as a whole counts, such as the entry of a title menu, unless a part of it takes input. */
function isKeyboardButton(el: VisualUIElement, page: PageScope): boolean {
  if (!page.clickHandlerFor(el)) return false
  if (el.type !== 'group' || isToolbarButtonComponent(el)) return isPlainButton(el)
  return !shownChildren(el, page.conditionVisible).some((child) => containsVisualUIPointerInteraction(child, page))
}

/** Handed over as properties, which the style sheet applies: set inline, they would overrule the custom CSS. */
function styledBoxDefaults(el: VisualUIElement): InlineStyle | undefined {
  if (el.type !== 'rect' && !isPlainButton(el)) return undefined
  return {
    '--vui-box-radius': px(rectangleSurfaceRadius(el)),
    '--vui-box-color': safeVisualUIColor(el.style?.color) ?? DEFAULT_VISUAL_UI_TEXT_COLOR,
  }
}

/** Lengths stay in design pixels, because the styled box is scaled as a whole. */
function customCssOf(el: VisualUIElement, { pageId }: PageScope): string {
  // A toolbar compiles the CSS of its buttons for scopes of its own.
  if (isToolbarButtonComponent(el)) return ''
  const scope = visualUIPageCssScope(visualUISelectorId(el), pageId)
  return compileVisualUICustomCssForScope(scope, readText(el.style?.customCss))
}

function positionStyle({ el, page, zIndex }: Props): CSSProperties {
  const { rect, anchor } = placementOnHost(el, page.layout)
  const opacity = frameOpacity(el)
  // Such a list follows the property layer by layer.
  const followsPagePresence = page.exitsInLayers && !isSplitChoiceList(el)
  return {
    position: 'absolute',
    ...computeElementScreenRect(rect, anchor, page.layout),
    zIndex,
    opacity: followsPagePresence ? `calc(${opacity} * var(--vui-choice-page-presence, 1))` : opacity,
    pointerEvents: page.allElementsTakePointer && el.type !== 'tabs' ? 'auto' : framePointerEvents(el, page),
  }
}

function frameHandlers(el: VisualUIElement, page: PageScope): FrameHandlers {
  const click = page.clickHandlerFor(el)
  const hover = page.hoverHandlerFor(el)
  const handlers = { ...page.soundHandlersFor(el), onClick: click, onPointerEnter: hover }
  if (!pressSelectionGroup(el) || page.services.mode !== 'runtime') return handlers
  return {
    ...handlers,
    onClick: click && (() => page.pressInput.press(el, click)),
    onPointerEnter(event) {
      if (el.props?.pressSelectionOnPointerEnter === true) page.pressInput.select(el)
      hover?.(event)
    },
  }
}

/** A choice list in the template look blurs its own surface. */
function backdropFilterOf(el: VisualUIElement, scale: number): string | undefined {
  const blur = readNumeric(el.style?.backdropBlur) ?? 0
  return blur > 0 && !isSplitChoiceList(el) ? `blur(${px(blur * scale)})` : undefined
}
