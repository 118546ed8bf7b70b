// The system pages of the galgame-system themes: headings and tabs in a left column, the content in a wide right one.
import { deepEqual, ownValue } from '@engine/base/records'
import { readLooseNumber } from '@engine/content/read'
import type { VisualUIDocument, VisualUIElement, VisualUIProps, VisualUIStyle } from '@engine/types/visual-ui'
import { type RectRow, rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import { isThemeBackdrop, TITLE_MENU_IDS } from '../data/document-tools'
import { EMPTY_BACKGROUND } from '../data/galgame-dialogue'
import { detectVisualUIThemePage, type ThemePageKind } from '../data/page-kind'
import { GALGAME_SYSTEM_RECIPES } from '../data/recipes'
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
  NO_CHOICE_IMAGES,
  quietCards,
  SHORT_TRANSITIONS,
} from './flat-look'
import { dressTrees } from './template-roles'

type GalgameSystemThemeId = keyof typeof GALGAME_SYSTEM_RECIPES

const ONE_LINE_BUTTON_CSS = '& [data-visual-ui-text-paint] { white-space: nowrap !important; }'
const LEFT_LABEL_CSS = '& > div { justify-content: flex-start !important; }'

/** These show the scene, so nothing covers it. */
const PAGES_OVER_THE_SCENE: readonly ThemePageKind[] = ['title', 'input', 'message', 'choice']
const PAGES_WITH_HEADING: readonly ThemePageKind[] = ['save', 'settings', 'history', 'gallery']

/**
 * In the order x, y, w, h, level with the close button at y 966. The row spans the right column:
 * it starts at 507 and ends at 1530 + 294 = 1824, just as the collections do with 507 + 1317.
 */
const SETTINGS_BUTTON_RECTS: Readonly<Record<string, RectRow>> = {
  'reset-btn': [507, 966, 220, 60],
  'button-mrvvgpma-1': [1290, 966, 210, 60],
  'button-mrvvhi2h-2': [1530, 966, 294, 60],
}

export function applyGalgameSystemTheme(document: VisualUIDocument, themeId: GalgameSystemThemeId): VisualUIDocument {
  const { palette } = GALGAME_SYSTEM_RECIPES[themeId]
  const page = detectVisualUIThemePage(document.elements)
  const elements = dressTrees(document.elements, { palette, page: (element) => pageElement(element, page, palette) })
  return { ...document, elements }
}

/**
 * The first case that returns wins, so their order matters. Default decorations and backdrops are
 * settled first, dialogue widgets leave next, and the remaining elements get the flat look and
 * then, depending on page, id and type, a place.
 */
