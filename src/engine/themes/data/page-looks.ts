// How widgets look where an element says nothing. Stored documents and templates name a look by its id. The renderer
// finds the record of a page once, and its widgets ask the record instead of comparing ids.
import { formatColorToken, parseCssColor } from '@engine/base/css-color'
import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIStylePreset } from '@engine/types/visual-ui'
import type { VisualUIToolbarAction } from '@engine/types/visual-ui-runtime'
import { MONOSPACE_FONT, SPRING_BOOK_FONT_LATIN_SERIF } from '@engine/ui/visual-ui/styles/font-stacks'
import { SPRING_BOOK_SHELL_RECIPE } from './recipes'

export interface PageLook {
  readonly id: VisualUIStylePreset
  /** Whether texts are light, on a dark ground. */
  readonly isDark: boolean
  readonly accent: string
  /** Whose colours the character tabs of a gallery take on a page without a theme. */
  readonly tabsTheme: PersonalizationShellThemeId
  /** Which shadows of a document are drawn. On a light page they look like dirt. */
  readonly shadows: 'all' | 'of boxes' | 'none'
  /** Whether save and gallery pages take the layout and the card colours of the theme that their elements name. */
  readonly wearsShellLayouts: boolean
  /** Panels, toolbars and the rows of the history are sheets of paper, with a ground and edges of their own. */
  readonly isPaper: boolean
  /** Outlines are drawn in place of the characters that stand for icons in templates. */
  readonly hasLineIcons: boolean

  readonly dialog: Readonly<{
    text: string
    fill: string
    field: Readonly<Record<'fill' | 'focusedFill' | 'border' | 'error' | 'placeholder' | 'onAccent', string>>
  }>
  readonly gallery: Readonly<{
    /** The cards take the whole element, and the pager stands below it. */
    cardsFillElement: boolean
    /** Added to the author's gap, for cards with wide shadows. */
    extraColumnGapPx: number
    extraMusicColumnGapPx: number
    detail: Readonly<{ backdropColor: string; backdropBlurPx: number; paddingPx: number }>
  }>
  readonly history: Readonly<{ paperRowHeight: number; hasScrollControls: boolean; scrollControlsWidth: number }>
  readonly saveGrid: Readonly<{ maxGap: number; numberFont: string; numbersEmptySlots: boolean }>
  readonly slider: Readonly<{
    trackColor: string
    /** Absent means the accent of the element. */
    thumbColor?: string
    thumbSize: number
    ringColor: string
    ringWidth: number
    shadow: string
  }>
  readonly switch: Readonly<Record<'trackOff' | 'borderOff' | 'thumbOn' | 'thumbOff', string>>
  readonly tabs: Readonly<{
    colors: Readonly<
      Record<
        'active' | 'inactive' | 'hover' | 'frame' | 'barLine' | 'bar' | 'content' | 'contentEdge' | 'indicator',
        string
      >
    >
    /** Whether a tab that is not active takes the colour of the element's text. */
    inactiveFollowsText: boolean
    hoverOffsetY: number
    /** The line under the active tab. `flower` is a character that stands on its middle. */
    marker: Readonly<{ bottom: number; inset?: number; height: number; flower?: string }>
  }>
  readonly toolbar: Readonly<{
    color: string
    borderColor: string
    fill: string
    shadow: string
    letterSpacing: number
    /** Of a button under the pointer and of a mode that is on. Absent means tints of the accent. */
    states?: Readonly<{ activeBackground: string; hoverBackground: string; activeBorder?: string }>
    /** What differs from the usual labels and characters of the buttons. */
    wording: Readonly<Partial<Record<VisualUIToolbarAction, Readonly<{ label: string; icon?: string }>>>>
  }>
}

