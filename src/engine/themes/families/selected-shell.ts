// The system pages of the selected-shell themes: text over the scene, at the left ("scene") or on a central axis.
import { deepEqual, ownValue } from '@engine/base/records'
import { readRecord } from '@engine/content/read'
import type {
  VisualUIDocument,
  VisualUIElement,
  VisualUIProps,
  VisualUIRect,
  VisualUIStyle,
} from '@engine/types/visual-ui'
import type { RectRow } from '@engine/ui/visual-ui/templates/trees/part'
import { isThemeBackdrop, TITLE_MENU_IDS } from '../data/document-tools'
import { GALGAME_DIALOGUE_FONT } from '../data/fonts'
import { EMPTY_BACKGROUND } from '../data/galgame-dialogue'
import { detectVisualUIThemePage, type ThemePageKind } from '../data/page-kind'
import { SELECTED_SHELL_THEME_RECIPES } from '../data/recipes'
import {
  SELECTED_SHELL_THEME_DESIGNS,
  type SelectedShellThemeId,
  type ShellComponentAppearance,
} from '../data/selected-shell-designs'
import type { ShellPalette } from '../data/shell-recipe'
import {
  baseElement,
  COLLECTION_TYPES,
  isTextDecoration,
  moveFromBase,
  SETTINGS_TITLE_IDS,
  settingsRow,
} from './base-page'
import { dress } from './element-patch'
import {
  CLEAR_CSS,
  cssBlock,
  dialogProps,
  dressControl,
  flatStyle,
  indentedCss,
  NO_CHOICE_IMAGES,
  quietCards,
  SHORT_TRANSITIONS,
} from './flat-look'
import { canvasScale, designRect } from './follow-canvas'
import { dressTrees } from './template-roles'

/** The page that the rules below give their lengths for. */
const DESIGN_WIDTH = 1440
/**
 * Heights and y follow the canvas height over 810, while x, widths and font sizes follow its width
 * over 1440. On 1920 by 1080 both factors are 4/3.
 */
const DESIGN_HEIGHT = 810

/**
 * The second rule repeats nowrap for the nested element that paints the text, where a style of its
 * own could otherwise still break the line.
 */
const ONE_LINE_CSS = 'white-space: nowrap; & [data-visual-ui-text-paint] { white-space: nowrap !important; }'

/**
 * On these pages the title and the close button get fixed places, and the axis adds a line below
 * them.
 */
const PAGES_WITH_HEADING: readonly ThemePageKind[] = ['save', 'settings', 'history', 'gallery']
/** These show the scene, so nothing covers it. */
const PAGES_OVER_THE_SCENE: readonly ThemePageKind[] = ['input', 'message', 'choice', 'paragraph']

/**
 * Line drawings of the default page. They are made transparent only where the default page of that
 * kind has them too.
 */
const LINE_IDS = ['title-accent', 'top-line', 'grid-overlay']

type Canvas = VisualUIDocument['canvas']

/** What the rules of one page need to know. */
interface SelectedPage {
  /**
   * Chooses the rules, and also the default page that place compares an element with.
   */
  kind: ThemePageKind
  themeId: SelectedShellThemeId
  palette: ShellPalette
  design: ShellComponentAppearance
  /**
   * When false, the scene composition applies, with its text at the left.
   */
  isAxis: boolean
  isElectric: boolean
  /** A length of the design page on this canvas. */
  size: (units: number) => number
  /** Where an element of the default page goes, except for the coordinates that its author changed. */
  place: (element: VisualUIElement, target: RectRow) => Partial<VisualUIRect> | undefined
  /**
   * The base style. Rules spread it first and then override single values, as the page title does
   * with its font size.
   */
  plain: VisualUIStyle
}

/**
 * Gathers colours, flags and measures once per page, so that the rules can share one object. The
 * functions size and place are bound to this canvas, so the result must not be used for a document
 * with another one.
 */
