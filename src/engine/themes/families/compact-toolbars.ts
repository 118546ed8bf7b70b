// A theme's toolbar is a small row of captions at the bottom of the screen, as wide as its labels.
import { ownValue } from '@engine/base/records'
import { isOneOf, readList, readRecord, readText } from '@engine/content/read'
import type { VisualUIDocument, VisualUIElement, VisualUIRect, VisualUIStyle } from '@engine/types/visual-ui'
import { VISUAL_UI_TOOLBAR_ACTIONS, type VisualUIToolbarAction } from '@engine/types/visual-ui-runtime'
import { visualUISubTemplateRole } from '@engine/ui/visual-ui/document/template-markers'
import { isToolbarButtonComponent } from '@engine/ui/visual-ui/elements/toolbar-composition'
import { visualUIToolbarTemplateAction } from '@engine/ui/visual-ui/templates/bindings'
import { visualUISubTemplateDefinition } from '@engine/ui/visual-ui/templates/catalogue'
import { defaultSubTemplateTree, findVisualUISubTemplateContainer } from '@engine/ui/visual-ui/templates/sub-templates'
import { CURATED_SHELL_DESIGNS, isCuratedShellThemeId } from '../data/curated-shell-designs'
import {
  appendVisualUICss,
  collectElementsById,
  mapShared,
  mapThemeDocument,
  themeRectFromDefault,
  withChildren,
} from '../data/document-tools'
import { GALGAME_DIALOGUE_FONT } from '../data/fonts'
import {
  GALGAME_DIALOGUE_MUTED,
  GALGAME_DIALOGUE_SHADOW,
  GALGAME_DIALOGUE_TEXT,
  hasCenteredDialogue,
} from '../data/galgame-dialogue'
import { detectVisualUIThemePage } from '../data/page-kind'
import { PAGE_LOOKS } from '../data/page-looks'
import { SELECTED_SHELL_THEME_DESIGNS, type ShellComponentAppearance } from '../data/selected-shell-designs'
import type { ShellRecipe } from '../data/shell-recipe'
import { THEME_LOOKS } from '../data/theme-looks'
import { dress } from './element-patch'

/**
 * A coordinate of the authored toolbar that still equals this one counts as untouched and takes
 * the computed place; one that differs is kept.
 */
const DEFAULT_TOOLBAR_RECT: VisualUIRect = { x: 210, y: 1027, w: 1500, h: 48 }

/**
 * These sizes are in canvas pixels. Parts inside the bar are scaled to their container afterwards.
 */
const BAR_HEIGHT_PX = 42
const BAR_PADDING_PX = 10
/**
 * Equals one icon entry with its padding: 38 + 2 × 10.
 */
const MIN_BAR_WIDTH_PX = 58
const MIN_LABEL_WIDTH_PX = 74
const ICON_WIDTH_PX = 38
const LABEL_MARGIN_PX = 24
/** Latin letters against the width of a full-width character. */
const NARROW_GLYPH_WIDTH = 0.64

/**
 * Splits `toolbar-icon-auto` into the kind `icon` and the key `auto`. The accent and the
 * separators do not match.
 */
const ITEM_ROLE = /^toolbar-(action|icon|label)-(.*)$/

type Family = 'selected' | 'curated' | 'plain'

/**
 * What the theme contributes to the bar, worked out once per page by `barLook` and handed to the
 * helpers below.
 */
interface BarLook {
  family: Family
  recipe: ShellRecipe
  isCentered: boolean
  color: string
  /** Of the pointed at and of the switched on entry. */
  activeColor: string
  /**
   * Colours the outline of the glyphs, not the border of the bar.
   */
  edgeColor: string
  labelSizePx: number
  bottomMarginPx: number
  glyphStrokePx: number
}

export interface RuleOptions {
  /** Leaves out what other programs store pages without: what keeps texts legible on every scene, and new templates. */
  asOtherPrograms?: boolean
}