function pageElement(element: VisualUIElement, page: ThemePageKind, palette: ShellPalette): VisualUIElement {
  const { id, type } = element
  // A target coordinate yields to one that the author changed: a title button moved to x 300 keeps
  // it although the target is 150, but still takes the design's y. The result can lack fields or
  // be undefined, and `dress` then keeps the element's own values.
  const place = (...target: RectRow) => moveFromBase(element, page, rectOf(target))
  const plain = flatStyle(palette)

  const base = baseElement(page, id)
  // A decoration is hidden while its text is still the default, and falls through to the ordinary
  // look once the author wrote his own. It stays in the page at opacity 0, which keeps the order
  // of ids, and `pointer-events: none` stops the invisible text from taking clicks.
  if (base && isTextDecoration(id) && deepEqual(element.props?.text, base.props?.text)) {
    return dress(element, { style: { ...plain, opacity: 0, customCss: `${CLEAR_CSS} pointer-events: none;` } })
  }
  // Needs `base`, so an element the author added stays visible even if its id ends like this.
  if (base && /(?:title-accent|top-line|grid-overlay)$/.test(id)) {
    return dress(element, { style: { ...plain, opacity: 0 } })
  }
  if (isThemeBackdrop(element)) {
    const isClear = PAGES_OVER_THE_SCENE.includes(page)
    const fill = isClear ? 'transparent' : palette.canvas
    const customCss = `${CLEAR_CSS} background: ${fill}; pointer-events: none;`
    return dress(element, { style: { ...plain, fill, opacity: isClear ? 0 : 100, customCss } })
  }
  // Returns before the flat look is laid on, so these widgets keep their own style and place.
  if (type.startsWith('dialogue-') || type === 'toolbar') return element

  const restyled = type === 'button' ? plainButton(element, plain, palette) : dress(element, { style: plain })
  if (PAGES_WITH_HEADING.includes(page)) {
    if (id === 'title') {
      return dress(restyled, { rect: place(96, 84, 340, 82), style: { ...plain, fontSize: 46, fontWeight: 500 } })
    }
    if (id === 'close-btn') {
      // `dress` replaces custom CSS, so the button's hover and focus rules are carried over before
      // the label is aligned left.
      const customCss = `${restyled.style?.customCss} ${LEFT_LABEL_CSS}`
      return dress(restyled, { rect: place(96, 966, 220, 60), style: { textAlign: 'left', fontSize: 26, customCss } })
    }
  }
  if (page === 'title') return titlePageElement(restyled, place)
  if (type === 'tabs' && (page === 'settings' || page === 'gallery')) {
    // The height is missing when the author's own is kept. The tabs then stay a row where they
    // were, as the new rect and the column's CSS are applied together or not at all.
    const rect = place(96, 224, 340, 264)
    // Tabs that keep the height of a row, as on a page of a smaller canvas, would hang over what is below.
    return rect?.h === undefined ? restyled : dress(restyled, { rect, ...tabColumn(palette) })
  }
  if (page === 'settings') return settingsPageElement(restyled, place, plain, palette)
  if (COLLECTION_TYPES.includes(type)) {
    return dress(restyled, { rect: place(507, 180, 1317, 810), ...collection(element, palette) })
  }
  if (type === 'paragraph' && page === 'paragraph') {
    return dress(restyled, {
      rect: place(378, 230, 1164, 730),
      style: { fontSize: 36 },
      props: {
        ...EMPTY_BACKGROUND,
        lineHeight: 2,
        gap: 38,
        textPadding: [0, 0, 0, 0],
        inactiveColor: palette.textMuted,
        textShadows: [],
      },
    })
  }
  // Both boxes are centred: 532 + 856 + 532 is 1920, and the heights 576 and 444 leave 252 and 318
  // above and below.
  if (type === 'input-dialog' || type === 'message-box') {
    return dress(restyled, {
      rect: type === 'input-dialog' ? place(532, 252, 856, 576) : place(532, 318, 856, 444),
      style: { fill: palette.canvas, radius: 6, fontSize: 30 },
      props: dialogProps(palette),
    })
  }
  // A choice page's buttons look like its texts.
  if (page === 'choice')
    return choicePageElement(dress(restyled, { style: { ...plain, fontSize: 34, radius: 4 } }), place, palette)
  return restyled
}

type Place = (...target: RectRow) => ReturnType<typeof moveFromBase>

/**
 * `color` has to come after the spread to replace the plain text colour. Hover is written both as
 * CSS and as props with the same colours, so a change belongs in both. Pressing changes the fill
 * and neither shifts nor shrinks the button.
 */
function plainButton(element: VisualUIElement, plain: VisualUIStyle, palette: ShellPalette): VisualUIElement {
  const { text, textMuted, accent, accentMuted, muted } = palette
  return dress(element, {
    style: {
      ...plain,
      color: textMuted,
      fontSize: 28,
      radius: 4,
      customCss: `${CLEAR_CSS} ${ONE_LINE_BUTTON_CSS} white-space: nowrap; transition: color 140ms ease, background 140ms ease; &:hover { background: ${accentMuted}; color: ${text}; transform: none; } &:focus-visible { outline: 2px solid ${accent}; outline-offset: 3px; }`,
    },
    props: {
      hoverFill: accentMuted,
      hoverColor: text,
      pressedFill: muted,
      pressedOffsetY: 0,
      pressedScale: 100,
      transitionMs: 140,
    },
  })
}