function selectedPage(kind: ThemePageKind, themeId: SelectedShellThemeId, canvas: Canvas): SelectedPage {
  const { width, height } = canvas
  const { palette } = SELECTED_SHELL_THEME_RECIPES[themeId]
  const design = SELECTED_SHELL_THEME_DESIGNS[themeId]
  // Multiplied before it is divided: stored pages hold the exact results.
  const size = (units: number) => (units * width) / DESIGN_WIDTH
  // Vertical counterpart of size: on a canvas 720 high, 630 becomes 630 * 720 / 810 = 560.
  const down = (units: number) => (units * height) / DESIGN_HEIGHT
  return {
    kind,
    themeId,
    palette,
    design,
    isAxis: design.composition === 'axis',
    isElectric: design.treatment === 'electric',
    size,
    // Callers pass design units and the scaling happens here. On 1920 by 1080 the target [114,
    // 350, 280, 45] reaches moveFromBase as about 152, 466.7, 373.3 and 60.
    place: (element, [x, y, w, h]) =>
      moveFromBase(element, kind, designRect(size(x), down(y), size(w), down(h)), canvasScale(canvas)),
    plain: { ...flatStyle(palette), fontSize: size(18), letterSpacing: 0.65 },
  }
}

/**
 * The page kind is detected once, from the elements as they came in, and then steers every rule.
 * The existing elements are dressed first, and the theme's own lines are appended after them.
 */
export function applySelectedSystemTheme(document: VisualUIDocument, themeId: SelectedShellThemeId): VisualUIDocument {
  const { canvas } = document
  const page = selectedPage(detectVisualUIThemePage(document.elements), themeId, canvas)
  const { palette } = page
  const elements = dressTrees(document.elements, { palette, page: (element) => pageElement(element, page) })
  // A line whose id is already among the roots is not added again, so theming a page twice does
  // not double it.
  const lines = designLines(page, canvas).filter(({ id }) => !elements.some((root) => root.id === id))
  return { ...document, elements: [...elements, ...lines] }
}

/**
 * Builds the lines that the themes add to a page: a header line for axis pages with a heading, and
 * a colour bar for electric ones, which the title page gets too. The result is empty where neither
 * applies.
 */
function designLines({ kind, palette, design, isAxis, isElectric }: SelectedPage, canvas: Canvas): VisualUIElement[] {
  const { width, height } = canvas
  // Clicks pass through, so a line cannot block a control that it crosses.
  const line = (id: string, rect: VisualUIRect, fill: string): VisualUIElement => ({
    id,
    type: 'rect',
    name: id,
    rect,
    style: { fill, borderWidth: 0, radius: 0, customCss: 'pointer-events: none;' },
  })
  const hasHeading = PAGES_WITH_HEADING.includes(kind)
  const lines: VisualUIElement[] = []
  if (isAxis && hasHeading) {
    // At 121 the line falls between the title, which ends at 48 + 46 = 94, and the tabs, which
    // start at 132.
    const y = (height * 121) / DESIGN_HEIGHT
    // 65 + 1310 = 1375 leaves the same margin of 65 on the right. The thickness stays 1 on every
    // canvas.
    const rect = { x: (width * 65) / DESIGN_WIDTH, y, w: (width * 1310) / DESIGN_WIDTH, h: 1 }
    lines.push(line('selected-theme-header-line', rect, palette.border))
  }
  if (isElectric && (hasHeading || kind === 'title')) {
    // Runs along the whole left edge; 14 becomes about 18.7 on a canvas 1920 wide.
    const rect = { x: 0, y: 0, w: (width * 14) / DESIGN_WIDTH, h: height }
    lines.push(line('selected-theme-color-spine', rect, design.selection))
  }
  return lines
}

/**
 * Dresses one element. Decorations, lines and backdrops return early. The others take the plain
 * look and then at most one rule for their page or type, which states only what differs. The order
 * of the tests matters, because the first match ends the search.
 */
