/*
 * Paints a post office in the evening as three pictures stacked from back to front: `view`
 * outside, `room` with an opening for the window, and `counter` in front. `WINDOW` ties the first
 * two together, because `room` cuts it out of the wall and then draws the frame along the same
 * path. Smaller helpers draw an object around its own origin and move it into place, so their
 * coordinates are local. Many positions are plain numbers that must agree between objects, such as
 * a shelf top and the parcels on it.
 */
import {
  blurred,
  box,
  dot,
  faded,
  glow,
  line,
  linear,
  mirrored,
  moved,
  oval,
  radial,
  seeded,
  shape,
  strokes,
  times,
  vertical,
  within,
} from '../svg.mjs'
import { cloud, frayed, ripples, stars } from './nature.mjs'

/** @import { Drawing } from '../svg.mjs' */

const WINDOW = 'M730 660V300Q730 140 960 140T1190 300V660Z'
/**
 * The outer rectangle runs down, right and up, while `WINDOW` runs up, right and down. Under SVG's
 * default nonzero fill rule these opposite directions cancel inside the arch and leave a hole.
 * Reversing either path would fill the window in.
 */
const WALL = `M0 0V1080H1920V0Z${WINDOW}`
const WOOD = { dark: '#321c18', base: '#623822', light: '#b9783f' }
/**
 * `pigeonholes` picks from these at random, while the seven cards strung across `room` take them
 * in turn, so with five papers the sixth card repeats the first.
 */
const PAPERS = ['#f6e3bd', '#e8c794', '#fbf0d8', '#c9cfd0', '#dfa988']

export function view() {
  // Used only for the roof heights, one draw per house; `stars`, `cloud` and `ripples` seed
  // themselves.
  const random = seeded(3)
  return [
    box(0, 0, 1920, 1080, vertical(120, 520, '#172660, #34549c 0.55, #8590c4 0.88, #dca8b0')),
    stars(420, 420),
    frayed(
      '0.01 0.03',
      36,
      cloud(820, 410, 380, 40, '#4a5c9f', '#b79cc4'),
      cloud(1150, 330, 300, 30, '#35498d', '#7f86c0'),
    ),
    box(0, 520, 1920, 560, vertical(520, 680, '#6478b4, #22387a')),
    ripples(520, 960, 600, 500, '#b0bcea77'),
    shape('M1010 528l22-34q70-14 130 4t240-30v64ZM1064 492l3-52l5-8l5 8l3 52Z', '#222c62'),
    blurred(3, shape('M1072 442L760 404V456Z', linear(1072, 0, 760, 0, '#fff0c0aa, #fff0c000'))),
    glow(1072, 442, 40, 40, '#fff0c0'),
    times(14, (index) => {
      // Houses start 62 apart but are 64 wide, so neighbours overlap by 2 and no sea shows between
      // them. The row runs from 540 to beyond 1400, past both sides of the window at 730 and 1190.
      const [x, y] = [540 + index * 62, random(590, 630)]
      return [
        shape(`M${x} 760V${y}h-6l38-26l38 26h-6V760Z`, index % 2 ? '#18214c' : '#202b5c'),
        glow(x + 30, y + 16, 26, 26, '#ffbe6c', 0.6),
        box(x + 24, y + 8, 12, 15, '#ffd98e'),
      ]
    }),
  ]
}

/**
 * Drawn around its own middle so that a caller can rotate it in place. Face up it shows a stamp
 * and address lines, otherwise the fold of the flap.
 */
const letter = (paper = '', isFaceUp = false) => [
  box(-26, -17, 52, 35, '#321c1866', 2),
  box(-25, -15, 50, 32, paper, 1),
  isFaceUp
    ? [box(12, -11, 9, 11, '#c4604c'), line('M-17 2H6M-17 8H-2', '#8a6640', 1.2)]
    : line('M-24-14L0 4L24-14', '#a88354', 1.2),
]