/** Turns every horizontal toolbar into a small row of captions. `authored` is the page before any theme. */
export function applyCompactThemeToolbars(
  authored: VisualUIDocument,
  themed: VisualUIDocument,
  recipe: ShellRecipe,
  { asOtherPrograms = false }: RuleOptions = {},
): VisualUIDocument {
  // A theme without an entry of its own counts as one with dark pages.
  const pageLook = PAGE_LOOKS[ownValue(THEME_LOOKS, recipe.id)?.page ?? 'dark']
  // Its pages have a toolbar of their own.
  if (pageLook.isPaper) return themed
  const look = barLook(recipe)
  // A page of loose parts has no toolbar element to resize, so its parts are restyled where they
  // stand.
  if (isToolbarOfParts(authored)) {
    return asOtherPrograms ? themed : mapThemeDocument(themed, (part) => loosePart(part, look))
  }
  // Entries, labels, direction and moved coordinates are read from the authored page, since the
  // themed one may already differ in them.
  const authoredById = collectElementsById(authored.elements)
  const visit = (element: VisualUIElement): VisualUIElement => {
    const original = element.type === 'toolbar' ? authoredById.get(element.id) : undefined
    // A toolbar without an authored counterpart belongs to the theme and is left alone, as are
    // vertical ones.
    if (original && original.props?.direction !== 'vertical') {
      return compactToolbar(element, original, look, authored.canvas)
    }
    return element.children ? withChildren(element, mapShared(element.children, visit)) : element
  }
  const elements = mapShared(themed.elements, visit)
  // `mapShared` hands back the same array when nothing changed, which lets an untouched page keep
  // its identity.
  return elements === themed.elements ? themed : { ...themed, elements }
}

/** The default shell's toolbar is a page of buttons and texts that keep their places. */
function isToolbarOfParts({ elements }: VisualUIDocument): boolean {
  return detectVisualUIThemePage(elements) === 'toolbar' && !elements.some(({ type }) => type === 'toolbar')
}

/** They stand on the scene, where the text colour of a light page could not be read. */
function loosePart(part: VisualUIElement, look: BarLook): VisualUIElement {
  if (isToolbarButtonComponent(part))
    return dress(part, { style: captionStyle('action', look), props: actionProps(look) })
  if (part.type === 'text') return dress(part, { style: captionStyle('label', look) })
  const isPaper = part.id === 'toolbar' && look.family === 'curated'
  return isPaper ? dress(part, { style: { fill: barFill(look), customCss: barCss(look) } }) : part
}

function captionStyle(kind: 'action' | 'label', look: BarLook): VisualUIStyle {
  return {
    color: look.color,
    textStroke: glyphStroke(undefined, look.glyphStrokePx, look),
    textShadows: glyphShadows(look),
    customCss: itemPartCss(kind, look),
  }
}

/**
 * The first match decides: a selected design, then a curated palette, then the common dialogue
 * colours. Only the last, `plain`, gives pointed at entries a text colour of their own.
 */
function barLook(recipe: ShellRecipe): BarLook {
  const { id, palette } = recipe
  const design = ownValue<ShellComponentAppearance>(SELECTED_SHELL_THEME_DESIGNS, id)
  if (design) {
    const isAxis = design.composition === 'axis'
    return {
      family: 'selected',
      recipe,
      isCentered: isAxis,
      color: design.glyphFill,
      activeColor: design.glyphFill,
      edgeColor: design.glyphEdge,
      labelSizePx: 56 / 3,
      bottomMarginPx: isAxis ? 88 / 3 : 100 / 3,
      glyphStrokePx: 4 / 3,
    }
  }
  if (isCuratedShellThemeId(id)) {
    return {
      family: 'curated',
      recipe,
      isCentered: false,
      color: palette.text,
      activeColor: palette.text,
      edgeColor: palette.canvas,
      labelSizePx: 56 / 3,
      bottomMarginPx: 18,
      glyphStrokePx: 0,
    }
  }
  return {
    family: 'plain',
    recipe,
    isCentered: hasCenteredDialogue(id),
    color: GALGAME_DIALOGUE_MUTED,
    activeColor: GALGAME_DIALOGUE_TEXT,
    edgeColor: GALGAME_DIALOGUE_SHADOW,
    labelSizePx: 20,
    bottomMarginPx: 26,
    glyphStrokePx: 0.75,
  }
}

/**
 * The entries are laid out first, because the bar's width follows from them. Then the bar is
 * placed, and last the parts, whose scaling needs the bar's final rect. A toolbar without a
 * content container is returned as it came.
 */