function pageElement(element: VisualUIElement, page: SelectedPage): VisualUIElement {
  const { id, type } = element
  const { kind, palette, isAxis, isElectric, size, place, plain } = page

  const base = baseElement(kind, id)
  // A decoration is hidden only while its text equals the default. Once the author rewrites it, it
  // goes on to the ordinary rules and stays visible.
  if (base && isTextDecoration(id) && deepEqual(element.props?.text, base.props?.text)) {
    return dress(element, { style: { ...plain, opacity: 0, customCss: `${CLEAR_CSS} pointer-events: none;` } })
  }
  if (base && LINE_IDS.includes(id)) return dress(element, { style: { ...plain, opacity: 0 } })
  if (isThemeBackdrop(element)) {
    const isClear = PAGES_OVER_THE_SCENE.includes(kind)
    // The background stands after CLEAR_CSS, because the later of two equal declarations wins.
    const customCss = `${CLEAR_CSS} background: ${isClear ? 'transparent' : backdrop(page)}; pointer-events: none;`
    return dress(element, { style: { ...plain, opacity: isClear ? 0 : 100, customCss } })
  }
  // Dialogue layers and toolbars that get this far keep the style they came with, as the plain
  // look would overwrite it.
  if (type.startsWith('dialogue-') || type === 'toolbar') return element

  // Buttons take their hover and focus rules here, so the page rules below need not repeat them.
  const restyled = type === 'button' ? plainButton(element, page) : dress(element, { style: plain })
  if (PAGES_WITH_HEADING.includes(kind)) {
    if (id === 'title') {
      // The axis title is centred on the page: 400 + 640 / 2 = 720, half of 1440.
      return dress(restyled, {
        rect: place(element, isAxis ? [400, 48, 640, 46] : [64, 54, 600, 54]),
        style: {
          ...plain,
          fontSize: size(28),
          letterSpacing: isAxis ? 4 : 2.8,
          textAlign: isAxis ? 'center' : 'left',
          fontWeight: 500,
        },
      })
    }
    if (id === 'close-btn') {
      // The label sits in a flex box, where textAlign alone does not move it to the edge.
      const labelCss = `& > div { justify-content: ${isAxis ? 'flex-start' : 'flex-end'} !important; }`
      // customCss is a single string, so the button's own rules are repeated in front of the label
      // rule; otherwise this one would replace them.
      return dress(restyled, {
        rect: place(element, [isAxis ? 65 : 1240, 54, 134, 40]),
        style: {
          fontSize: size(14),
          textAlign: isAxis ? 'left' : 'right',
          customCss: `${restyled.style?.customCss} ${labelCss}`,
        },
      })
    }
  }
  if (kind === 'title') return titlePageElement(restyled, page)
  // Tested before the settings page, so that its tabs share one rule with the tabs of other pages.
  if (type === 'tabs') return tabs(restyled, page)
  if (kind === 'settings') return settingsPageElement(restyled, page)
  if (COLLECTION_TYPES.includes(type)) return collection(restyled, page)
  if (type === 'paragraph') return paragraph(restyled, page)
  if (type === 'input-dialog' || type === 'message-box') {
    // All four boxes are centred on 720, for example 395 + 650 / 2 and 380 + 680 / 2.
    const inputRect: RectRow = isAxis ? [395, 230, 650, 410] : [360, 230, 720, 410]
    const messageRect: RectRow = isAxis ? [410, 260, 620, 330] : [380, 260, 680, 330]
    // The suffix ed is an alpha of 237 / 255, about 93%. It presumes that the canvas colour is
    // written with six hex digits.
    return dress(restyled, {
      rect: place(element, type === 'input-dialog' ? inputRect : messageRect),
      style: {
        fill: `${palette.canvas}ed`,
        borderColor: palette.border,
        borderWidth: 1,
        customCss: `${CLEAR_CSS} border-top: ${isAxis ? 1 : isElectric ? 4 : 2}px solid ${palette.accent};`,
      },
      props: dialogProps(palette),
    })
  }
  // Whatever no rule has claimed keeps just the plain look.
  return kind === 'choice' ? choicePageElement(restyled, page) : restyled
}

function backdrop({ kind, palette: { canvas }, design, isAxis }: SelectedPage): string {
  if (kind === 'title') {
    // Repeated stops give hard edges. Counted from the bottom, the canvas colour covers the lowest
    // 32.1% and the top 21.85%, with the scene between them. On the design page the lower band
    // starts at y 550, so the menu row at 630 lies inside it.
    return isAxis
      ? `linear-gradient(0deg, ${canvas} 0%, ${canvas} 32.1%, transparent 32.1%, transparent 78.15%, ${canvas} 78.15%)`
      : design.titleWash
  }
  const needsGround = !isAxis && (kind === 'settings' || kind === 'history')
  // The first background listed is painted on top, so the wash lies over the canvas colour. The
  // suffix e6 makes that ground about 90% opaque (230 / 255).
  return needsGround ? `${design.sceneWash}, linear-gradient(${canvas}e6, ${canvas}e6)` : design.sceneWash
}