/** @type {(left: number, top: number, columns: number, rows: number) => Drawing} */
function pigeonholes(left, top, columns, rows) {
  // Seeding from `left` gives the two cabinets different contents. All holes share this generator,
  // so a change to the draws in one hole alters every hole after it.
  const random = seeded(left)
  // The index counts along rows: with 6 columns, hole 8 is column 2, row 1, moved by 176 and 86.
  // The inner side wall appears on the side away from the stage's middle, x = 960. A hole holds
  // either one package or zero to four letters, each letter 6 lower than the last; four is the
  // rarest, as only draws from 4 to 4.4 give it.
  const hole = (index = 0) =>
    moved(
      `translate(${left + (index % columns) * 88} ${top + Math.floor(index / columns) * 86})`,
      box(0, 0, 78, 70, vertical(0, 70, '#1e1010, #45261a')),
      shape(left < 960 ? 'M0 0l12 6v56L0 70Z' : 'M78 0l-12 6v56l12 8Z', '#7c482888'),
      shape('M0 70l10-8h58l10 8Z', '#8d552e'),
      random(0, 1) < 0.14
        ? [box(16, 32, 48, 35, '#bd8a54', 2), line('M40 32v35M16 49h48', '#f2dcae', 1.5)]
        : times(Math.floor(random(0, 4.4)), (sheet) =>
            moved(
              `translate(${random(35, 43)} ${38 + sheet * 6}) rotate(${random(-14, 14)})`,
              letter(PAPERS[Math.floor(random(0, PAPERS.length))], random(0, 1) < 0.5),
            ),
          ),
      box(0, 0, 78, 30, vertical(0, 30, '#140a0aaa, #140a0a00')),
      box(0, 70, 78, 10, WOOD.base),
      box(0, 70, 78, 2, WOOD.light),
      box(27, 74, 24, 8, '#dcb268', 1),
    )
  // Six columns give 550. Starting 16 left of the first hole, the case ends at left + 534, which
  // is 16 past the last hole's edge at left + 518.
  const [width, height] = [columns * 88 + 22, rows * 86 + 24]
  // The top board begins at top - 36, and `room` stands parcels at exactly that height: 174 for
  // the cabinet at 210 and 260 for the one at 296. Moving a cabinet means moving its parcels too.
  return [
    blurred(14, box(left - 26, top - 10, width + 20, height + 30, '#1e101099')),
    box(left - 16, top - 16, width, height, WOOD.base),
    box(left - 28, top - 36, width + 24, 22, vertical(top - 36, top - 14, `${WOOD.light}, ${WOOD.dark}`), 3),
    times(columns * rows, hole),
  ]
}

/** @type {(x: number, y: number, width: number, height: number) => Drawing} Standing on `y`. */
const parcel = (x, y, width, height) =>
  moved(
    `translate(${x} ${y - height})`,
    blurred(5, oval(width / 2, height, width * 0.6, 6, '#1e1010aa')),
    box(0, 0, width, height, linear(0, 0, width, height, '#c99556, #855228'), 3),
    line(`M${width * 0.4} 0v${height}M0 ${height / 2}h${width}`, '#f6e3bd', 2),
    box(width * 0.55, height * 0.12, width * 0.32, height * 0.26, '#fbf0d8'),
  )

/** @type {(x: number, y: number) => Drawing} */
const pendant = (x, y) =>
  moved(
    `translate(${x} ${y})`,
    line(`M0 ${-y}V-50`, '#1e1010', 4),
    blurred(18, shape('M-60 0L-300 640H300L60 0Z', vertical(0, 640, '#ffd58c55, #ffd58c00'))),
    glow(0, 20, 380, 340, '#ffb85c', 0.6),
    shape('M-78 0Q-66-44-14-52V-68H14V-52Q66-44 78 0Z', linear(-78, 0, 78, 0, '#16302a, #3f7a5c 0.35, #14282a')),
    oval(0, 0, 78, 11, '#ffe2a4'),
    glow(0, 10, 110, 70, '#fff3cc'),
    dot(0, 6, 17, '#fffef4'),
  )