/** Its texts stand on the scene, so they are white in every palette and cast a shadow. */
function titlePageElement(element: VisualUIElement, place: Place): VisualUIElement {
  const shadow = (offsetY: number, blur: number) => [{ color: 'rgba(10,18,21,.9)', offsetX: 0, offsetY, blur }]
  // The place follows the id's position in `TITLE_MENU_IDS`, not the order in the document: index
  // 0 stands at y 470 and index 1 at 470 + 86 = 556, with 86 - 64 = 22 free between them. An id
  // outside the list gives -1 and is no menu button.
  const menuIndex = TITLE_MENU_IDS.indexOf(element.id)
  if (menuIndex >= 0) {
    return dress(element, {
      rect: place(150, 470 + 86 * menuIndex, 520, 64),
      style: {
        color: '#ffffff',
        fontSize: 34,
        textShadows: shadow(2, 7),
        customCss: `${CLEAR_CSS} ${ONE_LINE_BUTTON_CSS} ${LEFT_LABEL_CSS} &:hover { background: transparent; opacity: .78; }`,
      },
    })
  }
  if (element.id === 'copyright') {
    return dress(element, { style: { color: '#ffffff', fontSize: 20, textShadows: shadow(1, 4) } })
  }
  return element
}

/**
 * A tab takes 72 and a gap 16, so three tabs would need 3 * 72 + 2 * 16 = 248 of the 264 that the
 * rect and `barHeight` give. The `:last-child` rule catches a tab's last part unless that is the
 * label, and makes it a short line of 36 at the left.
 */
function tabColumn({ accent }: ShellPalette): { style: VisualUIStyle; props: VisualUIProps } {
  const customCss = cssBlock(CLEAR_CSS, [
    '& [data-visual-ui-tabs-bar] { height: 100% !important; flex-direction: column; align-items: stretch !important; border: none !important; gap: 16px !important; }',
    '& [data-visual-ui-tabs-bar] > div { flex: 0 0 72px !important; height: 72px !important; justify-content: flex-start !important; }',
    '& [data-visual-ui-control-text="tabs-label"] { padding: 0 !important; }',
    '& [data-visual-ui-tabs-glow] { display: none; }',
    '& [data-visual-ui-tabs-bar] > div > div:last-child:not([data-visual-ui-control-text]) { left: 0 !important; right: auto !important; width: 36px; }',
    '& [data-visual-ui-tabs-content] { display: none; }',
  ])
  return {
    style: { fontSize: 30, customCss },
    props: {
      barHeight: 264,
      gap: 16,
      activeFontWeight: 500,
      containerBorderColor: 'transparent',
      barBorderColor: 'transparent',
      barFill: 'transparent',
      contentFill: 'transparent',
      hoverOffsetY: 0,
      transitionMs: 140,
      indicatorInset: 0,
      indicatorHeight: 2,
      indicatorRadius: 0,
      indicatorFill: accent,
      tabImage: '',
      tabActiveImage: '',
    },
  }
}

const SETTINGS_CONTROL_WIDTHS: Readonly<Record<string, number>> = { text: 340, slider: 890, select: 440 }

function settingsPageElement(
  element: VisualUIElement,
  place: Place,
  plain: VisualUIStyle,
  palette: ShellPalette,
): VisualUIElement {
  const { id, type } = element
  // Cards leave before ids are matched to a row: these two are hidden, the others keep their rect
  // and the flat look.
  if (id === 'language-card' || id === 'voice-card') return dress(element, { hidden: true })
  if (id.endsWith('-card')) return element
  if (SETTINGS_TITLE_IDS.includes(id)) {
    return dress(element, { rect: place(507, 96, 800, 52), style: { ...plain, fontSize: 32, fontWeight: 500 } })
  }
  const button = ownValue(SETTINGS_BUTTON_RECTS, id)
  if (button) return dress(element, { rect: place(...button) })

  const row = settingsRow(id)
  const width = ownValue(SETTINGS_CONTROL_WIDTHS, type) ?? 88
  // Rows are 130 apart: row 3 puts a switch at y 242 + 3 * 130 = 632 with the fallback width of
  // 88, and a text of that row at the same y but x 507. A negative row means the element keeps its
  // place.
  const inRow =
    row < 0
      ? element
      : dress(element, {
          rect: place(type === 'text' ? 507 : 900, 242 + 130 * row, width, 64),
          style: { fontSize: 30, radius: 4 },
        })
  // Comes last, because a select needs its fill and border back after the flat look made them
  // transparent. Texts and sliders pass through unchanged.
  return dressControl(inRow, palette)
}