/**
 * A pressed button changes only its colours: an offset of 0 and a scale of 100 keep it in place
 * and at its size.
 */
function plainButton(element: VisualUIElement, { plain, palette, size }: SelectedPage): VisualUIElement {
  const { text, textMuted, accent, accentMuted } = palette
  return dress(element, {
    style: {
      ...plain,
      fontSize: size(17),
      color: textMuted,
      customCss: `${CLEAR_CSS} ${ONE_LINE_CSS} transition: color 140ms ease; &:hover { color: ${text}; background: ${accentMuted}; } &:focus-visible { outline: 2px solid ${accent}; outline-offset: 3px; }`,
    },
    props: {
      hoverFill: 'transparent',
      hoverColor: accent,
      pressedFill: accentMuted,
      pressedOffsetY: 0,
      pressedScale: 100,
      transitionMs: 140,
    },
  })
}

/** Along the bottom edge, or in a column at the left with a dash before each entry. */
function titlePageElement(element: VisualUIElement, page: SelectedPage): VisualUIElement {
  const { palette, design, isAxis, isElectric, size, place, plain } = page
  // The slot comes from the position in this list and not from the order in the document, so a
  // missing entry leaves its slot empty. Elements outside the menu give -1.
  const index = TITLE_MENU_IDS.indexOf(element.id)
  if (index >= 0) {
    const isFirst = index === 0
    // Only the first entry of an electric theme is filled, and its text colour has to change along
    // with the fill.
    const isSelected = isFirst && isElectric
    // On the axis a left border separates the entries, so the first one has none. Otherwise a dash
    // stands before each entry: 30 units long and opaque for the first, 16 units and 40% for the
    // rest.
    const mark = isAxis
      ? `border-left: ${isFirst ? 0 : 1}px solid ${palette.border};`
      : `&::before { content: ''; position: absolute; left: 0; top: 50%; width: ${size(isFirst ? 30 : 16)}px; height: 1px; background: currentColor; opacity: ${isFirst ? 1 : 0.4}; }`
    // Off the axis the hover rule reuses the dash and lengthens it from 16 to 30 units. Entries on
    // the axis have no dash, so they draw a line below themselves.
    const hoverMark = isAxis ? 'left: 40%; right: 40%; bottom: -12px;' : `left: 0; top: 50%; width: ${size(30)}px;`
    // The padding of 36 units keeps the label clear of the longest dash, which is 30.
    const rules = [
      `& > div { justify-content: ${isAxis ? 'center' : 'flex-start'} !important; padding-left: ${isAxis ? 0 : size(36)}px; }`,
      mark,
      `&:hover::${isAxis ? 'after' : 'before'} { content: ''; position: absolute; ${hoverMark} height: 1px; background: currentColor; }`,
      `&:focus-visible { outline: 2px solid ${palette.accent}; outline-offset: 4px; }`,
    ]
    // For index 2 the axis gives x 220 + 400 = 620, and the column gives y 350 + 114 = 464. The
    // step on the axis equals the entry's width, so the borders fall exactly between neighbours.
    return dress(element, {
      rect: place(element, isAxis ? [220 + 200 * index, 630, 200, 48] : [114, 350 + 57 * index, 280, 45]),
      style: {
        ...plain,
        fontSize: size(isAxis ? 19 : 20),
        fontWeight: isSelected ? 600 : 400,
        color: isSelected ? design.selectionText : palette.text,
        fill: isSelected ? design.selection : 'transparent',
        textAlign: isAxis ? 'center' : 'left',
        customCss: `${CLEAR_CSS} ${ONE_LINE_CSS}${indentedCss(rules, 8)}`,
      },
    })
  }
  if (element.id === 'copyright') {
    // The box ends at 1040 + 340 = 1380, and the text is aligned to that edge.
    return dress(element, {
      rect: place(element, [1040, 763, 340, 24]),
      style: { ...plain, fontSize: size(11), color: palette.textMuted, textAlign: 'right' },
    })
  }
  return element
}

