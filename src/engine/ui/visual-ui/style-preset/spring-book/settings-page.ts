/*
 * Rebuilds a settings page in three steps: elements known by id are moved and restyled through a
 * table of patches, a fixed set of panels, lines and symbols is added, and everything is sorted
 * into layers. The additions are built once when the module loads and shared by all pages, so a
 * page's exit motions are put on copies. They are recognised by id, both to drop those of an
 * earlier run and to find their layer. Coordinates of panels, symbols and patched controls are
 * absolute and must be changed together.
 */
import type { VisualUIDocument, VisualUIElement, VisualUIProps, VisualUIStyle } from '@engine/types/visual-ui'
import { type RectRow, rectOf } from '../../templates/trees/part'
import { SPRING_BOOK_DECORATION_ID } from '../spring-book-decoration'
import { applyElementPatches, type ElementPatch, type ElementPatches, rect, text } from './elements'
import { LATIN_SERIF, PAPER_SERIF } from './fonts'
import { closeButtonPatch, exitOf, paperMaskPatch, withExit, withQuickPaperExit } from './paper-look'
import { glyphStyle, icon, symbol } from './settings-symbols'

/**
 * Each constant names the tab bar and a position in it. The order must match the labels in
 * TAB_BAR: sound is 0, playback 1 and display 2.
 */
const [SOUND, PLAYBACK, DISPLAY] = [0, 1, 2].map((index) => ({ of: 'settings-tabs', index }))

/**
 * The part of a patch that several elements can share; place adds the rect.
 */
interface Look {
  style?: VisualUIStyle
  props?: VisualUIProps
}

const LABEL: Look = { style: { fontSize: 21, color: '#505454', fontFamily: PAPER_SERIF, letterSpacing: 3 } }
const SECTION_TITLE: Look = {
  style: {
    fontSize: 31,
    color: '#4f5151',
    fontFamily: PAPER_SERIF,
    fontWeight: 500,
    letterSpacing: 5,
    textAlign: 'center',
  },
}
/**
 * Base of both slider looks. Checking it with satisfies keeps its exact type, so style and props
 * are known to be present when they are spread.
 */
const SLIDER = {
  style: { fontSize: 18, color: '#66737a', fill: '#b8c4cc', borderColor: '#e77d68' },
  props: {
    trackHeight: 8,
    trackRadius: 4,
    thumbSize: 23,
    thumbFill: '#e77d68',
    thumbRingColor: '#fff8ef',
    thumbRingWidth: 3,
    thumbShadow: '0 0 0 4px rgba(211,116,98,.42), 0 4px 11px rgba(118,80,70,.18)',
    valueGap: 20,
    valueWidth: 64,
    valueFontFamily: LATIN_SERIF,
    valueFontScale: 0.92,
  },
} satisfies Look
/**
 * Spreading SLIDER copies its props as one value, so they must be spread again inside, or the new
 * keys would replace the whole track and thumb design. The same goes for SPEED.
 */
const VOLUME: Look = { ...SLIDER, props: { ...SLIDER.props, valueSuffix: '%', valuePosition: 'top-right' } }
const SPEED: Look = { ...SLIDER, props: { ...SLIDER.props, valueLabels: ['很慢', '慢', '正常', '快', '很快'] } }
/**
 * Thumb sizes are percentages, whereas the track's radius and border are plain numbers, so the
 * thumb is described relative to the switch.
 */
