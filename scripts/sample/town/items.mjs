// What the player may be given, and the drawing of each.
import { dot, line, shape } from '../pictures/svg.mjs'

/** @import { Drawing } from '../pictures/svg.mjs' */

const INK = '#141414'
/**
 * These colours and part must stand above ITEMS: its drawings are built while the module loads,
 * and reading a const before its declaration throws. The drawings are therefore made once, and
 * whoever reads an item gets the same arrays.
 */
const RED = '#c51926'
/**
 * Used for light bodies of many kinds, such as the cup of the latte and the shell of the gamepad,
 * so a new value changes more than the paper things.
 */
const PAPER = '#fff6e4'

/**
 * The frame in which the items are drawn, with coordinates running from 0 to 48 both ways. part
 * strokes its outline 2.4 wide, half of it outside the path, so a path needs at least 1.2 to spare
 * at the edges. The coupon's body, from x 5 to 43, is painted from 3.8 to 44.2, and its half-round
 * notches of radius 4 bite inwards to x 9 and x 39.
 */
export const ICON = { x: 0, y: 0, width: 48, height: 48 }

/** @type {(d: string, fill: string) => Drawing} */
const part = (d, fill) => [shape(d, fill), line(d, INK, 2.4)]

/** @type {Record<'old-journals' | 'latte' | 'blue' | 'wind' | 'coupon' | 'invoice' | 'screw' | 'gamepad', { name: string, rarity: string, effects: Record<string, number>, drawing: Drawing }>} */
export const ITEMS = {
  'old-journals': {
    name: '旧刊合订本',
    rarity: '普通',
    effects: { writing: 2 },
    drawing: [
      part('M8 30H40V40H8Z', '#4d8f8d'),
      part('M10 20H42V30H10Z', PAPER),
      part('M7 10H38V20H7Z', RED),
      line('M24 8V42M12 15H18M14 25H20', INK),
    ],
  },
  latte: {
    name: '栗子拿铁',
    rarity: '普通',
    effects: { progress: 2 },
    drawing: [
      part('M10 18H36L33 41H13Z', PAPER),
      part('M11 26H35L34 34H12Z', '#a9542f'),
      part('M8 12H38V18H8Z', RED),
      line('M20 8Q17 5 20 2M27 8Q24 5 27 2', INK),
    ],
  },
  blue: {
    name: '还没有名字的蓝',
    rarity: '稀有',
    effects: { art: 2, progress: 1 },
    drawing: [
      part('M12 16H36L33 42H15Z', PAPER),
      part('M14 22H34L32.5 34Q24 38 15.5 34Z', '#5573b0'),
      line('M30 20L40 4', '#a9683f', 4),
      dot(40, 5, 3.4, '#5573b0'),
    ],
  },
  wind: {
    name: '一小卷风',
    rarity: '稀有',
    effects: { art: 1, progress: 2 },
    drawing: [
      part('M10 14H36V36H10Z', '#d9eef2'),
      part('M36 12Q43 12 43 18T36 24ZM10 26Q4 26 4 32T10 38Z', PAPER),
      line('M15 22H26Q31 22 30 18M15 28H30M15 33H22', RED),
    ],
  },
  coupon: {
    name: '铜铃印刷折扣券',
    rarity: '普通',
    effects: { budget: 60 },
    drawing: [
      part('M5 14H43V21A4 4 0 0 0 43 29V36H5V29A4 4 0 0 0 5 21Z', '#f3bd59'),
      line('M30 15V35', INK, 2),
      dot(16, 21, 3, RED),
      dot(22, 30, 3, RED),
      line('M23 19L14 32', INK),
    ],
  },
  invoice: {
    name: '三十年前的发票',
    rarity: '稀有',
    effects: { budgeting: 2, budget: 30 },
    drawing: [
      part('M10 5H38V42L33 38L28 42L24 38L19 42L15 38L10 42Z', PAPER),
      line('M16 13H32M16 20H32M16 27H24', INK),
      part('M27 24H34V31H27Z', RED),
    ],
  },
  screw: {
    name: '多出来的螺丝',
    rarity: '普通',
    effects: { engineering: 1, progress: 1 },
    drawing: [
      part('M20 18H28V38L24 44L20 38Z', '#c9ccd9'),
      part('M12 8H36V18H12Z', '#9cbbeb'),
      line('M19 13H29M20 25L28 22M20 31L28 28M20 37L28 34', INK),
    ],
  },
  gamepad: {
    name: '试作型手柄',
    rarity: '珍贵',
    effects: { engineering: 2, progress: 3 },
    drawing: [
      part('M14 14H34C42 14 46 36 41 38C37 39 35 32 31 30H17C13 32 11 39 7 38C2 36 6 14 14 14Z', PAPER),
      line('M16 18V26M12 22H20', INK),
      dot(31, 19, 2.8, RED),
      dot(35, 24, 2.8, '#4d8f8d'),
    ],
  },
}