function tabs(element: VisualUIElement, page: SelectedPage): VisualUIElement {
  const { kind, palette, design, isAxis, isElectric, size, place } = page
  // Only the settings page of the scene composition stacks its tabs in a column. The electric fill
  // depends on this too, so horizontal tabs stay transparent in every theme.
  const isVertical = kind === 'settings' && !isAxis
  const isFilled = isVertical && isElectric
  const fill = isFilled ? design.selection : 'transparent'
  const color = isFilled ? design.selectionText : palette.text
  const filledCss = isFilled ? `padding: ${size(20)}px; background: ${design.selection} !important;` : ''
  // These rules reach the inner parts of the control by their data attributes. They need
  // !important to win over styles set directly on those parts.
  const customCss = cssBlock(CLEAR_CSS, [
    `& [data-visual-ui-tabs-bar] { height: 100% !important; flex-direction: ${isVertical ? 'column' : 'row'}; justify-content: ${isAxis ? 'center' : 'flex-start'} !important; align-items: ${isVertical ? 'stretch' : 'center'} !important; border: none !important; gap: ${size(isVertical ? 18 : 28)}px !important; ${filledCss} }`,
    `& [data-visual-ui-tabs-bar] > div { flex: ${isVertical ? '0 0 64px' : '0 0 auto'} !important; height: ${size(isVertical ? 50 : 40)}px !important; justify-content: flex-start !important; white-space: nowrap; }`,
    "& [data-visual-ui-control-text='tabs-label'] { padding: 0 !important; }",
    '& [data-visual-ui-tabs-glow], & [data-visual-ui-tabs-content] { display: none; }',
  ])
  // The rect's height and barHeight belong together, 270 for the column and 46 for the row, so a
  // change to one needs the other.
  return dress(element, {
    rect: place(element, isVertical ? [86, 209, 270, 270] : isAxis ? [300, 132, 840, 46] : [86, 132, 590, 46]),
    style: { fill, color, fontSize: size(isVertical ? 23 : 16), customCss },
    props: {
      barHeight: size(isVertical ? 270 : 46),
      activeFontWeight: 500,
      containerBorderColor: 'transparent',
      barBorderColor: 'transparent',
      barFill: fill,
      contentFill: 'transparent',
      inactiveColor: isFilled ? '#ffffffcc' : palette.textMuted,
      hoverColor: color,
      indicatorFill: isFilled ? design.selectionText : palette.accent,
      indicatorHeight: 2,
      indicatorRadius: 0,
      indicatorInset: 0,
      hoverOffsetY: 0,
      tabImage: '',
      tabActiveImage: '',
    },
  })
}

const SETTINGS_CARD_IDS = ['vol-card', 'text-card', 'display-card']
const MERGED_CARD_IDS = ['language-card', 'voice-card']

/**
 * The order runs from single ids to rows: cards, headings and buttons return early, then an
 * element that belongs to a row is placed. Sliders and other controls get their look last, whether
 * they are in a row or not.
 */
function settingsPageElement(element: VisualUIElement, page: SelectedPage): VisualUIElement {
  const { id, type, events } = element
  const { palette, isAxis, size, place, plain } = page
  // Hidden and not removed, so the elements stay in the document.
  if (MERGED_CARD_IDS.includes(id)) return dress(element, { hidden: true })
  // A card with events is left to the later rules, because the style given here would switch off
  // its clicks.
  if (SETTINGS_CARD_IDS.includes(id) && type === 'rect' && !events) {
    return dress(element, {
      rect: place(element, isAxis ? [151, 230, 1138, 350] : [480, 280, 790, 390]),
      style: { customCss: `${CLEAR_CSS} pointer-events: none;` },
    })
  }
  if (SETTINGS_TITLE_IDS.includes(id)) {
    // The heading ends above the first row: 239 + 47 = 286 against 330 on the axis, and 209 + 46 =
    // 255 against 300 otherwise. All section titles share this one rect.
    return dress(element, {
      rect: place(element, isAxis ? [162, 239, 1116, 47] : [480, 209, 790, 46]),
      style: { ...plain, fontSize: size(21), customCss: `${CLEAR_CSS} border-bottom: 1px solid ${palette.border};` },
    })
  }
  const button = settingsButtonPlace(id, isAxis)
  if (button) return dress(element, { rect: place(element, button) })

  // A negative row means that the element belongs to none; it then keeps its place and font size.
  const row = settingsRow(id)
  const inRow =
    row < 0
      ? element
      : dress(element, {
          rect: place(element, settingsRowPlace(type, row, isAxis)),
          style: { fontSize: size(17), letterSpacing: 0.3 },
        })
  return type === 'slider' ? dress(inRow, sliderLook(page)) : dressControl(inRow, palette)
}

