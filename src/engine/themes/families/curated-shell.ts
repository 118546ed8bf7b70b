// The paper-craft themes: ink on paper, laid out in the areas that each design gives.
import { readRecord, readText } from '@engine/content/read'
import type { VisualUIDocument, VisualUIElement, VisualUIRect, VisualUIStyle } from '@engine/types/visual-ui'
import { EMPTY_DECORATION } from '@engine/ui/visual-ui/document/dialogue-layers'
import { visualUISubTemplateRole } from '@engine/ui/visual-ui/document/template-markers'
import {
  CURATED_SHELL_DESIGNS,
  CURATED_SHELL_RECIPES,
  type CuratedArea,
  type CuratedShellDesign,
  type CuratedShellThemeId,
  curatedAssetPath,
} from '../data/curated-shell-designs'
import { isThemeBackdrop, TITLE_MENU_IDS } from '../data/document-tools'
import { GALGAME_DIALOGUE_FONT } from '../data/fonts'
import { detectVisualUIThemePage, type ThemePageKind } from '../data/page-kind'
import type { ShellPalette } from '../data/shell-recipe'
import { COLLECTION_TYPES, isTextDecoration, SETTINGS_TITLE_IDS, settingsRow } from './base-page'
import { dress, type ElementPatch } from './element-patch'
import {
  BARE_BOX,
  dialogProps,
  NO_CHOICE_IMAGES,
  PLAIN_GLYPHS,
  quietCards,
  selectLook,
  switchColors,
} from './flat-look'
import { designRect } from './follow-canvas'
import { dressTrees, type TemplateContext } from './template-roles'

/** The page that the designs give their areas for. */
const DESIGN_WIDTH = 1440
/**
 * Together with DESIGN_WIDTH this gives the two scales: a canvas of 1920 by 1080 stretches design
 * units by 4/3 in both directions, while one of 1920 by 1200 stretches them by 4/3 across and
 * about 1.48 down.
 */
const DESIGN_HEIGHT = 810

/**
 * Goes at the front of the custom CSS strings, so that declarations written after it, such as a
 * border or an outline, add to a cleared box.
 */
const CLEAR_CSS = 'box-shadow:none; text-shadow:none; filter:none; background-image:none;'
/**
 * The nested rule is needed because a white-space set directly on the text layer would beat the
 * value it inherits from the element.
 */
const ONE_LINE_CSS = 'white-space:nowrap; & [data-visual-ui-text-paint] { white-space:nowrap !important; }'
/**
 * For elements that are only a ground or are made invisible: without pointer-events:none they
 * could still catch clicks meant for what lies beneath them.
 */
const UNTOUCHABLE_CSS = `${CLEAR_CSS} pointer-events:none;`

/**
 * Spread before a rule's own props, so that a rule can clear all frame art and then set its own,
 * as the dialogue frame does with backgroundImage.
 */
const EMPTY_FRAME = {
  backgroundImage: '',
  linearGradient: { enabled: false, angle: 180, startColor: 'transparent', endColor: 'transparent' },
  frameDecoration: EMPTY_DECORATION,
}

/**
 * These pages get a solid backdrop, centre anchors and the paper picture. On pages of other kinds
 * the backdrop turns transparent and nothing is inserted.
 */
const SYSTEM_PAGES: readonly ThemePageKind[] = ['save', 'settings', 'gallery', 'history']

/** What the rules of one page need to know. */
interface CuratedPage {
  kind: ThemePageKind
  themeId: CuratedShellThemeId
  details: CuratedDetails
  isSystem: boolean
  design: CuratedShellDesign
  palette: ShellPalette
  /** A length of the design page on this canvas. */
  size: (units: number) => number
  /**
   * Takes x, y, width and height in design units. x and width scale with the canvas width, y and
   * height with its height, so an area keeps its share of the page on a canvas of another ratio.
   */
  place: (...area: CuratedArea) => VisualUIRect
  /** The text style that every rule starts from. */
  plain: VisualUIStyle
  /**
   * Already holds the clearing and one-line rules, so a rule that uses it adds only what is its
   * own.
   */
  buttonCss: string
}