const dark: PageLook = {
  id: 'dark',
  isDark: true,
  accent: '#7fd4c8',
  tabsTheme: 'classic',
  shadows: 'all',
  wearsShellLayouts: true,
  isPaper: false,
  hasLineIcons: false,
  dialog: {
    text: '#f4f8f7',
    fill: 'rgba(9,18,27,.98)',
    field: {
      fill: 'rgba(2,8,14,.55)',
      focusedFill: 'rgba(2,8,14,.72)',
      border: 'rgba(170,210,204,.22)',
      error: '#e98b86',
      placeholder: 'rgba(226,239,237,.46)',
      onAccent: '#071411',
    },
  },
  gallery: {
    cardsFillElement: false,
    extraColumnGapPx: 0,
    extraMusicColumnGapPx: 0,
    detail: { backdropColor: 'rgba(3,5,4,0.94)', backdropBlurPx: 0, paddingPx: 24 },
  },
  history: { paperRowHeight: 132, hasScrollControls: false, scrollControlsWidth: 62 },
  saveGrid: { maxGap: 16, numberFont: MONOSPACE_FONT, numbersEmptySlots: false },
  slider: {
    trackColor: 'rgba(245,245,240,0.15)',
    thumbColor: '#f5efe4',
    thumbSize: 22,
    ringColor: '',
    ringWidth: 0,
    shadow: '0 2px 8px rgba(0,0,0,0.5)',
  },
  switch: {
    trackOff: 'rgba(245,245,240,0.18)',
    borderOff: 'rgba(245,245,240,0.3)',
    thumbOn: '#1a1206',
    thumbOff: '#f5efe4',
  },
  tabs: {
    colors: {
      active: '#eef4f8',
      inactive: 'rgba(220,232,242,0.55)',
      hover: 'rgba(232,240,247,0.85)',
      frame: 'rgba(150,180,210,0.12)',
      barLine: 'rgba(150,180,210,0.08)',
      bar: 'rgba(10,18,28,0.32)',
      content: 'rgba(127,212,200,0.025)',
      contentEdge: 'rgba(150,180,210,0.04)',
      indicator: '#7fd4c8, #5eb8d4',
    },
    inactiveFollowsText: true,
    hoverOffsetY: 0,
    marker: { bottom: 0, height: 2 },
  },
  toolbar: {
    color: '#e8edf2',
    borderColor: 'rgba(127,212,200,0.28)',
    fill: 'rgba(8, 13, 20, 0.86)',
    shadow: 'inset 0 1px 0 rgba(255,255,255,.06), 0 16px 40px rgba(0,0,0,.42)',
    letterSpacing: 1,
    states: {
      activeBackground: 'linear-gradient(180deg, rgba(28,54,60,.96), rgba(8,24,30,.96))',
      hoverBackground: 'linear-gradient(180deg, rgba(26,38,46,.94), rgba(9,18,25,.94))',
    },
    wording: {},
  },
}

const light: PageLook = {
  ...dark,
  id: 'light',
  isDark: false,
  accent: '#2b8074',
  tabsTheme: 'literary',
  shadows: 'none',
  dialog: {
    text: '#071411',
    fill: 'rgba(231,240,247,.98)',
    field: {
      fill: 'rgba(248,252,253,.88)',
      focusedFill: 'rgba(255,255,255,.98)',
      border: 'rgba(43,128,116,.32)',
      error: '#b84a4a',
      placeholder: 'rgba(42,65,74,.6)',
      onAccent: '#071411',
    },
  },
  tabs: {
    ...dark.tabs,
    colors: {
      active: '#071411',
      inactive: 'rgba(24,48,59,0.62)',
      hover: 'rgba(20,68,64,0.86)',
      frame: 'rgba(43,128,116,0.2)',
      barLine: 'rgba(43,128,116,0.14)',
      bar: 'rgba(245,250,252,0.46)',
      content: 'rgba(43,128,116,0.04)',
      contentEdge: 'rgba(91,110,121,0.06)',
      indicator: '#2b8074, #3f8292',
    },
  },
  toolbar: {
    color: '#071411',
    borderColor: 'rgba(43,128,116,0.24)',
    fill: 'rgba(236,244,248,0.9)',
    shadow: '0 10px 28px rgba(24,48,56,.14)',
    letterSpacing: 1,
    wording: {},
  },
}