function compactToolbar(
  toolbar: VisualUIElement,
  authored: VisualUIElement,
  look: BarLook,
  canvas: VisualUIDocument['canvas'],
): VisualUIElement {
  const content = findVisualUISubTemplateContainer(toolbar, 'toolbar', 'toolbar-content')
  if (!content) return toolbar
  const authoredParts = partsByRole(findVisualUISubTemplateContainer(authored, 'toolbar', 'toolbar-content'))
  // Only an explicit `false` turns labels off; a missing prop leaves them on.
  const showsLabels = authored.props?.showLabels !== false
  const items = placeItems(authored, authoredParts, showsLabels, look)

  const itemsWidth = [...items.values()].reduce((sum, { width }) => sum + width, 0)
  // Entries of 136, 74 and 74 px give 284 + 20 = 304. An empty bar would have just its 20 px of
  // padding and is raised to 58.
  const width = Math.max(MIN_BAR_WIDTH_PX, itemsWidth + 2 * BAR_PADDING_PX)
  const y = canvas.height - BAR_HEIGHT_PX - look.bottomMarginPx
  const target = { x: barLeft(width, canvas.width, look), y, w: width, h: BAR_HEIGHT_PX }
  // Coordinates that the author moved are missing from the second spread, so they stay as the
  // themed toolbar has them.
  const rect = { ...toolbar.rect, ...themeRectFromDefault(authored, DEFAULT_TOOLBAR_RECT, target) }

  const defaultRects = defaultPartRects()
  const parts = mapShared(content.children ?? [], (part) => {
    const role = visualUISubTemplateRole(part) ?? ''
    // Hidden rather than removed, so the container keeps all its parts.
    if (role === 'toolbar-accent' || role.startsWith('toolbar-separator-')) return dress(part, { hidden: true })
    const [, kind, key = ''] = ITEM_ROLE.exec(role) ?? []
    const item = items.get(boundAction(key, authoredParts))
    // Parts of an action that the author's list does not name have no place on the bar and pass
    // unchanged.
    if (!kind || !item) return part

    const original = authoredParts.get(role)
    const base = defaultRects.get(role)
    // Measured from the bar's top left corner, unlike the outer `target`, which is the place of
    // the bar on the canvas.
    const target = itemPartRect(kind, item, look)
    // Converts bar pixels to container units. In a container 1000 units wide, x = 84 on a bar of
    // 686 px becomes 84 × 1000 / 686 ≈ 122.4.
    const scaled = {
      x: (target.x * content.rect.w) / rect.w,
      y: (target.y * content.rect.h) / rect.h,
      w: (target.w * content.rect.w) / rect.w,
      h: (target.h * content.rect.h) / rect.h,
    }
    // A part is moved only where it still has the template's default coordinates. If the authored
    // toolbar lacks it, its themed rect is compared instead.
    return dress(part, {
      rect: base && themeRectFromDefault(original ?? part, base, scaled),
      style: itemPartStyle(kind, original?.style, showsLabels, look),
      props: kind === 'action' ? actionProps(look) : undefined,
    })
  })
  const children = toolbar.children?.map((child) => (child === content ? { ...content, children: parts } : child))
  return {
    ...dress(toolbar, {
      rect,
      style: barStyle(authored.style, look),
      props: { showFill: false, accentColor: look.activeColor, bgImage: '' },
    }),
    children,
  }
}

/**
 * Gives the left edge from a fixed right edge. At a canvas width of 1920 that edge is at 1756.8
 * for `plain` and at about 1837.3 for the other families.
 */
function barLeft(barWidth: number, canvasWidth: number, { family, isCentered }: BarLook): number {
  if (isCentered) return (canvasWidth - barWidth) / 2
  return (family === 'plain' ? canvasWidth * 0.915 : (canvasWidth * 1378) / 1440) - barWidth
}

type PartsByRole = ReadonlyMap<string, VisualUIElement>

/**
 * Parts without a role share the empty key, and of parts with equal roles the last one wins.
 */
function partsByRole(content: VisualUIElement | null): PartsByRole {
  return new Map(content?.children?.map((part) => [visualUISubTemplateRole(part) ?? '', part]))
}

/**
 * The rects of the unedited template, against which moved parts are recognised. Without a
 * definition the map is empty and no part is moved.
 */
function defaultPartRects(): ReadonlyMap<string | null, VisualUIRect> {
  const definition = visualUISubTemplateDefinition('toolbar', 'toolbar-content')
  const tree = definition ? defaultSubTemplateTree(definition, 'dark') : []
  return new Map(tree.map(({ role, rect }) => [role, rect]))
}