/** Where the two designs part ways. Lengths are units of the design page. */
interface CuratedDetails {
  backdrop: string
  /** The lines around a panel. */
  edgeCss: string
  /** The picture of the dialogue frame holds several bands; this cuts the one for the box. */
  frameCut: string
  nameAlign: 'left' | 'center'
  headingSize: number
  menuLeft: number
  /**
   * Distance between the tops of two neighbouring settings rows; it goes through place, so it
   * follows the canvas height.
   */
  settingsRowStep: number
  sliderTrack: number
  sliderThumb: number
  /** Whether the design's surface is the whole page, and not a book that lies on it. */
  coversPage: boolean
}

const { travel, weave } = CURATED_SHELL_DESIGNS

/**
 * The percentages in frameCut depend on the picture's proportions. For travel the picture is drawn
 * 5.18 times as high as the box, so the box shows about 19% of it; the position shifts it by
 * 0.60079 × 418.182 = 251% of the box height, so the band starts about 48.5% down the picture. For
 * weave about 60% shows, starting near 19.6%. A new picture needs new numbers here.
 */
const DETAILS: Readonly<Record<CuratedShellThemeId, CuratedDetails>> = {
  travel: {
    backdrop: '#c8cec3',
    edgeCss: `border-top:1px solid ${travel.line}; border-bottom:1px solid ${travel.line};`,
    frameCut: 'background-size:100% 518.182% !important; background-position:0 60.079% !important;',
    nameAlign: 'center',
    headingSize: 29,
    menuLeft: 96,
    settingsRowStep: 67,
    sliderTrack: 2,
    sliderThumb: 14,
    coversPage: false,
  },
  weave: {
    backdrop: weave.paper,
    edgeCss: `border-radius:18px 8px; outline:1px dashed ${weave.accent}; outline-offset:-7px;`,
    frameCut: 'background-size:100% 167.593% !important; background-position:0 48.63% !important;',
    nameAlign: 'left',
    headingSize: 34,
    menuLeft: 108,
    settingsRowStep: 88,
    sliderTrack: 4,
    sliderThumb: 19,
    coversPage: true,
  },
}

/**
 * Works out once per document what the rules share, so that they hold no canvas arithmetic of
 * their own. Font sizes and gaps go through size and so follow the width alone, even where the
 * boxes are stretched in height.
 */
function curatedPage(
  kind: ThemePageKind,
  themeId: CuratedShellThemeId,
  { width, height }: VisualUIDocument['canvas'],
): CuratedPage {
  const design = CURATED_SHELL_DESIGNS[themeId]
  const { ink, accent, wash } = design
  const details = DETAILS[themeId]
  // The scale is rounded first, then used: stored pages hold the exact results.
  const scale = width / DESIGN_WIDTH
  const size = (units: number) => units * scale
  // Multiplies before it divides, the other way round from size. Rewriting either into the other's
  // form can change the last digits of a result.
  const down = (units: number) => (units * height) / DESIGN_HEIGHT
  return {
    kind,
    themeId,
    details,
    isSystem: SYSTEM_PAGES.includes(kind),
    design,
    palette: CURATED_SHELL_RECIPES[themeId].palette,
    size,
    place: (x, y, w, h) => designRect(size(x), down(y), size(w), down(h)),
    plain: {
      ...BARE_BOX,
      ...PLAIN_GLYPHS,
      color: ink,
      fontFamily: GALGAME_DIALOGUE_FONT,
      fontSize: size(18),
      fontWeight: 500,
      letterSpacing: 0.3,
      borderColor: 'transparent',
      rotation: 0,
      customCss: CLEAR_CSS,
    },
    buttonCss: `${CLEAR_CSS} ${ONE_LINE_CSS} &:hover:not(:disabled){background:${wash};} &:focus-visible{outline:2px solid ${accent};outline-offset:2px;}`,
  }
}

/**
 * Finds the kind of page, dresses page elements and template elements by separate paths, and on
 * system pages slips the paper in at the end. The result is a new document object that takes over
 * the fields other than elements.
 */