const SWITCH: Look = {
  style: { borderColor: '#e77d68' },
  props: {
    trackRadius: 9999,
    trackBorderWidth: 1,
    trackOffFill: '#b8c4ca',
    trackOffBorderColor: '#b8c4ca',
    trackOnFill: '#e77d68',
    trackOnBorderColor: '#e77d68',
    thumbWidthPercent: 42,
    thumbHeightPercent: 84,
    thumbInsetPercent: 4,
    thumbOnFill: '#fffaf2',
    thumbOffFill: '#fffaf2',
    transitionMs: 150,
  },
}
const SELECT: Look = {
  style: {
    fontSize: 18,
    fill: 'rgba(253,250,244,.62)',
    color: '#5d6161',
    borderColor: 'rgba(111,112,108,.48)',
    borderWidth: 1,
    radius: 6,
    letterSpacing: 2,
  },
  props: {
    menuOffset: 6,
    menuFill: 'rgba(255,252,246,.98)',
    menuTextColor: '#5d6161',
    menuBorderColor: 'rgba(111,112,108,.34)',
    menuBorderWidth: 1,
    menuRadius: 6,
    optionHeight: 44,
    menuSelectedFill: 'rgba(231,125,104,.16)',
    menuHoverFill: 'rgba(231,125,104,.24)',
    menuShadowColor: 'rgba(82,68,58,.18)',
  },
}
/**
 * The bar height equals the 82 of the rect that the patch gives to the tabs. The labels are in the
 * order that SOUND, PLAYBACK and DISPLAY count on.
 */
const TAB_BAR: Look = {
  style: {
    fontSize: 26,
    color: '#e77d68',
    fill: 'transparent',
    borderColor: '#e77d68',
    borderWidth: 0,
    radius: 0,
    fontFamily: PAPER_SERIF,
    fontWeight: 400,
    letterSpacing: 3,
  },
  props: {
    tabs: ['声音', '文本与播放', '显示'],
    inactiveColor: '#505454',
    gap: 0,
    barHeight: 82,
    activeFontWeight: 400,
    hoverColor: 'rgba(223,129,119,0.9)',
    hoverOffsetY: -2,
    transitionMs: 280,
    containerBorderColor: 'rgba(189,159,137,0.34)',
    barBorderColor: 'rgba(189,159,137,0.24)',
    barFill: 'rgba(255,253,248,0.52)',
    contentFill: 'linear-gradient(180deg, rgba(223,129,119,0.045), transparent 32%)',
    indicatorFill: 'linear-gradient(90deg, #df8177, #9eacbd)',
    indicatorInset: 18,
    indicatorOffsetY: -2,
    indicatorHeight: 4,
    indicatorRadius: 2,
    indicatorFlowerText: '✿',
    indicatorFlowerSize: 18,
    indicatorFlowerFill: '#f7f1e7',
    indicatorFlowerColor: '#e77d68',
  },
}
/**
 * Also a marker: exitSource recognises a panel by this very object. A panel built with a copy
 * would leave with the section title instead of the card.
 */
const PANEL: VisualUIStyle = {
  fill: 'rgba(255,253,248,.24)',
  borderColor: 'rgba(142,131,113,.2)',
  borderWidth: 1,
  radius: 12,
}
/**
 * The hover rule repeats the inset ring because a new box-shadow replaces the whole list; without
 * it the ring would vanish under the pointer.
 */
export const BOTTOM_BUTTON_CSS =
  'box-shadow: inset 0 0 0 3px rgba(255,255,255,.26); transition: transform 180ms ease, box-shadow 180ms ease; &:hover { transform: translateY(-3px); box-shadow: inset 0 0 0 3px rgba(255,255,255,.32), 0 14px 30px rgba(80,78,71,.09); } &:active { transform: translateY(-1px) scale(.99); }'
/**
 * Spread first in each button's style, so that later keys win. The filled button uses this to drop
 * the border and to put a gradient before the shared CSS.
 */
const BOTTOM_BUTTON = { fontSize: 24, radius: 10, letterSpacing: 5, borderWidth: 1, customCss: BOTTOM_BUTTON_CSS }
/** The panels take the place of the cards, which stay as the ground of each tab. */
const CARD: ElementPatch = { rect: rectOf([224, 342, 1472, 480]), style: { fill: 'transparent', borderWidth: 0 } }

/**
 * Turns a row of x, y, width and height into a rect and adds the look, which is not copied deeply:
 * elements with the same look share its style and props objects.
 */
const place = (row: RectRow, look: Look): ElementPatch => ({ rect: rectOf(row), ...look })