function pottedPlant() {
  const random = seeded(6)
  // The origin is on the sill. Leaves turn about a point 40 above it, just inside the pot, and the
  // pot is painted last to hide where they meet.
  return moved(
    'translate(790 656)',
    times(26, () =>
      moved(
        `translate(0 -40) rotate(${random(-80, 80)})`,
        strokes(random(0, 1) < 0.5 ? '#2f5a40' : '#54804a', 13, `0 0 0 -30 4 -50 12 ${-random(50, 96)}`),
      ),
    ),
    shape('M-28-44H28L20 0H-20Z', linear(-28, 0, 28, 0, '#cf7f4c, #7c3f2a')),
  )
}

/**
 * The tail reaches about y = 713, below the sill's lower edge at 680, so the cat has to be painted
 * after the sill.
 */
const sleepingCat = () =>
  moved(
    'translate(1090 657)',
    shape('M-52 0C-70-14-64-36-56-42L-56-60L-40-48L-28-48L-14-58L-13-42C20-66 70-50 66 0Z', '#dd9a55'),
    shape('M-14-6Q30-18 66-16V0H-14Z', '#b8733c'),
    strokes('#a55f30', 6, '8 -52 14 -44 14 -36 12 -26', '26 -52 32 -44 32 -36 30 -26', '44 -46 49 -40 49 -32 47 -24'),
    line('M-51-26q5 5 10 0M-32-26q5 5 10 0', WOOD.dark),
    line('M60-6C84 4 70 36 78 56', '#cb8646', 12),
  )

/**
 * The wall comes first and the window bars, frame and sill cover its cut edge. The hanging cards
 * follow a curve: the middle one is at y = 104, and the outer ones are 25.2 higher and tilted 12
 * degrees.
 */
export const room = () => [
  shape(WALL, vertical(0, 800, '#4b2c22, #a56e40 0.45, #86532f')),
  box(0, 700, 1920, 380, WOOD.dark),
  times(48, (index) => box(index * 40 + 2, 716, 36, 364, index % 3 ? '#55301f' : '#5e3622')),
  box(0, 700, 1920, 16, vertical(700, 716, `${WOOD.light}, ${WOOD.dark}`)),
  within(WINDOW, faded(0.07, shape('M730 520L1050 140h90L730 630Z', '#fff'))),
  line('M884 146V660M1036 146V660M730 310H1190M730 486H1190', WOOD.dark, 9),
  line(WINDOW, WOOD.dark, 32),
  line(WINDOW, WOOD.base, 18),
  box(690, 656, 540, 24, vertical(656, 680, `#dc9c58, ${WOOD.base} 0.4, ${WOOD.dark}`), 3),
  pottedPlant(),
  sleepingCat(),
  pigeonholes(70, 210, 6, 6),
  pigeonholes(1330, 296, 6, 5),
  [parcel(90, 174, 130, 70), parcel(470, 174, 84, 48), parcel(1750, 260, 110, 76), parcel(1670, 260, 70, 44)],
  moved(
    'translate(1420 160)',
    dot(0, 5, 60, '#1e101066'),
    dot(0, 0, 58, WOOD.dark),
    dot(0, 0, 48, '#ecd2a0'),
    times(12, (hour) => moved(`rotate(${hour * 30})`, line('M0-43v7', WOOD.dark, 2.5))),
    line('M-17 19L0 0L30 19', WOOD.dark, 4),
  ),
  box(0, 0, 1920, 54, vertical(0, 54, `#1e1010, ${WOOD.dark}`)),
  line('M620 60Q960 150 1300 60', '#2a1614'),
  times(7, (index) =>
    moved(
      `translate(${705 + index * 85} ${104 - (index - 3) ** 2 * 2.8}) rotate(${(3 - index) * 4})`,
      box(-24, 0, 48, 34, PAPERS[index % PAPERS.length] ?? ''),
      box(-20, 5, 22, 24, index % 2 ? '#5f84a4' : '#c4705a'),
      box(-2, -6, 4, 12, WOOD.light),
    ),
  ),
  within(WALL, oval(960, 520, 1400, 860, radial('#1a0c1400 0.5, #1a0c14cc')), pendant(330, 150), pendant(1640, 150)),
]