export function applyCuratedShellTheme(document: VisualUIDocument, themeId: CuratedShellThemeId): VisualUIDocument {
  // The kind is read from the elements as they came, before a rule has hidden or moved one of
  // them.
  const page = curatedPage(detectVisualUIThemePage(document.elements), themeId, document.canvas)
  const elements = dressTrees(document.elements, {
    palette: page.palette,
    page: (element) => anchored(pageElement(element, page), page),
    // Template elements do not pass through PAGE_RULES. The centre anchor is added to them only
    // when dressTrees does not report them as inherited.
    template: (element, context, inherited) => {
      const dressed = templateElement(element, context, page)
      return inherited ? dressed : anchored(dressed, page)
    },
  })
  // The paper goes in after the dressing, so the rules of this pass do not lay the plain style
  // over it.
  return { ...document, elements: page.isSystem ? withMaterial(elements, page) : elements }
}

/** The picture behind a system page scales as one, so everything on it keeps its place towards the centre. */
function anchored(element: VisualUIElement, { isSystem }: CuratedPage): VisualUIElement {
  return isSystem ? { ...element, anchor: 'c' } : element
}

/**
 * The cases are tried in order and the first that fits decides. An element that fits none is
 * returned as it came.
 */
function templateElement(element: VisualUIElement, { kind }: TemplateContext, page: CuratedPage): VisualUIElement {
  const { design, details } = page
  const role = visualUISubTemplateRole(element) ?? ''
  if (role === 'surface' && (kind === 'input-content' || kind === 'message-content')) {
    // The two digits after the colour are its alpha: f2 is 242 of 255, about 95% opaque. This
    // works only while paper is a six-digit hex colour, which holds for the other suffixes in
    // these rules too.
    return dress(element, { style: { fill: `${design.paper}f2`, customCss: `${CLEAR_CSS} ${details.edgeCss}` } })
  }
  // The role has to end in "background" and name one of the three words somewhere before it:
  // "track-row-background" fits, "background-track" does not.
  if (/(?:history|track|fragment).*background$/.test(role)) {
    const line = `border-bottom:1px ${design.lineStyle} ${design.line};`
    return dress(element, { style: { customCss: `${CLEAR_CSS} ${line}` } })
  }
  if (element.type !== 'button') return element
  // Unlike the page rules, this keeps the button's own CSS and appends to it. Coming last, the
  // one-line rule wins over an earlier white-space of equal weight.
  return dress(element, {
    style: { customCss: `${readText(element.style?.customCss)} ${ONE_LINE_CSS}`, textShadows: [] },
  })
}

/**
 * The backdrop leaves early, so neither the dialogue layers nor the page rules can touch it. Other
 * elements start from the plain style, and what follows is laid over that.
 */
function pageElement(element: VisualUIElement, page: CuratedPage): VisualUIElement {
  const { kind, plain, isSystem, details } = page
  if (isThemeBackdrop(element)) {
    const look = isSystem ? { fill: details.backdrop, opacity: 100 } : { fill: 'transparent', opacity: 0 }
    return dress(element, { style: { ...plain, ...look, customCss: UNTOUCHABLE_CSS } })
  }
  const inked = dress(element, { style: plain })
  // A dialogue page takes a single patch chosen by type. Rules that go by id, such as the one for
  // the heading, do not run there.
  if (kind === 'dialogue') return dress(inked, dialogueLayer(element, page))
  // Each rule is handed the original element and not the dressed one, so it reads the author's
  // props and cannot see what an earlier rule set. A rule that returns undefined adds nothing.
  return PAGE_RULES.reduce((dressed, rule) => dress(dressed, rule(element, page) ?? {}), inked)
}

/**
 * Chooses by element type alone. A type without a case gets an empty patch and so keeps just the
 * plain style.
 */
