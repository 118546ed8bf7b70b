// The town as the map shows it: plots, streets and houses between the eight places.
import { loadPlayerModule } from '../../../player-module.mjs'
import { faded, glow, line, moved, polygon, radial, seeded, shape, times, within } from '../../pictures/svg.mjs'
import { boats, LANDMARKS } from './landmarks.mjs'
import { cornersOf, fir, isInside, meadow, river, SHORE_CORNERS, smooth, tree } from './nature.mjs'
import { board, face, gableRoof, groundAt, hipRoof, INK, litWindows, shadedWindows, shadow, walls } from './oblique.mjs'

/** @import { Drawing, Point } from '../../pictures/svg.mjs' */

/** @type {typeof import('../../../../extensions/wistral.ferrowick/src/map/places')} */
const { REGIONS } = await loadPlayerModule(
  new URL('../../../../extensions/wistral.ferrowick/src/map/places.ts', import.meta.url),
)

export const MAP = { x: 0, y: 0, width: 1672, height: 941 }

const STREETS = [
  'M458 -20Q466 120 484 210T552 306T520 390T440 452T404 560T392 640',
  'M-20 300Q50 330 100 372T250 440T440 452',
  'M520 390Q470 440 520 520T640 570T800 590T960 574T1120 520T1200 440',
  'M1100 -20Q1112 90 1108 190T1084 300T1130 400T1200 440',
  'M552 306Q620 282 720 268T930 260T1084 300',
  'M1200 440Q1290 450 1360 470T1440 520',
  'M1200 440Q1330 420 1400 396T1600 380T1690 350',
  'M1000 560Q996 650 1016 700T1150 768T1310 772T1480 764T1690 690',
  'M1610 380Q1636 440 1624 500T1690 560',
  'M800 590Q880 640 930 690T1016 700',
  'M1310 772Q1320 820 1440 846',
  'M-20 660Q40 640 80 690T200 830T380 870T520 900',
]

const STREET_POINTS = STREETS.flatMap((street) => {
  const corners = cornersOf(street)
  return corners.slice(1).flatMap(([x, y], index) => {
    const [fromX, fromY] = corners[index] ?? [x, y]
    return times(
      12,
      (step) => /** @type {Point} */ ([fromX + ((x - fromX) * step) / 12, fromY + ((y - fromY) * step) / 12]),
    )
  })
})

/** Where the game hangs its second poster. */
const BILLBOARD = { x: 908, y: 740 }

const plots = Object.values(REGIONS).map(cornersOf)

/** @type {(x: number, y: number, street: number) => boolean} */
const isFree = (x, y, street) =>
  Math.hypot(x - BILLBOARD.x - 42, y - BILLBOARD.y - 20) > 66 &&
  !plots.some((plot) =>
    [-16, 0, 16].some((aside) => isInside([x + aside, y], plot) || isInside([x + aside, y - 26], plot)),
  ) &&
  ![-20, 0, 20].some(
    (aside) => isInside([x + aside, y + 8], SHORE_CORNERS) || isInside([x + aside, y - 14], SHORE_CORNERS),
  ) &&
  !STREET_POINTS.some(([streetX, streetY]) => Math.hypot(x - streetX, (y - streetY) * 1.5) < street)

const ROOFS = [
  { lit: '#d9705a', shaded: '#9c4650' },
  { lit: '#e39a5b', shaded: '#a8634c' },
  { lit: '#7f9fb0', shaded: '#567389' },
  { lit: '#8aa36c', shaded: '#5f7c5d' },
  { lit: '#c7665f', shaded: '#8c4150' },
]

/** @type {(x: number, y: number, kind: number) => Drawing} */
function house(x, y, kind) {
  const at = groundAt(x, y)
  const size = { width: 30 + (kind % 3) * 6, depth: 26 + (kind % 4) * 3, height: 17 + (kind % 2) * 8 }
  const paint = { lit: ['#fff1d6', '#f8dcb4', '#f3e6d8', '#f6cfb4'][kind % 4] ?? '', shaded: '#c9a3a0' }
  const roof = ROOFS[kind % ROOFS.length] ?? paint
  return [
    shadow(at, size),
    walls(at, size, paint),
    litWindows(at, {
      from: 3,
      to: size.width - 3,
      bottom: 4,
      top: 14,
      columns: 3,
      fill: kind % 3 ? '#5d7fa3' : '#ffe39c',
    }),
    shadedWindows(at, { from: 3, to: size.depth - 3, bottom: 4, top: 14, columns: 2 }),
    kind % 3 ? gableRoof(at, size, 14, roof, paint.shaded) : hipRoof(at, size, 14, roof),
  ]
}