const paper = SPRING_BOOK_SHELL_RECIPE.palette

function tint(color: string, alpha: number): string {
  const parsed = parseCssColor(color)
  return parsed ? formatColorToken({ ...parsed, notation: 'rgba', alpha }) : color
}

const springBook: PageLook = {
  id: 'spring-book',
  isDark: false,
  accent: paper.accent,
  tabsTheme: 'spring-book',
  // The rings and paper edges of widgets are box shadows.
  shadows: 'of boxes',
  wearsShellLayouts: false,
  isPaper: true,
  hasLineIcons: true,
  dialog: {
    text: paper.text,
    fill: 'rgba(250,246,237,.98)',
    field: {
      fill: 'rgba(255,253,248,.88)',
      focusedFill: 'rgba(255,255,255,.98)',
      border: 'rgba(189,159,137,.46)',
      error: '#b84a4a',
      placeholder: 'rgba(104,113,119,.62)',
      onAccent: '#fffaf4',
    },
  },
  gallery: {
    cardsFillElement: true,
    extraColumnGapPx: 2,
    extraMusicColumnGapPx: 8,
    detail: { backdropColor: 'rgba(60,61,59,.32)', backdropBlurPx: 10, paddingPx: 0 },
  },
  history: { paperRowHeight: 130, hasScrollControls: true, scrollControlsWidth: 92 },
  saveGrid: { maxGap: 24, numberFont: SPRING_BOOK_FONT_LATIN_SERIF, numbersEmptySlots: true },
  slider: {
    trackColor: '#b8c4cc',
    thumbSize: 23,
    ringColor: '#fff8ef',
    ringWidth: 3,
    shadow: '0 0 0 4px rgba(211,116,98,.42), 0 4px 11px rgba(118,80,70,.18)',
  },
  switch: { trackOff: '#b8c4ca', borderOff: '#b8c4ca', thumbOn: '#fffaf2', thumbOff: '#fffaf2' },
  tabs: {
    colors: {
      active: paper.text,
      inactive: 'rgba(91,110,121,0.68)',
      hover: tint(paper.accent, 0.9),
      frame: 'rgba(189,159,137,0.34)',
      barLine: 'rgba(189,159,137,0.24)',
      bar: 'rgba(255,253,248,0.52)',
      content: tint(paper.accent, 0.045),
      contentEdge: 'rgba(91,110,121,0.06)',
      indicator: `${paper.accent}, #9eacbd`,
    },
    inactiveFollowsText: false,
    hoverOffsetY: -2,
    marker: { bottom: -2, inset: 18, height: 4, flower: '✿' },
  },
  toolbar: {
    color: paper.text,
    borderColor: 'rgba(189,159,137,0.42)',
    fill: 'rgba(249,245,237,.98)',
    shadow: '0 -8px 24px rgba(96,78,62,.14), inset 0 1px 0 rgba(255,255,255,.86)',
    letterSpacing: 2,
    states: {
      activeBackground: 'linear-gradient(180deg, rgba(255,250,244,.94), rgba(252,235,227,.88))',
      hoverBackground: 'rgba(255,255,255,.54)',
      activeBorder: 'rgba(232,126,112,.8)',
    },
    wording: {
      skip: { label: '快进', icon: '≫' },
      auto: { label: '自动', icon: '▷' },
      save: { label: '保存', icon: '▣' },
      load: { label: '读取', icon: '▤' },
      quickSave: { label: '快存', icon: '↧' },
      quickLoad: { label: '快读', icon: '↥' },
      history: { label: '回看', icon: '◷' },
      settings: { label: '设置', icon: '✿' },
      hide: { label: '隐藏', icon: '◌' },
      // The paper strip gives every button the same share, which the usual label overruns.
      jumpToChoice: { label: '下个选项' },
    },
  },
}

export const PAGE_LOOKS: Readonly<Record<VisualUIStylePreset, PageLook>> = { dark, light, 'spring-book': springBook }