function dialogueLayer({ type }: VisualUIElement, page: CuratedPage): ElementPatch {
  const { plain, design, details, size, place } = page
  const { accent, frame, nameArea, textArea } = design
  const noGlyphEffects = { textShadows: [], textStroke: { width: 0 } }
  switch (type) {
    case 'dialogue-frame': {
      const { frameCut } = details
      // CLEAR_CSS is spelled out here without background-image:none, which would work against the
      // picture set in the props. The cut is given twice, for the element itself and for the
      // nested layer marked as the frame.
      const customCss = `box-shadow:none; text-shadow:none; filter:none; ${frameCut} & [data-visual-ui-dialogue-layer='frame'] { ${frameCut} }`
      return {
        rect: place(...frame),
        style: { ...plain, opacity: 88, customCss },
        props: {
          ...EMPTY_FRAME,
          backgroundImage: curatedAssetPath(design.dialogue ?? design.surface),
          backgroundImageFit: 'stretch',
          backgroundImagePosition: 'center',
          backgroundImageRepeat: 'no-repeat',
        },
      }
    }
    case 'dialogue-text':
      return {
        rect: place(...textArea),
        style: { ...plain, fontSize: size(26) },
        props: { lineHeight: 1.65, ...noGlyphEffects },
      }
    case 'dialogue-name':
      return {
        rect: place(...nameArea),
        style: {
          ...plain,
          fontSize: size(20),
          fontWeight: 600,
          textAlign: details.nameAlign,
          customCss: `${CLEAR_CSS} ${ONE_LINE_CSS}`,
        },
        props: { ...EMPTY_FRAME, lineHeight: 1.4, ...noGlyphEffects },
      }
    // The cursor sits just outside the lower right corner of the text area. If that area ended at
    // x 1200 and y 700, the cursor would start at 1212 and 680 and end 4 units above the area's
    // bottom. The auto variant shares the colour and the stillness, and differs in shape.
    case 'dialogue-wait-cursor': {
      const still = { source: 'builtin', imageAsset: '', accentColor: accent, animation: 'none' }
      const [x, y, w, h] = textArea
      return {
        rect: place(x + w + 12, y + h - 20, 16, 16),
        props: {
          ...still,
          shape: 'chevron',
          placement: 'text-end',
          textEndOffsetX: 12,
          textEndSize: 16,
          auto: { ...still, shape: 'dot', color: accent, glowBlur: 0, textShadows: [] },
        },
      }
    }
    default:
      return {}
  }
}

/**
 * Undefined means that the rule does not concern the element. The rules are function declarations
 * and thus hoisted, which lets the list below name them ahead of their code; as const arrow
 * functions they would fail when the module loads.
 */
type PageRule = (element: VisualUIElement, page: CuratedPage) => ElementPatch | undefined

/** Each is laid over the ones before it. */
const PAGE_RULES: readonly PageRule[] = [
  decoration,
  heading,
  button,
  titleMenu,
  tabs,
  collection,
  settings,
  dialog,
  choice,
  paragraph,
]

/** Hidden even with a text of the author's: the designs have no room for it. */
function decoration({ id }: VisualUIElement): ElementPatch | undefined {
  if (!isTextDecoration(id) && id !== 'grid-overlay' && id !== 'top-line') return undefined
  // The element stays in the document with opacity 0, unlike the settings cards, which are marked
  // hidden.
  return { style: { opacity: 0, customCss: UNTOUCHABLE_CSS } }
}

function heading({ id }: VisualUIElement, { plain, design, details, size, place }: CuratedPage) {
  const [x, y, w] = design.content
  // A line one unit high, 9 units above the content area and as wide as it.
  if (id === 'title-accent') return { rect: place(x, y - 9, w, 1), style: { ...plain, fill: design.line } }
  if (id !== 'title') return undefined
  return {
    rect: place(...design.heading),
    style: {
      ...plain,
      fontSize: size(details.headingSize),
      fontWeight: 600,
      textAlign: 'left',
      customCss: `${CLEAR_CSS} ${ONE_LINE_CSS}`,
    },
  }
}

function button({ id, type }: VisualUIElement, { plain, design, buttonCss, place }: CuratedPage) {
  // Found by id whatever its type, and moved to the design's corner for it. Other buttons get the
  // CSS here and keep their place unless a later rule moves them.
  if (id === 'close-btn') return { rect: place(...design.closeArea), style: { ...plain, customCss: buttonCss } }
  return type === 'button' ? { style: { customCss: buttonCss } } : undefined
}