function neighbourhood() {
  const random = seeded(12)
  /** @type {{ x: number, y: number, isHouse: boolean }[]} */
  const placed = []
  for (let attempt = 0; attempt < 9000; attempt++) {
    const isHouse = attempt < 4000
    const [x, y] = [random(-10, 1680), random(10, 950)]
    const isClear = placed.every(
      (other) => Math.hypot(x - other.x, (y - other.y) * 1.5) > (isHouse ? 58 : other.isHouse ? 33 : 19),
    )
    if (isClear && isFree(x, y, isHouse ? 32 : 17)) placed.push({ x, y, isHouse })
  }
  return placed
    .sort((a, b) => a.y - b.y)
    .map(({ x, y, isHouse }, index) =>
      isHouse ? house(x - 4, y + 10, index) : index % 5 ? tree(x, y + 4, 9 + (index % 4)) : fir(x, y + 4, 11),
    )
}

/** @type {(from: Point, to: Point) => Drawing} Arched, with a red railing on either side. */
const bridge = ([fromX, fromY], [toX, toY]) => {
  const half = 13
  const arch = (aside = 0, lift = 0) =>
    times(13, (step) => {
      const part = step / 12
      return /** @type {Point} */ ([
        fromX + (toX - fromX) * part + aside,
        fromY + (toY - fromY) * part - Math.sin(part * Math.PI) * 15 - lift,
      ])
    })
  const [left, right] = [arch(-half), arch(half)]
  const railing = (aside = 0) => [
    arch(aside).map(([x, y]) => line(`M${x} ${y}v-9`, '#a8323c', 1.6)),
    line(smooth(arch(aside, 9)), INK, 4.4),
    line(smooth(arch(aside, 9)), '#e0544c', 2.6),
  ]
  return [
    faded(0.3, moved('translate(-12 20)', shape(polygon([...left, ...right.reverse()]), '#173d66'))),
    face([...arch(-half, -7), ...arch(half, -7).reverse()], '#b98d72'),
    face([...left, ...arch(half).reverse()], '#f3dfba'),
    arch(-half).map(([x, y]) => line(`M${x} ${y}h${half * 2}`, '#b98d7288', 1.2)),
    railing(-half),
    railing(half),
  ]
}

const streets = () => [
  STREETS.map((street) => line(street, '#8d7a70', 25)),
  STREETS.map((street) => line(street, '#fff3d9', 22.5)),
  STREETS.map((street) => line(street, '#c9bdb6', 15)),
  STREETS.map(
    (street) => `<path d="${street}" fill="none" stroke="#fff8e8" stroke-width="1.4" stroke-dasharray="8 9"/>`,
  ),
]

const billboard = () => [
  faded(0.3, shape('M906 800L988 800L960 808H880Z', '#2f2c55')),
  line('M924 800V776M980 800V776', INK, 4),
  board(BILLBOARD.x, BILLBOARD.y, 87, 42, '#fff8ea'),
]

export const town = () => [
  meadow(),
  streets(),
  river(),
  Object.entries(REGIONS).map(([place, outline]) => [
    shape(outline, LANDMARKS[place]?.ground ?? ''),
    within(outline, line(outline, '#fff6dc', 9), line(outline, '#a58c78', 1.4)),
  ]),
  boats(),
  bridge([398, 534], [392, 634]),
  bridge([850, 712], [764, 790]),
  neighbourhood(),
  billboard(),
  Object.values(LANDMARKS).map(({ draw }) => draw()),
  glow(1560, 0, 1100, 640, '#fff0b0', 0.22),
  shape('M0 0H1672V941H0Z', radial('#5a3a6a00, #5a3a6a00 0.75, #5a3a6a26')),
]