function collection(
  { type, props }: VisualUIElement,
  palette: ShellPalette,
): { style: VisualUIStyle; props: VisualUIProps } {
  // A row count of 0 becomes 2, since `repeat(0, auto)` is invalid CSS and the browser would drop
  // the declaration.
  const rows = readLooseNumber(props?.rows, 0) || 2
  const cardRatio = type === 'fragment-gallery' ? '360 / 280' : '320 / 220'
  return {
    style: { fontSize: 30, radius: 4, customCss: collectionCss({ palette, rows, cardRatio }) },
    props: { ...quietCards(palette.accent), ...SHORT_TRANSITIONS, gap: type === 'history-list' ? 20 : 32 },
  }
}

interface CollectionCssOptions {
  palette: Pick<ShellPalette, 'accent' | 'textMuted'>
  rows: number
  cardRatio: string
  /** Which buttons lose their own surface. Those of templates are left alone by default. */
  button?: string
}

/**
 * `button` is pasted into three selectors, one of them followed by `:not(:disabled):hover`. It has
 * to be a single selector, as in a list with commas that ending would bind to the last entry
 * alone.
 */
export function collectionCss({
  palette: { accent, textMuted },
  rows,
  cardRatio,
  button = 'button:not([data-visual-ui-template-action])',
}: CollectionCssOptions): string {
  // The resting border is transparent without `!important` and the hover border has it, so the
  // accent wins although the gallery's rule comes later. Automatic row heights let a card's aspect
  // ratio set its height.
  return cssBlock(CLEAR_CSS, [
    '& [data-visual-ui-smart="history-list"] { box-shadow: none !important; backdrop-filter: none !important; -webkit-backdrop-filter: none !important; }',
    '& [data-visual-ui-smart="history-list"] > [aria-hidden] { display: none; }',
    '& [data-visual-ui-smart="history-list"] > div:nth-child(2) { padding: 0 8px 0 0 !important; }',
    `& ${button} { background: transparent !important; box-shadow: none !important; transform: none !important; border-color: transparent; }`,
    '& [data-visual-ui-template-role="slot-text"] [data-visual-ui-text-paint] { white-space: nowrap !important; overflow: hidden; text-overflow: ellipsis; }',
    `& ${button}:not(:disabled):hover { border-color: ${accent} !important; }`,
    `& [data-visual-ui-gallery-grid-frame] > div { grid-template-rows: repeat(${rows}, auto) !important; grid-auto-rows: auto !important; align-content: start; }`,
    `& [data-visual-ui-gallery-grid-frame] ${button} { aspect-ratio: ${cardRatio}; background: transparent !important; border-color: transparent; }`,
    `& [data-visual-ui-text-role="empty"], & [data-visual-ui-text-role="emptyMark"] { color: ${textMuted} !important; letter-spacing: 0; font-size: 26px !important; }`,
    '& div:has(> [data-visual-ui-text-role="empty"]) { background: none !important; border: none !important; }',
    '& [data-visual-ui-text-role="emptyMark"] { display: none !important; }',
  ])
}

/**
 * Receives elements that already have the flat look at a font size of 34, and adds what differs by
 * type.
 */
function choicePageElement(element: VisualUIElement, place: Place, palette: ShellPalette): VisualUIElement {
  const { canvas, surface, muted, text, textMuted, accent, accentMuted } = palette
  switch (element.type) {
    // `visibility` hides the number and the indicator but keeps their room, so the text beside
    // them does not shift.
    case 'choice-list':
      return dress(element, {
        style: {
          customCss: `${CLEAR_CSS} & .vui-choice-number, & .vui-choice-indicator { visibility: hidden !important; }`,
        },
        props: { gap: 24, bgImage: '' },
      })
    // Gets a ground of its own again after the flat look cleared it. With the images emptied, the
    // fills tell the hover, pressed and disabled states apart.
    case 'choice-item':
      return dress(element, {
        style: { fill: canvas },
        props: {
          ...NO_CHOICE_IMAGES,
          hoverFill: accentMuted,
          pressedFill: muted,
          disabledFill: surface,
          focusColor: accent,
        },
      })
    case 'choice-number':
    case 'choice-indicator':
      return dress(element, { style: { opacity: 0 } })
    case 'choice-text':
      return dress(element, {
        rect: place(546, 413, 840, 74),
        props: { hoverColor: text, pressedColor: text, disabledColor: textMuted, lineHeight: 1.65 },
      })
    default:
      return element
  }
}