function titleMenu({ id, type }: VisualUIElement, page: CuratedPage): ElementPatch | undefined {
  const { kind, plain, design, details, buttonCss, size, place } = page
  // The slot comes from the position in TITLE_MENU_IDS, not from a count of the buttons present,
  // so a button that the page lacks leaves its slot empty. An id outside the list gives -1 and is
  // left alone.
  const index = TITLE_MENU_IDS.indexOf(id)
  if (kind !== 'title' || type !== 'button' || index < 0) return undefined
  // The tops are 350, 414, 478 and so on; with a height of 48, that leaves 16 units between two
  // buttons.
  return {
    rect: place(details.menuLeft, 350 + 64 * index, 360, 48),
    style: {
      ...plain,
      fill: `${design.paper}d9`,
      fontSize: size(25),
      textAlign: 'left',
      customCss: `${buttonCss} ${details.edgeCss}`,
    },
  }
}

function tabs({ type }: VisualUIElement, { plain, design, size, place }: CuratedPage): ElementPatch | undefined {
  if (type !== 'tabs') return undefined
  const [x, y, w] = design.content
  // The row is 32 high and normally ends 11 units above the content: content at y 150 puts it at
  // 107. Content that starts high is held back by the 60, so y 90 gives 60 and not 47.
  return {
    rect: place(x, Math.max(60, y - 43), w, 32),
    style: { ...plain, fontSize: size(17), customCss: `${CLEAR_CSS} ${ONE_LINE_CSS}` },
    props: {
      inactiveColor: design.muted,
      hoverColor: design.ink,
      indicatorFill: design.accent,
      barHeight: size(36),
      gap: size(26),
      stretch: false,
      containerBorderColor: 'transparent',
      barBorderColor: design.line,
      barFill: 'transparent',
      contentFill: 'transparent',
      indicatorHeight: 1,
      indicatorFlowerText: '',
    },
  }
}

/**
 * The column counts that are taken as not chosen by the author. A collection type that is absent
 * here gets neither the curated presentation nor the design's columns and rows.
 */
const DEFAULT_COLUMNS: ReadonlyMap<string, number> = new Map([
  ['save-grid', 3],
  ['cg-gallery', 4],
])
const DEFAULT_ROWS = 2

function collection({ type, props }: VisualUIElement, page: CuratedPage): ElementPatch | undefined {
  if (!COLLECTION_TYPES.includes(type)) return undefined
  const { themeId, plain, design, size, place } = page
  const { paper, wash, line, accent, columns, rows } = design
  const defaultColumns = DEFAULT_COLUMNS.get(type)
  // The music and fragment galleries draw their cards in these colours.
  const cardCss = `--selected-shell-card-fill:${paper}cc; --selected-shell-card-active-fill:${wash}; --selected-shell-card-border:${line}; --selected-shell-card-active-border:${accent};`
  // The !important marks let these rules win even over inline styles on the history list.
  const listCss =
    "& button {box-shadow:none;} & [data-visual-ui-smart='history-list']{background:transparent !important;box-shadow:none !important;backdrop-filter:none !important;} & [data-visual-ui-smart='history-list'] > [aria-hidden]{display:none;}"
  // Columns and rows are judged separately. A save grid with 3 columns, or none given, takes the
  // design's count; one with 5 columns and 2 rows keeps its 5 and takes only the design's rows. A
  // 3 that the author typed cannot be told from the default. Where a condition is false, the
  // spread adds no key.
  return {
    rect: place(...design.content),
    style: { ...plain, customCss: `${CLEAR_CSS} ${cardCss} ${listCss}` },
    props: {
      ...quietCards(accent),
      gap: size(24),
      ...(defaultColumns !== undefined && {
        shellPresentation: 'curated',
        shellThemeId: themeId,
        ...((props?.cols ?? defaultColumns) === defaultColumns && { cols: columns }),
        ...((props?.rows ?? DEFAULT_ROWS) === DEFAULT_ROWS && { rows }),
      }),
    },
  }
}

/**
 * Labels are 182 wide, so 10 units stay free between a label and its control.
 */