/**
 * Only one arm is spelled out, with its pan centred under the beam's end at x = 86; `mirrored`
 * supplies the other side.
 */
const scales = () =>
  moved(
    'translate(1420 868)',
    shape('M-54 0Q-40-20-7-22L-4-170H4L7-22Q40-20 54 0Z', linear(-30, 0, 30, 0, '#ffdf8e, #96642a')),
    mirrored(
      line('M0-160H86', '#d9a850', 6),
      line('M86-160L54-66M86-160L118-66', '#d9a850', 1.5),
      shape('M48-66H124Q86-36 48-66Z', '#d9a850'),
    ),
    dot(0, -172, 9, '#ffdf8e'),
  )

/**
 * Passed straight to `map`, which also hands over an index, so a second parameter here would
 * receive it. In the transforms used, the rotation applies before the squash to 0.42, which makes
 * the letter look as if it lies flat.
 */
const envelope = (transform = '') =>
  moved(
    transform,
    box(-68, -38, 140, 90, '#321c1855'),
    box(-70, -44, 140, 88, '#fbecca'),
    line('M-70-44L0 8L70-44', '#c4a070', 2.5),
    dot(0, 6, 11, '#b8403f'),
  )

export function counter() {
  // The wood grain uses five draws for each of its 60 lines before the dust specks take theirs, so
  // changing the number of lines also moves the specks.
  const random = seeded(9)
  // Shadows under the scales and stamp are painted before those objects and placed by hand to
  // match them. The smaller left parcel stands on the larger: 900 - 120 = 780.
  return [
    box(0, 840, 1920, 130, vertical(840, 970, '#a3642f, #74401f')),
    times(60, () =>
      line(
        `M${random(-200, 1900)} ${random(846, 966)}q200 ${random(-5, 5)} ${random(300, 600)} 0`,
        '#43220f30',
        random(1, 2.5),
      ),
    ),
    [380, 1560].map((x) => glow(x, 890, 480, 70, '#ffcf86', 0.6)),
    glow(960, 870, 260, 36, '#9fb6f5', 0.3),
    [
      [1420, 870, 74],
      [1180, 911, 36],
    ].map(([x, y, reach]) => blurred(4, line(`M${x} ${y}h${reach}M${x} ${y}h-${reach}`, '#321c1877', 10))),
    box(0, 839, 1920, 3, '#e9ac62'),
    box(
      0,
      966,
      1920,
      114,
      vertical(966, 1080, `${WOOD.light}, ${WOOD.base} 0.06, ${WOOD.base} 0.2, #22120f 0.24, ${WOOD.dark}`),
    ),
    [parcel(110, 900, 220, 120), parcel(146, 780, 140, 76), parcel(1660, 890, 170, 96)],
    scales(),
    ['translate(900 906) scale(1 .42) rotate(-14)', 'translate(1010 916) scale(1 .42) rotate(10)'].map(envelope),
    moved(
      'translate(640 904)',
      oval(0, 0, 46, 9, WOOD.dark),
      shape('M-36-4C-34-52 34-52 36-4Z', linear(-36, 0, 36, 0, '#c98f3c, #fff0b4 0.35, #96642a')),
      box(-4, -52, 8, 14, '#e9bd62', 3),
    ),
    moved(
      'translate(1180 910)',
      box(-24, -16, 48, 16, '#8f3430', 3),
      box(-6, -50, 12, 36, WOOD.dark),
      dot(0, -56, 14, WOOD.base),
      dot(-4, -60, 4, WOOD.light),
    ),
    box(0, 839, 1920, 241, linear(0, 0, 1920, 0, '#1a0c1477, #1a0c1400 0.2, #1a0c1400 0.8, #1a0c1477')),
    times(70, () => faded(random(0.15, 0.6), dot(random(260, 1660), random(200, 760), random(0.8, 2.2), '#ffe9b8'))),
  ]
}