function settingsButtonPlace(id: string, isAxis: boolean): RectRow | undefined {
  // Below the card in both compositions: it ends at 230 + 350 = 580 on the axis and at 280 + 390 =
  // 670 otherwise.
  const y = isAxis ? 668 : 716
  switch (id) {
    case 'reset-btn':
      return [isAxis ? 162 : 480, y, 170, 44]
    case 'button-mrvvgpma-1':
      return [960, y, 130, 44]
    case 'button-mrvvhi2h-2':
      return [1110, y, 235, 44]
    default:
      return undefined
  }
}

/** The axis has two columns of two rows. */
function settingsRowPlace(type: string, row: number, isAxis: boolean): RectRow {
  // On the axis rows 0 and 1 fill the left column and rows 2 and 3 the right one: row 3 lands at x
  // 162 + 610 = 772 and y 330 + 126 = 456. In the single column row 3 stands at y 300 + 282 = 582.
  const left = isAxis ? 162 + 610 * Math.floor(row / 2) : 480
  const y = isAxis ? 330 + 126 * (row % 2) : 300 + 94 * row
  // Labels start the row. Controls begin 145 or 214 units further right, which leaves a gap of 8
  // after a label of 137, or 19 after one of 195.
  if (type === 'text') return [left, y, isAxis ? 137 : 195, 45]
  // The slider is the widest control. On the axis it ends at 162 + 145 + 370 = 677, before the
  // second column at 772.
  const width = type === 'slider' ? (isAxis ? 370 : 574) : type === 'select' ? 340 : 72
  return [left + (isAxis ? 145 : 214), y, width, 45]
}

/**
 * Returns a patch and not an element, so that the caller can lay it over one already placed in its
 * row. The thumb grows with the canvas, while the track stays 2 thick.
 */
function sliderLook({ palette, size }: SelectedPage): { style: VisualUIStyle; props: VisualUIProps } {
  return {
    style: { fill: palette.border, color: palette.textMuted },
    props: {
      trackHeight: 2,
      trackRadius: 0,
      thumbSize: size(10),
      thumbFill: palette.accent,
      thumbRingWidth: 0,
      thumbShadow: 'none',
      valueFontFamily: GALGAME_DIALOGUE_FONT,
      valueFontScale: 0.85,
    },
  }
}

/** By type, for the axis and for the scene composition. */
const COLLECTION_RECTS: Readonly<Record<string, { axis: RectRow; scene: RectRow }>> = {
  'save-grid': { axis: [151, 136, 1138, 608], scene: [86, 143, 1290, 621] },
  'cg-gallery': { axis: [62, 180, 1316, 560], scene: [86, 185, 1290, 565] },
  'history-list': { axis: [229, 171, 982, 541], scene: [266, 173, 1007, 537] },
  'music-gallery': { axis: [151, 202, 1138, 550], scene: [360, 202, 1016, 550] },
  'fragment-gallery': { axis: [151, 202, 1138, 550], scene: [360, 202, 1016, 550] },
}

