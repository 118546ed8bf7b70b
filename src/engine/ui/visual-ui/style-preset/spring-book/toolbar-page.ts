/*
 * Turns the toolbar of a document into a paper bar of 1280 by 68 at the lower edge of the page. If
 * the toolbar element is marked as a backdrop, the separate parts that name it as their origin are
 * scaled and moved along with it. Otherwise it is dressed as one component, with fixed layout
 * props and the current content unless the author edited the stored one.
 */
import { readText } from '@engine/content/read'
import { SPRING_BOOK_PROJECT_PRESET_DIR } from '@engine/themes/data/spring-book-assets'
import type { VisualUIDocument, VisualUIElement, VisualUIRect } from '@engine/types/visual-ui'
import { visualUISubTemplateKind, visualUISubTemplateRole } from '../../document/template-markers'
import { SPRING_BOOK_FONT_SANS } from '../../styles/font-stacks'
import { applyElementPatches, type ElementPatch } from './elements'
import { createSpringBookVisualUISubTemplateContainer } from './sub-templates'
import { isUnmodifiedLegacySpringBookToolbarTemplate, SPRING_BOOK_TOOLBAR_SIZE } from './toolbar-template'

const TOOLBAR_ID = 'toolbar'
const CONTENT_KIND = 'toolbar-content'
const ACCENT = '#df776a'
/** Also recognises a mark that has the rule already. */
const ONE_LINE_RULE = '[data-visual-ui-text-paint] { white-space: nowrap !important; }'

const { width, height } = SPRING_BOOK_TOOLBAR_SIZE
/** A tab of paper that rises from the lower edge of the screen. */
const BAR_RECT: VisualUIRect = { x: 320, y: 1012, w: width, h: height }
/**
 * The rect ends at 1012 + 68 = 1080, the lower edge of a 1920 by 1080 page, and leaves 320 free on
 * either side. That is why the custom CSS removes the lower border and rounds the upper corners
 * only.
 */
const BAR: ElementPatch = {
  rect: BAR_RECT,
  style: {
    fill: 'rgba(249,245,237,.98)',
    color: '#586267',
    borderColor: 'rgba(168,151,131,.38)',
    borderWidth: 1,
    radius: 24,
    backdropBlur: 12,
    fontFamily: SPRING_BOOK_FONT_SANS,
    fontSize: 15,
    fontWeight: 400,
    letterSpacing: 1.25,
    customCss: [
      'border-bottom: 0; border-radius: 24px 24px 0 0;',
      'background: repeating-linear-gradient(2deg, rgba(127,112,93,.018) 0 1px, transparent 1px 5px), linear-gradient(180deg, rgba(255,253,248,.98), rgba(246,240,230,.98));',
      'box-shadow: 0 -8px 24px rgba(62,57,49,.12), inset 0 1px rgba(255,255,255,.92);',
    ].join(' '),
  },
}
/**
 * Only the single component gets these props; moveParts applies BAR alone, because separate parts
 * have places of their own.
 */
const COMPONENT_PROPS = {
  direction: 'horizontal',
  align: 'center',
  gap: 0,
  showLabels: true,
  accentColor: ACCENT,
  showFill: true,
}

/** The toolbar is one component, or a backdrop with separate parts that name it as their origin. */
export function springBookToolbar(document: VisualUIDocument): VisualUIDocument {
  const backdrop = document.elements.find(({ id, props }) => id === TOOLBAR_ID && props?.toolbarBackdrop === true)
  return {
    ...document,
    elements: backdrop ? moveParts(document.elements, backdrop) : dressComponent(document.elements),
  }
}

function dressComponent(elements: readonly VisualUIElement[]): VisualUIElement[] {
  return applyElementPatches(elements, { [TOOLBAR_ID]: { ...BAR, props: COMPONENT_PROPS } }).map((element) =>
    element.id === TOOLBAR_ID ? withCurrentContent(element) : element,
  )
}

/**
 * Without any content of this kind, a new one is added after the stored children. Content that is
 * still as generated is replaced in its place, and edited content stays.
 */
function withCurrentContent(toolbar: VisualUIElement): VisualUIElement {
  // Called anew for each use: generated content has ids of its own, and one shared container could
  // put the same ids into the tree twice.
  const create = () =>
    createSpringBookVisualUISubTemplateContainer(TOOLBAR_ID, CONTENT_KIND, SPRING_BOOK_PROJECT_PRESET_DIR)
  const stored = toolbar.children ?? []
  if (!stored.some((child) => visualUISubTemplateKind(child) === CONTENT_KIND)) {
    return { ...toolbar, children: [...stored, create()] }
  }
  const children = stored.map((child) => (isUnmodifiedLegacySpringBookToolbarTemplate(child) ? create() : child))
  return { ...toolbar, children }
}

/**
 * The backdrop's old rect is the reference for every part and is read from the unpatched element.
 * With a backdrop at x 160 and 1600 wide, the scale is 0.8, and a part at x 560 lands at 320 +
 * (560 - 160) * 0.8 = 640.
 */
function moveParts(elements: readonly VisualUIElement[], backdrop: VisualUIElement): VisualUIElement[] {
  const { x, y, w, h } = backdrop.rect
  // The lower bound of 1 keeps a backdrop without width or height from causing a division by zero.
  const scale = { x: BAR_RECT.w / Math.max(1, w), y: BAR_RECT.h / Math.max(1, h) }
  return applyElementPatches(elements, { [TOOLBAR_ID]: BAR }).map((part) => {
    if (part.id === TOOLBAR_ID || part.props?.toolbarOriginId !== TOOLBAR_ID) return part
    const scaled = scaleTree(part, scale)
    // scaleTree scales from the origin, which suits children, as their rects are relative to the
    // parent. The part itself lies on the page, so its x and y are computed again from the
    // distance to the old backdrop, while its scaled width and height stay.
    return withOneLineMark({
      ...scaled,
      rect: {
        ...scaled.rect,
        x: BAR_RECT.x + (part.rect.x - x) * scale.x,
        y: BAR_RECT.y + (part.rect.y - y) * scale.y,
      },
      ...(part.props.toolbarStandalone === true && { props: { ...part.props, accentColor: ACCENT } }),
    })
  })
}

/**
 * Only the rects change, at every depth; font sizes, radii and other styles keep their values.
 */
function scaleTree(element: VisualUIElement, scale: { x: number; y: number }): VisualUIElement {
  const { x, y, w, h } = element.rect
  const children = element.children?.map((child) => scaleTree(child, scale))
  return {
    ...element,
    rect: { x: x * scale.x, y: y * scale.y, w: w * scale.x, h: h * scale.y },
    ...(children && { children }),
  }
}

/** The marks of the quick buttons have two letters, which would break apart in a narrow box. */
function withOneLineMark(button: VisualUIElement): VisualUIElement {
  const { props, children } = button
  if (!children || (props?.toolbarAction !== 'quickSave' && props?.toolbarAction !== 'quickLoad')) return button
  return {
    ...button,
    children: children.map((child) => {
      const css = readText(child.style?.customCss)
      // The test for the rule keeps a second run from appending it again.
      if (visualUISubTemplateRole(child) !== 'toolbar-icon' || css.includes(ONE_LINE_RULE)) return child
      // The filter drops an empty first piece, so an icon without CSS of its own gets the rule
      // alone.
      return { ...child, style: { ...child.style, customCss: [css, `& ${ONE_LINE_RULE}`].filter(Boolean).join(' ') } }
    }),
  }
}