const LABEL_COLUMN_WIDTH = 192

/**
 * Runs after the button rule, so the three buttons at the foot need only a rectangle here and keep
 * the button CSS. Ids are tested before types, as a title or a card is not to be laid out as a
 * row.
 */
function settings({ id, type }: VisualUIElement, page: CuratedPage): ElementPatch | undefined {
  const { kind, plain, design, details, size, place } = page
  if (kind !== 'settings') return undefined
  const [x, y, w, h] = design.content
  // The buttons at the foot are 38 high, so they end exactly on the lower edge of the content
  // area.
  const bottom = y + h - 38
  if (id.endsWith('-card')) return { hidden: true }
  if (SETTINGS_TITLE_IDS.includes(id)) {
    // Each id in the list gets this same rectangle, in the column to the left of the rows, which
    // begin at x + 252.
    return { rect: place(x, y + 20, 208, 44), style: { ...plain, fontSize: size(24), fontWeight: 600 } }
  }
  if (id === 'reset-btn') return { rect: place(x, bottom, 180, 38) }
  // Ends at x + w - 226, which leaves 10 units before the next button; that one reaches the right
  // edge of the content.
  if (id === 'button-mrvvgpma-1') return { rect: place(x + w - 376, bottom, 150, 38) }
  if (id === 'button-mrvvhi2h-2') return { rect: place(x + w - 216, bottom, 216, 38) }

  const look = settingsControl(type, page)
  const row = settingsRow(id)
  // A control that belongs to no known row gets the colours of its type but stays where it is.
  if (row < 0) return look
  const left = x + 252
  // Label and control of one row share this top. For row 2 it is y + 152 in travel and y + 194 in
  // weave.
  const top = y + 18 + row * details.settingsRowStep
  if (type === 'text') {
    return { rect: place(left, top, 182, 40), style: { ...plain, customCss: `${CLEAR_CSS} ${ONE_LINE_CSS}` } }
  }
  const room = w - 252 - LABEL_COLUMN_WIDTH
  // In a content area 1000 wide the room is 556, so a select stops at 300 and a slider takes all
  // 556. In one 700 wide the room is 256, and the select shrinks to that.
  const width = type === 'switch' ? 66 : type === 'select' ? Math.min(300, room) : room
  return { ...look, rect: place(left + LABEL_COLUMN_WIDTH, top, width, 40) }
}

/**
 * Gives looks only, no rectangle, so that settings can also use it for controls outside the rows.
 */
function settingsControl(type: string, { design, palette, details, size }: CuratedPage): ElementPatch {
  const { line, accent, muted, paper } = design
  if (type === 'select') return selectLook(palette)
  if (type === 'switch') return { props: switchColors(palette) }
  if (type !== 'slider') return {}
  return {
    style: { fill: line, borderColor: accent, color: muted },
    props: {
      trackHeight: details.sliderTrack,
      trackRadius: 2,
      thumbSize: size(details.sliderThumb),
      thumbFill: paper,
      thumbRingColor: accent,
      thumbRingWidth: 2,
      thumbShadow: 'none',
      valueFontFamily: GALGAME_DIALOGUE_FONT,
    },
  }
}

function dialog({ type }: VisualUIElement, page: CuratedPage): ElementPatch | undefined {
  if (type !== 'input-dialog' && type !== 'message-box') return undefined
  const { plain, design, palette, details, place } = page
  // Both boxes are centred across the design page: 370 + 700 + 370 and 405 + 630 + 405 each make
  // 1440.
  return {
    rect: type === 'input-dialog' ? place(370, 213, 700, 400) : place(405, 260, 630, 310),
    style: {
      ...plain,
      fill: `${design.paper}f2`,
      borderColor: design.line,
      borderWidth: 1,
      customCss: `${CLEAR_CSS} ${details.edgeCss}`,
    },
    props: dialogProps(palette),
  }
}