function collection(element: VisualUIElement, page: SelectedPage): VisualUIElement {
  const { type } = element
  const { themeId, palette, design, isAxis, size, place } = page
  const { surface, accent, accentMuted, border, textMuted } = palette
  // The music and fragment galleries draw their cards in these colours.
  const cardCss = `--selected-shell-card-fill: ${surface}e6; --selected-shell-card-active-fill: ${accentMuted}; --selected-shell-card-border: ${border}; --selected-shell-card-active-border: ${accent};`
  // The history-list selectors match nothing in the other types, so they need no condition.
  const customCss = cssBlock(CLEAR_CSS, [
    type === 'music-gallery' || type === 'fragment-gallery' ? cardCss : '',
    "& [data-visual-ui-smart='history-list'] { box-shadow: none !important; backdrop-filter: none !important; }",
    "& [data-visual-ui-smart='history-list'] > [aria-hidden] { display: none; }",
    "& [data-visual-ui-smart='history-list'] > div:nth-child(2) { padding: 0 !important; }",
    `& [data-visual-ui-text-role='empty'], & [data-visual-ui-text-role='emptyMark'] { color: ${textMuted} !important; letter-spacing: 0; }`,
    '& button { box-shadow: none; }',
  ])
  // A type without an entry gives undefined, and the element then gets no new rect.
  const target = ownValue(COLLECTION_RECTS, type)?.[design.composition]
  // Only these two types are told the presentation and the theme. For the others the spread of
  // false adds no props.
  const hasOwnLayout = type === 'save-grid' || type === 'cg-gallery'
  return dress(element, {
    rect: target && place(element, target),
    style: { customCss },
    props: {
      ...quietCards(accent),
      ...SHORT_TRANSITIONS,
      gap: size(type === 'history-list' ? 22 : 24),
      ...(hasOwnLayout && { shellPresentation: isAxis ? 'axis-grid' : 'scene-focus', shellThemeId: themeId }),
    },
  })
}

function paragraph(element: VisualUIElement, { design, isAxis, size, place }: SelectedPage): VisualUIElement {
  // Used for the text and again for its read state, so that both keep the same outline.
  const textStroke = { width: 2, color: design.glyphEdge, mode: 'outer' }
  const padding = size(24)
  // The backdrop gives way to a gradient that starts about 72% opaque (b8 is 184 / 255) and fades
  // out. The stored readStyle is spread first, so that only its outline and shadows are replaced.
  return dress(element, {
    rect: place(element, isAxis ? [280, 170, 880, 540] : [210, 170, 900, 540]),
    style: { color: design.glyphFill, fontSize: size(27), textStroke },
    props: {
      ...EMPTY_BACKGROUND,
      linearGradient: { enabled: true, angle: 0, startColor: '#122028b8', endColor: 'transparent' },
      backdropColor: 'transparent',
      backdropOpacity: 0,
      lineHeight: 1.9,
      gap: size(28),
      inactiveColor: '#cbd9d6',
      textPadding: { top: 0, right: padding, bottom: padding, left: padding },
      textShadows: [],
      readStyle: { ...readRecord(element.props?.readStyle), textStroke, textShadows: [] },
    },
  })
}

/**
 * Gives every element of the page the larger text first, then adds what its type needs. The item
 * carries the fills for hovering and pressing, while text and number carry the matching colours,
 * so these states have to be changed together.
 */
function choicePageElement(element: VisualUIElement, page: SelectedPage): VisualUIElement {
  const { palette, isElectric, size, plain } = page
  const { canvas, surface, border, text, textMuted, accent, accentMuted } = palette
  const restyled = dress(element, { style: { ...plain, fontSize: size(23) } })
  switch (element.type) {
    case 'choice-list':
      return dress(restyled, { props: { gap: size(20), bgImage: '' } })
    case 'choice-item':
      // The suffix dc makes the fill about 86% opaque (220 / 255), and b8 makes a disabled one
      // about 72%. Both presume colours of six hex digits.
      return dress(restyled, {
        style: {
          fill: `${canvas}dc`,
          borderColor: border,
          borderWidth: 1,
          customCss: `${CLEAR_CSS} border-left: ${isElectric ? 4 : 1}px solid ${accent};`,
        },
        props: {
          ...NO_CHOICE_IMAGES,
          hoverFill: surface,
          pressedFill: accentMuted,
          disabledFill: `${surface}b8`,
          focusColor: accent,
        },
      })
    case 'choice-indicator':
      return dress(restyled, { props: { glow: 0 } })
    // Number and text share one set of colours, so they change together when the item is hovered
    // or pressed.
    case 'choice-text':
    case 'choice-number':
      return dress(restyled, {
        props: { hoverColor: accent, pressedColor: text, disabledColor: textMuted, lineHeight: 1.8 },
      })
    default:
      return restyled
  }
}
