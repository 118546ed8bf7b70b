// The notebook that all campus-notes pages are written in: its type, inks, papers and buttons.
import type { VisualUIElement, VisualUIProps, VisualUIStyle } from '@engine/types/visual-ui'
import { rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import { CAMPUS_NOTES_SHELL_RECIPE } from '../../data/authored-theme-recipes'
import type { ElementEdit } from '../edit-page'

export const PALETTE = CAMPUS_NOTES_SHELL_RECIPE.palette

/** What the pages write with beside the palette. */
export const INK = {
  navy: '#17304d',
  body: '#303b48',
  red: '#c84c43',
  tabRed: '#cf5141',
  gold: '#b9914d',
} as const

export const PAGE_FONT = '"FangSong", "STFangsong", "Songti SC", "Noto Serif CJK SC", serif'
/** For captions and numerals. */
export const LATIN_FONT = 'Georgia, serif'
/** For the "×" of the round close button, which is thin in these families. */
const CROSS_FONT = "'Songti SC', 'SimSun', serif"

export const campusPicture = (file: string): string => `ui/presets/campus-notes/${file}`

interface Writing {
  size: number
  color: string
  spacing?: number
  align?: 'left' | 'center' | 'right'
}

/** Bold brush type, which all Chinese text on these pages is set in. */
export function writing({ size, color, spacing, align }: Writing): VisualUIStyle {
  return {
    fontFamily: PAGE_FONT,
    fontSize: size,
    fontWeight: 700,
    color,
    ...(spacing !== undefined && { letterSpacing: spacing }),
    ...(align && { textAlign: align }),
  }
}

/** A row of golden stitches, as a background of any height. */
export const STITCHES = 'repeating-linear-gradient(90deg,rgba(226,195,131,.7) 0 10px,transparent 10px 16px)'

/** Lets only the element's custom CSS or its picture show. */
export const UNPAINTED = { fill: 'transparent', borderColor: 'transparent', borderWidth: 0, radius: 0 } as const

/** What a dialog lays over the stage. */
export const VEIL: ElementEdit = { style: { fill: '#1d2c404d', backdropBlur: 0, customCss: '' } }

interface ButtonCss {
  /** Declarations that always hold. */
  rest?: string
  /** Milliseconds that each property takes to change. */
  easedMs: Readonly<Record<string, number>>
  /** Under the pointer and with keyboard focus. */
  raised: string
  pressed: string
  /** An attribute selector that keeps the button raised, such as `[aria-pressed="true"]`. */
  raisedWhile?: string
}

export function buttonCss({ rest = '', easedMs, raised, pressed, raisedWhile }: ButtonCss): string {
  const eased = Object.entries(easedMs).map(([property, ms]) => `${property} ${ms}ms ease`)
  const states = [':hover', ':focus-visible', ...(raisedWhile ? [raisedWhile] : [])].map((state) => `&${state}`)
  return `${rest} transition: ${eased.join(', ')}; ${states.join(', ')} { ${raised} } &:active { ${pressed} }`.trim()
}

/** A slip of paper with a white inner edge. Red stitches run around it when it is raised. */
export const PAPER_BUTTON: VisualUIStyle = {
  ...writing({ size: 25, color: INK.body, spacing: 3, align: 'center' }),
  fill: 'rgba(250,246,237,.92)',
  borderColor: 'rgba(111,92,64,.48)',
  borderWidth: 1,
  radius: 6,
  customCss: buttonCss({
    rest: 'box-shadow: inset 0 0 0 4px rgba(255,255,255,.48), 0 7px 15px rgba(17,31,48,.14);',
    easedMs: { color: 150, 'border-color': 150, transform: 130, 'box-shadow': 150, filter: 150 },
    raised:
      'outline: 2px dashed rgba(200,76,67,.58); outline-offset: 4px; filter: brightness(1.04); transform: translateY(-2px);',
    pressed: 'transform: translateY(2px) scale(.985);',
  }),
}

export const TURNING_CLOSE_CSS = buttonCss({
  easedMs: { transform: 260 },
  raised: 'outline: none; transform: rotate(90deg);',
  pressed: 'transform: rotate(90deg) scale(.94);',
})

interface CloseButton {
  id: string
  /** The top left corner. */
  at: readonly [x: number, y: number]
  props?: VisualUIProps
}

/** The round "×" at the top right of every campus-notes page. */
export function closeButton({ id, at: [x, y], props }: CloseButton): VisualUIElement {
  return {
    id,
    type: 'button',
    name: '按钮_关闭当前界面',
    rect: rectOf([x, y, 68, 68]),
    anchor: 'tr',
    style: {
      fontFamily: CROSS_FONT,
      fontSize: 47,
      fontWeight: 300,
      textAlign: 'center',
      color: INK.navy,
      fill: 'rgba(250,246,237,.66)',
      borderColor: INK.navy,
      borderWidth: 2,
      radius: 999,
      opacity: 100,
      customCss: TURNING_CLOSE_CSS,
    },
    animation: {
      enter: { preset: 'scale', durationMs: 320, delayMs: 200 },
      exit: { preset: 'shrink', durationMs: 180, delayMs: 0 },
    },
    props: { text: '×', ...props },
    events: { onClick: { type: 'ui.close' } },
  }
}

interface PageBackground {
  id: string
  name: string
  file: string
}

/** A picture behind the whole page. */
export function pageBackground({ id, name, file }: PageBackground): VisualUIElement {
  return {
    id,
    type: 'image',
    name,
    rect: rectOf([0, 0, 1920, 1080]),
    anchor: 'tl',
    style: { radius: 0, opacity: 100 },
    props: { asset: campusPicture(file), fit: 'fill' },
  }
}

interface RuledPaper {
  /** A speck of white, and the size of the tile that repeats it. */
  speck: string
  tile: string
  fibre: string
  ruleEveryPx: number
  rule: string
  sheet: string
}

/** Specks, fibres and ruled lines over a sheet, for an element that paints nothing else. */
export function ruledPaperCss({ speck, tile, fibre, ruleEveryPx, rule, sheet }: RuledPaper): string {
  const layers = [
    speck,
    `repeating-linear-gradient(4deg,${fibre} 0 1px,transparent 1px 5px)`,
    `repeating-linear-gradient(0deg,transparent 0 ${ruleEveryPx - 1}px,${rule} ${ruleEveryPx - 1}px ${ruleEveryPx}px)`,
    sheet,
  ]
  return `background: ${layers.join(', ')} !important; background-size: ${tile}, auto, auto, auto !important;`
}

/** A background of squared paper. */
export const gridPaper = (line: string, sheet: string): string =>
  `linear-gradient(${line} 1px,transparent 1px) 0 0 / 40px 40px, linear-gradient(90deg,${line} 1px,transparent 1px) 0 0 / 40px 40px, ${sheet}`