/** The parts of an entry are named by a key. Its button may be bound to another action than the key says. */
function boundAction(key: string, parts: PartsByRole): string {
  // If the button `toolbar-action-save` is bound to `load`, the icon and label keyed `save` also
  // go to the place of `load`.
  const button = parts.get(`toolbar-action-${key}`)
  return (button && visualUIToolbarTemplateAction(button)) ?? key
}

/**
 * In bar pixels; `left` counts from the bar's edge and includes the padding.
 */
interface BarItem {
  left: number
  width: number
}

function placeItems(
  { props }: VisualUIElement,
  parts: PartsByRole,
  showsLabels: boolean,
  look: BarLook,
): ReadonlyMap<string, BarItem> {
  // A missing list means every action, but an empty one stays empty.
  const listed = Array.isArray(props?.items) ? readList(props.items) : VISUAL_UI_TOOLBAR_ACTIONS
  const items = new Map<string, BarItem>()
  let left = BAR_PADDING_PX
  // The `Set` drops doubles, which would otherwise widen the bar and leave a gap. `['auto',
  // 'auto', 'x']` leaves one entry at 10 px.
  for (const action of new Set(listed)) {
    if (!isOneOf(action, VISUAL_UI_TOOLBAR_ACTIONS)) continue
    const width = showsLabels ? labelledWidth(action, parts, look) : ICON_WIDTH_PX
    items.set(action, { left, width })
    left += width
  }
  return items
}

/** A label that is filled in at run time has no width yet. */
function labelledWidth(action: VisualUIToolbarAction, parts: PartsByRole, { family, labelSizePx }: BarLook): number {
  if (family === 'plain') return MIN_LABEL_WIDTH_PX
  // Looks for the button by its bound action, then derives the label's role from the button's, so
  // `toolbar-action-save` leads to `toolbar-label-save`. If no button has the action, the label
  // named after it is measured.
  const buttonRole = [...parts].find(
    ([role, part]) => role.startsWith('toolbar-action-') && visualUIToolbarTemplateAction(part) === action,
  )?.[0]
  const labelRole = buttonRole?.replace('-action-', '-label-') ?? `toolbar-label-${action}`
  const label = readText(parts.get(labelRole)?.props?.text)
  // Text with a `{{…}}` placeholder cannot be measured here; the `s` flag also finds one that
  // spans lines.
  if (!label || /\{\{.*\}\}/s.test(label)) return MIN_LABEL_WIDTH_PX
  // Spreading goes by code points, so a surrogate pair counts once. `Load` has 4 × 0.64 = 2.56
  // widths, at 56/3 px about 47.8; with the margin that rounds up to 72 and is raised to 74.
  const glyphs = [...label].reduce((sum, glyph) => sum + (glyph > '\u00ff' ? 1 : NARROW_GLYPH_WIDTH), 0)
  return Math.max(MIN_LABEL_WIDTH_PX, Math.ceil(glyphs * labelSizePx + LABEL_MARGIN_PX))
}

/**
 * Each kind is centred in the 42 px of height: 5 + 32 + 5, 13 + 16 + 13 and 6 + 30 + 6. Buttons
 * end 2 px before the next entry begins.
 */
function itemPartRect(kind: string, { left, width }: BarItem, { family }: BarLook): VisualUIRect {
  if (kind === 'action') return { x: left, y: 5, w: width - 2, h: 32 }
  if (kind === 'icon') return { x: left + 11, y: 13, w: 16, h: 16 }
  // The fixed 54 px fit the fixed entry width of `plain`: 74 less 10 on either side.
  return { x: left + 10, y: 6, w: family === 'plain' ? 54 : width - 22, h: 30 }
}

function itemPartStyle(
  kind: string,
  authored: VisualUIStyle | undefined,
  showsLabels: boolean,
  look: BarLook,
): VisualUIStyle {
  const isPlain = look.family === 'plain'
  // Of the values set here, the author keeps an outline that is switched off, the custom CSS and,
  // on a bar without labels, the opacity of the icons.
  return {
    fill: 'transparent',
    borderWidth: 0,
    borderColor: 'transparent',
    radius: kind === 'action' && isPlain ? 3 : 0,
    color: look.color,
    fontFamily: GALGAME_DIALOGUE_FONT,
    fontSize: kind === 'label' ? look.labelSizePx : 16,
    fontWeight: 400,
    textFill: { type: 'solid' },
    letterSpacing: 0,
    rotation: 0,
    textStroke: glyphStroke(authored, look.glyphStrokePx, look),
    textShadows: glyphShadows(look),
    ...(kind === 'icon' && { opacity: showsLabels ? 0 : (authored?.opacity ?? 100) }),
    customCss: appendVisualUICss(authored?.customCss, itemPartCss(kind, look)),
  }
}

