/*
 * Turns a tabs element, the look of its page and an asset resolver into one plain object that a
 * strip can be drawn from, so no prop has to be read again for each tab. What the author gave
 * comes first, and the look's palette or a fixed number fills the gaps. The bar height, label
 * colours and indicator fill are worked out early because the panel, the tab states and the marker
 * build on them. The return value of `readTabs` is also the source of the `Tabs` type, so changing
 * a field there changes the type for its users.
 */
import { isFiniteNumber } from '@engine/base/numbers'
import { readOneOf, readStrictNumber, readText, readTrimmed } from '@engine/content/read'
import type { PageLook } from '@engine/themes/data/page-looks'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { type AssetUrlResolver, resolveSafeAssetUrl } from '../../../text/paint/css-values'
import {
  isClippedToText,
  type TextPaintStyle,
  VISUAL_UI_TEXT_EFFECT_SHADOW_PROPERTY,
} from '../../../text/paint/paint-properties'
import { visualUITextShadowCss } from '../../../text/paint/shadows'
import { resolveVisualUIOpacity } from '../../styles/element-style'
import { controlPaint, controlTypography, readLabels } from '../controls'

const VISUAL_UI_TABS_BAR_HEIGHT = 64
const ACTIVE_GLOW = visualUITextShadowCss([{ offsetX: 0, offsetY: 0, blur: 12, color: 'rgba(127,212,200,0.35)' }])

export type TabState = 'active' | 'hover' | 'inactive'
export type Tabs = ReturnType<typeof readTabs>

function resolveVisualUITabsBarHeight({ props, rect }: VisualUIElement): number {
  // The bar is never taller than its element. With no `barHeight` and a `rect.h` of 40 the result
  // is 40, not 64, and `readTabs` then has no room left for a panel.
  return Math.min(rect.h, readStrictNumber(props?.barHeight, VISUAL_UI_TABS_BAR_HEIGHT, 1))
}

/** Lengths are design pixels, and pictures are page addresses. */
export function readTabs(el: VisualUIElement, look: PageLook, resolveAssetUrl: AssetUrlResolver) {
  const { props = {}, style = {} } = el
  const palette = look.tabs.colors
  const isPill = props.variant === 'pill'
  const barHeight = resolveVisualUITabsBarHeight(el)
  const colors = readLabelColors(el, look)
  // Used twice: for the border around the panel and for the borders of pills that are not active.
  const frameColor = readTrimmed(props.containerBorderColor, palette.frame)
  const barFill = readTrimmed(props.barFill, palette.bar)
  const barLine = `${readStrictNumber(props.barBorderWidth, 1, 0)}px solid ${readTrimmed(props.barBorderColor, palette.barLine)}`
  // An empty `indicatorFill` counts as not given, so the element's border colour is tried next and
  // the palette's gradient last. The result also fills the active pill when there is no
  // `activeFill`.
  const indicatorFill =
    readTrimmed(props.indicatorFill) || readTrimmed(style.borderColor, `linear-gradient(90deg, ${palette.indicator})`)
  const skinUrl = resolveSafeAssetUrl(props.tabImage, resolveAssetUrl)

  const pill = (fill: string, borderColor: string) =>
    isPill ? { background: fill, border: `1px solid ${borderColor}` } : undefined
  const activeFill = readTrimmed(props.activeFill, indicatorFill)
  const stateLook = (state: TabState) => ({
    color: colors[state],
    ...readLabel(el, { state, color: colors[state], look }, resolveAssetUrl),
  })
  // A panel needs at least some height below the bar. Without one, the frame, the content area and
  // the bar's own background are all left out together.
  const hasPanel = el.rect.h > barHeight
  const panel = {
    frame: {
      border: `${readStrictNumber(props.containerBorderWidth, 1, 0)}px solid ${frameColor}`,
      borderRadius: readStrictNumber(style.radius, 4),
    },
    content: {
      top: barHeight,
      background: readTrimmed(props.contentFill, `linear-gradient(180deg, ${palette.content}, transparent 32%)`),
      boxShadow: `inset 0 1px 0 ${palette.contentEdge}`,
    },
  }
  // Children of other types are ignored here. The images are told apart later by their
  // `tabVisualRole`.
  const visuals = (el.children ?? []).filter(({ type }) => type === 'image')
  return {
    labels: readLabels(props.tabs),
    isPill,
    stretch: props.stretch !== false,
    transitionMs: readStrictNumber(props.transitionMs, 280, 0),
    pillRadius: isPill ? readStrictNumber(style.radius, 999) : undefined,
    focusColor: isPill ? 'currentColor' : colors.hover,
    bar: {
      height: barHeight,
      gap: readStrictNumber(props.gap, 8),
      borderBottom: isPill ? undefined : barLine,
      background: hasPanel ? barFill : undefined,
    },
    panel: hasPanel ? panel : undefined,
    states: {
      active: {
        ...stateLook('active'),
        skinUrl: resolveSafeAssetUrl(props.tabActiveImage, resolveAssetUrl) ?? skinUrl,
        pill: pill(activeFill, activeFill),
      },
      hover: { ...stateLook('hover'), skinUrl, pill: pill(readTrimmed(props.hoverFill, barFill), frameColor) },
      inactive: { ...stateLook('inactive'), skinUrl, pill: pill(readTrimmed(props.inactiveFill, barFill), frameColor) },
    },
    marker: isPill ? undefined : readMarker(el, indicatorFill, look),
    visuals: visuals.map((child) => readVisual(child, resolveAssetUrl)),
  }
}

