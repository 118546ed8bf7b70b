// The drawn marks of the settings page: glyphs in circles on its sound tab, and symbols of strokes on its playback tab.
import type { VisualUIElement } from '@engine/types/visual-ui'
import { type RectRow, rectOf } from '../../templates/trees/part'
import { rect, text } from './elements'
import { ICON_FONT } from './fonts'

type Tab = VisualUIElement['tab']
type Mark =
  { kind: 'block'; part: string; row: RectRow } | { kind: 'stroke'; part: string; row: RectRow; rotation?: number }

/**
 * isUntouched has no part in this file, so recolouring INK affects the marks and the default glyph
 * colour together: drawMark and glyphStyle both read it.
 */
const INK = '#748797'
const ACCENT = '#e77d68'

const block = (part: string, row: RectRow): Mark => ({ kind: 'block', part, row })
const stroke = (part: string, row: RectRow, rotation?: number): Mark => ({ kind: 'stroke', part, row, rotation })
/**
 * Builds one arrowhead from two strokes centred on x. With x = 20 both rows start at 13 and are 14
 * wide, so their middle is 20; their vertical middles are 17 and 27, equally far from 22, the
 * middle of the 44-high group.
 */
const chevron = (part: string, x: number): Mark[] => [
  stroke(`${part}-upper`, [x - 7, 16, 14, 2], 45),
  stroke(`${part}-lower`, [x - 7, 26, 14, 2], -45),
]

/**
 * Rows are laid out within the 58 by 44 group that symbol makes, not on the page. Part names must
 * differ within one symbol, because drawMark builds element ids from them.
 */
const SYMBOLS = {
  'text-speed': [block('top', [17, 10, 24, 3]), block('stem', [27.5, 12, 3, 22]), block('base', [23, 31, 12, 3])],
  'auto-speed': [...chevron('first', 20), ...chevron('second', 33)],
  skip: [...chevron('arrow', 24), stroke('stop', [38, 11, 2, 22])],
  'stop-voice': [
    block('speaker-body', [14, 18, 6, 9]),
    stroke('speaker-top', [18, 14, 12, 2], -30),
    stroke('speaker-bottom', [18, 29, 12, 2], 30),
    stroke('speaker-back', [28, 13, 2, 20]),
    stroke('mute-forward', [34, 21, 10, 2], 45),
    stroke('mute-back', [34, 21, 10, 2], -45),
  ],
}

/**
 * x and y go into the group's rect alone, so moving a symbol leaves its marks' rows as they are.
 * The tab is likewise set on the group and not on the marks.
 */
export function symbol(
  id: string,
  name: string,
  kind: keyof typeof SYMBOLS,
  x: number,
  y: number,
  tab: Tab,
): VisualUIElement {
  return {
    id,
    type: 'group',
    name,
    rect: { x, y, w: 58, h: 44 },
    anchor: 'tl',
    tab,
    children: SYMBOLS[kind].map((mark) => drawMark(id, name, mark)),
  }
}

function drawMark(groupId: string, groupName: string, mark: Mark): VisualUIElement {
  const id = `${groupId}-${mark.part}`
  if (mark.kind === 'block') return rect(id, `${groupName}色块`, mark.row, { fill: INK, radius: 2 })
  // Spreading false adds no key, so a stroke without an angle gets no rotation entry at all, while
  // an explicit 0 would be kept.
  return {
    id,
    type: 'line',
    name: `${groupName}线条`,
    rect: rectOf(mark.row),
    anchor: 'tl',
    style: { color: INK, ...(mark.rotation !== undefined && { rotation: mark.rotation }) },
    props: { thickness: 2.5 },
  }
}

/** A glyph in a circle. */
export function icon(
  id: string,
  glyph: string,
  x: number,
  y: number,
  { tab, accented = false }: { tab: Tab; accented?: boolean },
): VisualUIElement[] {
  // Circle and glyph share this row, which keeps them aligned. The const assertion keeps it a
  // tuple of four; a plain number array would lose its length.
  const row = [x, y, 54, 54] as const
  const circle = rect(`${id}-circle`, '设置图标圆框', row, {
    fill: 'rgba(255,253,248,.08)',
    borderColor: accented ? 'rgba(231,125,104,.34)' : 'rgba(116,137,153,.28)',
    borderWidth: 1,
    radius: 999,
  })
  return [{ ...circle, tab }, text(id, '设置图标', glyph, row, glyphStyle(26, accented ? ACCENT : INK), tab)]
}

export function glyphStyle(fontSize: number, color = INK) {
  return { fontSize, color, fontFamily: ICON_FONT, textAlign: 'center' }
}