/**
 * Keyed by element id. The volume controls repeat the grid of their panels: from master to bgm
 * both move by 759 (332 to 1091, 224 to 983), and from master to se by 249 (400 to 649, 342 to
 * 591). A volume label and its slider share one origin, with the value at the top right. Select
 * and switches end at the same edge, as 1390 + 270 and 1596 + 64 are both 1660.
 */
const PATCHES: ElementPatches = {
  mask: paperMaskPatch(),
  eyebrow: place([100, 61, 300, 28], {
    style: { fontSize: 18, color: '#675f54', fontFamily: LATIN_SERIF, letterSpacing: 2 },
    props: { text: 'SETTINGS' },
  }),
  title: place([100, 98, 430, 76], {
    style: { fontSize: 60, color: '#414344', fontFamily: PAPER_SERIF, fontWeight: 500, letterSpacing: 7 },
    props: { text: '系统设置' },
  }),
  'title-accent': place([100, 188, 112, 3], {
    style: { fill: '#e77d68', radius: 2, customCss: 'box-shadow: none;' },
  }),
  'close-btn': closeButtonPatch(1774, 61),
  'settings-tabs': place([650, 106, 630, 82], TAB_BAR),
  'vol-card': CARD,
  'text-card': CARD,
  'display-card': CARD,
  'vol-title': place([224, 270, 1472, 44], SECTION_TITLE),
  'text-title': place([224, 270, 1472, 44], SECTION_TITLE),
  'display-title': place([224, 270, 1472, 44], SECTION_TITLE),
  'vol-master-label': place([332, 400, 360, 34], LABEL),
  'vol-bgm-label': place([1091, 400, 360, 34], LABEL),
  'vol-se-label': place([332, 649, 360, 34], LABEL),
  'vol-voice-label': place([1091, 649, 360, 34], LABEL),
  'vol-master-slider': place([332, 400, 571, 82], VOLUME),
  'vol-bgm-slider': place([1091, 400, 571, 82], VOLUME),
  'vol-se-slider': place([332, 649, 571, 82], VOLUME),
  'vol-voice-slider': place([1091, 649, 571, 82], VOLUME),
  'speed-label': place([314, 354, 360, 34], LABEL),
  'auto-speed-label': place([314, 470, 360, 34], LABEL),
  'speed-slider': place([314, 396, 590, 34], SPEED),
  'auto-speed-slider': place([314, 512, 590, 34], SPEED),
  'skip-label': place([1072, 376, 260, 44], LABEL),
  'skip-select': place([1390, 376, 270, 48], SELECT),
  'stopvoice-label': place([1072, 492, 360, 44], LABEL),
  'stopvoice-switch': place([1596, 499, 64, 34], SWITCH),
  'display-label': place([322, 376, 320, 44], LABEL),
  'display-switch': place([1596, 383, 64, 34], SWITCH),
  'reset-btn': place([357, 924, 350, 78], {
    style: {
      ...BOTTOM_BUTTON,
      color: '#5d6870',
      fill: 'rgba(217,225,231,.48)',
      borderColor: 'rgba(113,129,142,.46)',
    },
    props: { text: '↶  恢复默认' },
  }),
  'button-mrvvgpma-1': place([755, 924, 350, 78], {
    style: { ...BOTTOM_BUTTON, color: '#e77d68', fill: 'rgba(250,246,238,.52)', borderColor: '#e77d68' },
    props: { text: '↪  退出游戏' },
  }),
  'button-mrvvhi2h-2': place([1153, 924, 410, 78], {
    style: {
      ...BOTTOM_BUTTON,
      color: '#fffaf1',
      fill: '#e67e69',
      borderWidth: 0,
      customCss: `background: linear-gradient(90deg, #e67e69, #e99682); ${BOTTOM_BUTTON_CSS}`,
    },
    props: { text: '✿  返回标题画面' },
  }),
}

type Tab = VisualUIElement['tab']

/**
 * Returns a copy, so the element that was passed in stays without a tab.
 */
const onTab = (tab: Tab, element: VisualUIElement): VisualUIElement => ({ ...element, tab })

const panel = (id: string, name: string, row: RectRow, tab: Tab) => onTab(tab, rect(id, name, row, PANEL))