function choice({ type }: VisualUIElement, page: CuratedPage): ElementPatch | undefined {
  if (page.kind !== 'choice') return undefined
  const { design, details, size } = page
  const { paper, ink, muted, line, accent, wash } = design
  // On a choice page this style goes to each element that reaches the rule, also to types without
  // a case below.
  const style = { ...page.plain, fontSize: size(23) }
  switch (type) {
    case 'choice-list':
      return { style, props: { gap: size(20), bgImage: '' } }
    case 'choice-item':
      // The alpha e3 is about 89% and b3 about 70%, so an option that is disabled shows more of
      // what lies behind it.
      return {
        style: {
          ...style,
          fill: `${paper}e3`,
          borderColor: line,
          borderWidth: 1,
          customCss: `${CLEAR_CSS} ${details.edgeCss}`,
        },
        props: {
          ...NO_CHOICE_IMAGES,
          hoverFill: wash,
          pressedFill: wash,
          disabledFill: `${paper}b3`,
          focusColor: accent,
        },
      }
    case 'choice-indicator':
      return { style: { ...style, fill: accent }, props: { glow: 0 } }
    case 'choice-text':
    case 'choice-number':
      return { style, props: { hoverColor: ink, pressedColor: accent, disabledColor: muted, lineHeight: 1.8 } }
    default:
      return { style }
  }
}

function paragraph({ type, props }: VisualUIElement, { plain, size, place }: CuratedPage): ElementPatch | undefined {
  if (type !== 'paragraph') return undefined
  // One stroke serves both the current and the read text. The colours here are fixed and not taken
  // from the design, so both themes give the same light text with a dark edge.
  const textStroke = { width: size(1.2), color: '#303431' }
  const readColor = '#b9beb9'
  // Within readStyle the author's record is spread first: its other keys survive, while colour,
  // fill, shadows and stroke are replaced.
  return {
    rect: place(220, 125, 1000, 540),
    style: { ...plain, fontSize: size(27), color: '#f2f2ee', textStroke },
    props: {
      ...EMPTY_FRAME,
      backdropColor: 'transparent',
      backdropOpacity: 0,
      lineHeight: 1.9,
      gap: size(28),
      inactiveColor: readColor,
      textPadding: { top: size(30), right: size(40), bottom: size(30), left: size(40) },
      textShadows: [],
      readStyle: {
        ...readRecord(props?.readStyle),
        color: readColor,
        textFill: { type: 'solid' },
        textShadows: [],
        textStroke,
      },
    },
  }
}

/**
 * Also the mark by which withMaterial sees that a page already has its paper. Changing it would
 * give stored pages a second one.
 */
const MATERIAL_ID = 'curated-shell-material'

/** The paper lies right above the page's backdrop. */
function withMaterial(elements: VisualUIElement[], page: CuratedPage): VisualUIElement[] {
  if (!page.design.surface || elements.some(({ id }) => id === MATERIAL_ID)) return elements
  // Without a backdrop findIndex gives -1, so the paper goes in at 0, beneath everything else.
  // toSpliced returns a copy and leaves the array it was given as it is.
  return elements.toSpliced(elements.findIndex(isThemeBackdrop) + 1, 0, material(page))
}

function material({ details, design, place }: CuratedPage): VisualUIElement {
  const customCss = 'pointer-events:none;'
  const props = { asset: curatedAssetPath(design.surface), fit: 'fill' }
  // A design that fills the page needs one picture of 1440 by 810. The other gets a clipped group,
  // in which the plain paper comes first and the art lies over it; the art is 1450 high and the
  // group 706, so a little under half of it shows.
  if (details.coversPage) {
    return {
      id: MATERIAL_ID,
      type: 'image',
      rect: place(0, 0, DESIGN_WIDTH, DESIGN_HEIGHT),
      style: { customCss },
      props,
    }
  }
  return {
    id: MATERIAL_ID,
    type: 'group',
    rect: place(58, 43, 1324, 706),
    style: { customCss: `overflow:hidden;${customCss}` },
    children: [
      {
        id: 'curated-shell-book-paper',
        type: 'rect',
        rect: place(112, 76, 1110, 546),
        style: { fill: design.paper, customCss },
      },
      // Taller than the group, which clips it.
      { id: 'curated-shell-book-art', type: 'image', rect: place(0, 0, 1324, 1450), style: { customCss }, props },
    ],
  }
}