/**
 * Only `plain` has shadows; the empty list clears them for the other families.
 */
function glyphShadows({ family }: BarLook) {
  const shadow = (offsetY: number, blur: number) => ({ color: GALGAME_DIALOGUE_SHADOW, offsetX: 0, offsetY, blur })
  return family === 'plain' ? [shadow(1, 2), shadow(0, 4)] : []
}

/** An author who switched the outline off keeps it off. */
function glyphStroke(authored: VisualUIStyle | undefined, width: number, { edgeColor }: BarLook): unknown {
  const own = readRecord(authored?.textStroke)
  return own.width === 0 ? own : { width, color: edgeColor, mode: 'outer' }
}

function itemPartCss(kind: string, { family, activeColor }: BarLook): string {
  const isAction = kind === 'action'
  // These families have transparent hover and active fills and keep the text colour, so the 1 px
  // line under the entry is what marks it as pointed at or pressed.
  if (family !== 'plain') {
    return isAction
      ? `box-shadow: none; text-shadow: none; white-space: nowrap; &:hover::after, &[aria-pressed="true"]::after { content: ''; position: absolute; left: 10px; right: 10px; bottom: 0; height: 1px; background: ${activeColor}; } &:focus-visible { outline: 1px solid ${activeColor}; outline-offset: -2px; }`
      : 'white-space: nowrap; text-shadow: none; box-shadow: none;'
  }
  return isAction
    ? `box-shadow: none; transition: background 140ms ease, color 140ms ease; &:focus-visible { outline: 1px solid ${GALGAME_DIALOGUE_TEXT}; outline-offset: -2px; }`
    : `white-space: nowrap; text-shadow: 0 1px 2px ${GALGAME_DIALOGUE_SHADOW}, 0 0 4px ${GALGAME_DIALOGUE_SHADOW};`
}

function actionProps({ family, activeColor }: BarLook) {
  const isPlain = family === 'plain'
  return {
    hoverFill: isPlain ? 'rgba(255,255,255,.1)' : 'transparent',
    hoverColor: activeColor,
    activeFill: isPlain ? 'rgba(255,255,255,.18)' : 'transparent',
    activeColor,
    activeBorderColor: 'transparent',
  }
}

function barFill({ family, recipe }: BarLook): string {
  // As the last pair of an eight-digit hex colour, `e0` is an alpha of 224 / 255, about 0.88. The
  // palette's colour must therefore have six digits.
  return family === 'curated' ? `${recipe.palette.canvas}e0` : 'transparent'
}

/**
 * The border of a curated bar is drawn here, because `barStyle` sets the border width to 0. The
 * background repeats `barFill`, so fill and CSS agree.
 */
function barCss(look: BarLook): string {
  const { id, palette } = look.recipe
  if (!isCuratedShellThemeId(id)) return 'background: transparent; box-shadow: none;'
  const { lineStyle, toolbarRadius } = CURATED_SHELL_DESIGNS[id]
  return `background:${barFill(look)}; box-shadow:none; border:1px ${lineStyle} ${palette.border}; border-radius:${toolbarRadius}px;`
}

function barStyle(authored: VisualUIStyle | undefined, look: BarLook): VisualUIStyle {
  // The bar's CSS is appended to the author's, so it wins where both set the same property with
  // equal specificity, and the author's other declarations remain.
  return {
    fill: barFill(look),
    color: look.color,
    borderColor: 'transparent',
    borderWidth: 0,
    radius: 0,
    fontFamily: GALGAME_DIALOGUE_FONT,
    fontSize: look.labelSizePx,
    letterSpacing: 0,
    rotation: 0,
    backdropBlur: 0,
    ...(look.family !== 'plain' && { textShadows: [], textStroke: glyphStroke(authored, 4 / 3, look) }),
    customCss: appendVisualUICss(authored?.customCss, barCss(look)),
  }
}