/** Two lines that fade out away from the section's title. */
function headingLines(prefix: string, tab: Tab): VisualUIElement[] {
  // The fill and the gradient's solid end use the same ink, so a line is full next to the title
  // and clear at its far end.
  const ink = 'rgba(158,143,120,.38)'
  const line = (side: string, name: string, x: number, gradient: string) =>
    onTab(
      tab,
      rect(`${prefix}-heading-line-${side}`, name, [x, 293, 620, 1], {
        fill: ink,
        customCss: `background: linear-gradient(90deg, ${gradient});`,
      }),
    )
  // The lines span 224 to 844 and 1076 to 1696. That leaves 232 for the title, centred on x = 960
  // like the title's own rect.
  return [
    line('left', '标题左侧渐隐线', 224, `transparent, ${ink}`),
    line('right', '标题右侧渐隐线', 1076, `${ink}, transparent`),
  ]
}

/**
 * Splits a playback column into its upper and lower setting. The width 714 is that of the column's
 * panel, so x must be the panel's left edge. Dashes of 3 with gaps of 4 repeat every 7 pixels.
 */
const dashedLine = (id: string, name: string, x: number) =>
  onTab(
    PLAYBACK,
    rect(id, name, [x, 458, 714, 1], {
      fill: 'rgba(145,132,112,.3)',
      customCss: 'background: repeating-linear-gradient(90deg, rgba(145,132,112,.3) 0 3px, transparent 3px 7px);',
    }),
  )

/** The words under a speed slider. */
function speedScale(prefix: string, name: string, y: number): VisualUIElement[] {
  // The name is put together from the scale and the word, so the six words of the two scales have
  // distinct names as well as ids.
  const word = (step: string, content: string, x: number, w: number, textAlign: string) =>
    text(
      `${prefix}-scale-${step}`,
      name + content,
      content,
      [x, y, w, 22],
      { fontSize: 14, color: '#858985', fontFamily: PAPER_SERIF, textAlign },
      PLAYBACK,
    )
  // The y that callers pass is one pixel below the slider: the first ends at 396 + 34 = 430 and
  // its words start at 431, the second at 546 and 547.
  return [
    word('slow', '慢', 314, 70, 'left'),
    word('normal', '正常', 570, 78, 'center'),
    word('fast', '快', 808, 70, 'right'),
  ]
}

/**
 * Its centre, 208 + 4 = 212, is the right end of the accent line, which runs from 100 for 112
 * pixels. Moving the line means moving the diamond.
 */
const TITLE_DIAMOND = rect('spring-book-settings-title-diamond', '标题横线菱形端点', [208, 185, 8, 8], {
  fill: '#e77d68',
  customCss: 'transform: rotate(45deg);',
})

const VOLUME_PANEL_NAME = '音量设置分组底板'
/**
 * The order within this list is kept on the page, so the panels must precede the icons, dividers
 * and symbols that lie on them. The sound panels leave a gutter of 46 across, from 937 to 983, and
 * of 28 down, from 563 to 591. The playback columns are 714 wide and leave 44.
 */