function readLabelColors(
  { props = {}, style = {} }: VisualUIElement,
  { tabs: { colors: palette, inactiveFollowsText } }: PageLook,
) {
  // The hover colour depends on both this and the author's inactive colour. With an inactive
  // colour of `#888` and an active one of `#fff`, hover becomes 72% `#888` and 28% `#fff`. Without
  // an authored inactive colour the palette's hover colour is used as it is.
  const active = readTrimmed(style.color, palette.active)
  const ownInactive = readTrimmed(props.inactiveColor)
  return {
    active,
    inactive: ownInactive || (inactiveFollowsText ? readTrimmed(style.color, palette.inactive) : palette.inactive),
    hover: readTrimmed(
      props.hoverColor,
      ownInactive ? `color-mix(in srgb, ${ownInactive} 72%, ${active})` : palette.hover,
    ),
  }
}

function readLabel(
  { props = {}, style = {} }: VisualUIElement,
  { state, color, look }: { state: TabState; color: string; look: PageLook },
  resolveAssetUrl: AssetUrlResolver,
) {
  // The colour of the state replaces the one in the style before the paint is made, so one style
  // gives a different paint for each state.
  const authored = controlPaint({ ...style, color }, resolveAssetUrl)
  const isFilled = isClippedToText(authored)
  // Any array counts, even an empty one, so an author can switch the default glow off with an
  // empty list.
  const hasShadows = Array.isArray(style.textShadows)
  const shadow = state === 'active' && props.variant !== 'pill' ? ACTIVE_GLOW : 'none'
  // Text that is filled by clipping a background takes its shadow through the custom property,
  // other text through the plain `textShadow`.
  const defaultShadow = isFilled ? { [VISUAL_UI_TEXT_EFFECT_SHADOW_PROPERTY]: shadow } : { textShadow: shadow }
  const paint: TextPaintStyle = hasShadows ? authored : { ...authored, ...defaultShadow }
  // Zero in the states other than hover, and zero leads to no `transform` at all.
  const shift = state === 'hover' ? readStrictNumber(props.hoverOffsetY, look.tabs.hoverOffsetY) : 0
  return {
    paint,
    // Layers that came and went with the glow would cut the label's transition short.
    forceLayer: isFilled && !hasShadows,
    labelStyle: {
      ...controlTypography(style, 2),
      ...(state === 'active' && { fontWeight: readStrictNumber(props.activeFontWeight, 600) }),
      padding: '0 8px',
      // A gradient or a picture hides the colour that tells the states apart.
      opacity: isFilled ? { active: 1, hover: 0.85, inactive: 0.55 }[state] : undefined,
      transform: shift ? `translateY(${shift}px)` : undefined,
    },
  }
}

/** What underlines the active tab. */
function readMarker({ props = {} }: VisualUIElement, background: string, { tabs: { marker } }: PageLook) {
  const bottom = readStrictNumber(props.indicatorOffsetY, marker.bottom)
  // A negative inset becomes 0. Anything that is not a finite number stays `undefined`, so that
  // the `??` chain below moves on to the theme's inset. An authored 0 is kept.
  const ownInset = isFiniteNumber(props.indicatorInset) ? Math.max(0, props.indicatorInset) : undefined
  // The glow and the indicator differ in width only while neither the author nor the theme sets an
  // inset: they then stand 18% and 14% from the sides. A set inset applies to both.
  const line = (standardInset: string) => {
    const inset = ownInset ?? marker.inset ?? standardInset
    return { left: inset, right: inset, bottom, background }
  }
  // The letter takes two thirds of the flower: a size of 18 gives a font size of 12. At size 1
  // that would be 0.67, so the font size is held at 1.
  const flowerSize = readStrictNumber(props.indicatorFlowerSize, 18, 1)
  return {
    overflows: marker.flower !== undefined,
    glow: line('18%'),
    indicator: {
      ...line('14%'),
      height: readStrictNumber(props.indicatorHeight, marker.height, 1),
      borderRadius: readStrictNumber(props.indicatorRadius, 2, 0),
    },
    flowerText: marker.flower ? readText(props.indicatorFlowerText, marker.flower) : '',
    flower: {
      width: flowerSize,
      height: flowerSize,
      fontSize: Math.max(1, (flowerSize * 2) / 3),
      color: readTrimmed(props.indicatorFlowerColor, '#e77d68'),
      background: readTrimmed(props.indicatorFlowerFill, '#f7f1e7'),
    },
  }
}

/** An icon or a divider, placed inside a tab. */
function readVisual({ rect, props = {}, style }: VisualUIElement, resolveAssetUrl: AssetUrlResolver) {
  const role = readText(props.tabVisualRole)
  // Only icons get an `objectFit`. Dividers are left without one.
  const objectFit = role === 'icon' ? readOneOf(props.fit, ['cover', 'fill'], 'contain') : undefined
  return {
    role,
    tabIndex: readStrictNumber(props.tabIndex, -1),
    url: resolveSafeAssetUrl(props.asset, resolveAssetUrl),
    box: {
      left: rect.x,
      top: rect.y,
      width: rect.w,
      height: rect.h,
      opacity: resolveVisualUIOpacity(style),
      objectFit,
    },
    inactiveFilter: readText(props.inactiveFilter),
    activeFilter: readText(props.activeFilter, readText(props.inactiveFilter)),
  }
}