const PANELS_AND_MARKS: readonly VisualUIElement[] = [
  ...headingLines('spring-book-sound', SOUND),
  ...headingLines('spring-book-playback', PLAYBACK),
  ...headingLines('spring-book-display', DISPLAY),
  panel('spring-book-volume-block-master', VOLUME_PANEL_NAME, [224, 342, 713, 221], SOUND),
  panel('spring-book-volume-block-bgm', VOLUME_PANEL_NAME, [983, 342, 713, 221], SOUND),
  panel('spring-book-volume-block-se', VOLUME_PANEL_NAME, [224, 591, 713, 221], SOUND),
  panel('spring-book-volume-block-voice', VOLUME_PANEL_NAME, [983, 591, 713, 221], SOUND),
  ...icon('spring-book-volume-master-icon', '◖', 258, 425, { tab: SOUND, accented: true }),
  ...icon('spring-book-volume-bgm-icon', '♪', 1017, 425, { tab: SOUND }),
  ...icon('spring-book-volume-se-icon', '≋', 258, 674, { tab: SOUND }),
  ...icon('spring-book-volume-voice-icon', '●', 1017, 674, { tab: SOUND }),
  panel('spring-book-playback-left-column', '速度设置分组底板', [224, 342, 714, 480], PLAYBACK),
  panel('spring-book-playback-right-column', '播放设置分组底板', [982, 342, 714, 480], PLAYBACK),
  dashedLine('spring-book-playback-left-divider', '速度设置分隔线', 224),
  dashedLine('spring-book-playback-right-divider', '播放设置分隔线', 982),
  symbol('spring-book-speed-symbol', '文字速度符号', 'text-speed', 254, 377, PLAYBACK),
  symbol('spring-book-auto-speed-symbol', '自动速度符号', 'auto-speed', 254, 493, PLAYBACK),
  symbol('spring-book-skip-symbol', '跳过模式符号', 'skip', 1012, 377, PLAYBACK),
  symbol('spring-book-stopvoice-symbol', '中断语音符号', 'stop-voice', 1012, 493, PLAYBACK),
  ...speedScale('spring-book-speed', '文字速度', 431),
  ...speedScale('spring-book-auto', '自动速度', 547),
  panel('spring-book-display-options-column', '显示设置分组底板', [224, 342, 1472, 480], DISPLAY),
  text('spring-book-display-fullscreen-symbol', '全屏符号', '⌗', [262, 377, 58, 44], glyphStyle(31), DISPLAY),
]

const ADDED = [TITLE_DIAMOND, ...PANELS_AND_MARKS]
/**
 * Used for two things: to drop the copies of an earlier run and to place the new ones in their
 * layer. An author's element with one of these ids would be replaced.
 */
const ADDED_IDS = new Set(ADDED.map(({ id }) => id))
const CARD_IDS = ['vol-card', 'text-card', 'display-card']

/** Each tab's panels lie above its card and below its controls. What belongs to no tab lies on top. */
export function springBookSettings(document: VisualUIDocument): VisualUIDocument {
  // Exits come from the page as it arrived. Where the source is missing or has no exit, withExit
  // hands back the shared element itself, so nothing later may change it in place.
  const added = ADDED.map((element) => withExit(element, exitOf(document, exitSource(element))))
  // Without this step a second layout would hold every addition twice.
  const others = document.elements.filter(({ id }) => !ADDED_IDS.has(id))
  // Only the paper and the decoration get the quick fade; other elements keep their own exits.
  const patched = withQuickPaperExit(applyElementPatches(others, PATCHES))
  // The sort works on a new array, so the incoming page keeps its order. Sorting is stable in
  // JavaScript: elements of one layer stay as they were, the page's own before the additions.
  return { ...document, elements: [...patched, ...added].sort((a, b) => layerOf(a) - layerOf(b)) }
}

/** The element of the page that an added one leaves with. */
function exitSource({ tab, style }: VisualUIElement): string {
  // Meant for the title's diamond, which is built without a tab.
  if (!tab) return 'title-accent'
  // The volume card and title stand in for those of all three tabs, so a playback panel also
  // leaves with 'vol-card'. Heading lines, icons and symbols go with 'vol-title'.
  return style === PANEL ? 'vol-card' : 'vol-title'
}

/**
 * Higher numbers lie further up. The order of the checks matters, because an element can meet
 * several of them and the first match wins.
 */
function layerOf({ id, tab }: VisualUIElement): number {
  if (id === 'mask') return 0
  if (id === SPRING_BOOK_DECORATION_ID) return 1
  // Must be asked before the tab: a card that carries one would otherwise land on layer 4 and
  // cover the panels.
  if (CARD_IDS.includes(id)) return 2
  // Also before the tab, which nearly all additions have. On layer 4 they would come after the
  // page's own controls and hide them.
  if (ADDED_IDS.has(id)) return 3
  // Controls of a tab get 4. The rest, such as an author's element without a tab, gets 5 and stays
  // above the tab contents.
  return tab ? 4 : 5
}
