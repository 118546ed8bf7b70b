// The eight places of the town. Each stands within its outline.
import { blurred, box, dot, faded, line, moved, oval, polygon, shape, tag, times } from '../../pictures/svg.mjs'
import { boat, bush, CROWNS, fir, tree } from './nature.mjs'
import {
  awning,
  face,
  flatRoof,
  gableRoof,
  groundAt,
  hipRoof,
  INK,
  lettering,
  litWindows,
  shadedWindows,
  shadow,
  walls,
} from './oblique.mjs'

/** @import { Drawing } from '../../pictures/svg.mjs' */
/** @import { Ground } from './oblique.mjs' */

const GLASS = '#8fd0dc'

/**
 * Like the other places, it returns nested arrays in painting order, where later parts cover
 * earlier ones. groundAt fixes a corner on the picture and gives back a function from steps along
 * the front, steps back and height to a point. litWindows fill the front, measured along the
 * width, and shadedWindows the side, measured along the depth.
 */
function archive() {
  const at = groundAt(296, 402)
  // The seven brick courses are tied to these sizes by hand: they cross the full width of 172 at
  // heights 8, 19 and so on up to 74, under the wall top at 84.
  const hall = { width: 172, depth: 176, height: 84 }
  const wing = { width: 64, depth: 84, height: 60 }
  // A ground may start from any point of another. The wing begins 190 back, 14 behind the hall's
  // depth of 176, and so has to be painted before the hall.
  const wingAt = groundAt(...at(10, 190))
  const tower = { width: 34, depth: 34, height: 150 }
  // Stands inside the hall's footprint, reaching 152 of 172 along and 174 of 176 back. It is
  // painted after the hall's roof so that it rises through it. The clock sits at 17, half the
  // tower's width, and at height 126 of 150.
  const towerAt = groundAt(...at(118, 140))
  // The lit colour goes to the front and the shaded one to the side. The wing's gable takes
  // brick.shaded as well, so that it matches the wall below it.
  const brick = { lit: '#d98a63', shaded: '#a95f55' }
  const slate = { lit: '#5f8187', shaded: '#41606f' }
  return [
    [
      [262, 136],
      [318, 130],
      [384, 158],
      [282, 168],
      [408, 188],
      [196, 198],
    ].map(([x = 0, y = 0]) => tree(x, y, 15)),
    [
      [340, 176],
      [372, 196],
    ].map(([x = 0, y = 0]) => [bush(x, y, 15, 6), dot(x - 5, y - 2, 2, '#f2a6b8'), dot(x + 4, y - 3, 2, '#ffe39c')]),
    tree(160, 268, 15),
    tree(190, 232, 17),
    tree(238, 200, 16),
    tree(455, 250, 16),
    tree(432, 212, 15),
    shadow(wingAt, wing),
    walls(wingAt, wing, brick),
    shadedWindows(wingAt, { from: 6, to: 78, bottom: 14, top: 46, columns: 4 }),
    gableRoof(wingAt, wing, 24, slate, brick.shaded),
    shadow(at, hall),
    walls(at, hall, brick),
    times(7, (course) => line(polygon([at(0, 0, 11 * course + 8), at(172, 0, 11 * course + 8)]), '#8a4a4433', 0.8)),
    shadedWindows(at, { from: 10, to: 166, bottom: 34, top: 72, columns: 6, fill: '#f3cf86' }),
    litWindows(at, { from: 8, to: 36, bottom: 50, top: 74, columns: 2 }),
    litWindows(at, { from: 116, to: 168, bottom: 16, top: 74, columns: 3, rows: 2 }),
    hipRoof(at, hall, 40, slate),
    walls(towerAt, tower, brick),
    hipRoof(towerAt, tower, 34, slate),
    moved(
      `translate(${towerAt(17, 0, 126).join(' ')})`,
      dot(0, 0, 11, INK),
      dot(0, 0, 9.6, '#fff6dc'),
      line('M0-6V0L5 2', INK, 1.6),
    ),
    // The porch keeps clear of the wall on which the game hangs a poster.
    times(4, (column) =>
      face(
        [
          at(118 + column * 13, -8, 0),
          at(122 + column * 13, -8, 0),
          at(122 + column * 13, -8, 46),
          at(118 + column * 13, -8, 46),
        ],
        '#fff1d8',
      ),
    ),
    face([at(112, -10, 46), at(166, -10, 46), at(139, -10, 64)], '#fff1d8'),
    bush(250, 394, 15, 7),
    bush(222, 378, 13, 6),
    bush(474, 366, 9, 5),
    tree(128, 312, 14),
    tree(152, 334, 15),
    tree(184, 364, 14),
    tree(494, 322, 14),
    tree(508, 300, 12),
  ]
}

/**
 * Painted from the back building to the hall, then the saw-toothed roof over the hall's walls, and
 * last the easels and the trees on the lawn.
 */
function atelier() {
  const at = groundAt(716, 256)
  const hall = { width: 308, depth: 128, height: 60 }
  const back = { width: 210, depth: 88, height: 74 }
  // Starts 190 back while the hall is 128 deep, which leaves a yard of 62 between them. At 74 it
  // is also higher than the hall's 60.
  const backAt = groundAt(...at(6, 190))
  const paint = { lit: '#ffe9c9', shaded: '#dcb9a8' }
  // Saw-toothed for the even light of the north: each tooth has its glass on the steep side.
  const sheds = times(6, (index) => {
    // A tooth runs up 32 over 11 steps on the glass side and down over 40 on the tiled side. The
    // first has 1, 12 and 52, the second 52, 63 and 103, so each starts where the last one ends,
    // and the sixth stops at 307 within the width of 308.
    const [from, peak, to] = [index * 51 + 1, index * 51 + 12, index * 51 + 52]
    // The bars must follow the glass they cross, at 32, 64 and 96 of the depth of 128, which makes
    // four panes. The front triangle closes the tooth at the wall top, 60. The teeth are painted
    // in reverse, so the first one lies over its neighbour.
    return [
      face([at(peak, 0, 92), at(to, 0, 60), at(to, 128, 60), at(peak, 128, 92)], index % 2 ? '#e9756a' : '#f08f76'),
      face([at(from, 0, 60), at(peak, 0, 92), at(peak, 128, 92), at(from, 128, 60)], '#c9eeee'),
      times(3, (pane) => line(polygon([at(from, 32 * pane + 32, 60), at(peak, 32 * pane + 32, 92)]), `${INK}88`, 1)),
      face([at(from, 0, 60), at(to, 0, 60), at(peak, 0, 92)], paint.lit),
    ]
  })
  // Serves both the five dots of paint on the front wall and the four canvases on the lawn. The
  // indexes stay within 0 to 4, so the fallback to an empty string is never taken.
  const colors = ['#e9756a', '#f3bd59', '#6fb6a8', '#6f8fc9', '#b07bbd']
  return [
    times(5, (index) => tree(590 + index * 20, 74 - (index % 2) * 8, 14)),
    tree(988, 58, 16),
    tree(1012, 92, 15),
    tree(956, 46, 13),
    shadow(backAt, back),
    walls(backAt, back, { lit: '#f9d9a8', shaded: '#c79a86' }),
    litWindows(backAt, { from: 8, to: 200, bottom: 30, top: 66, columns: 9, fill: GLASS }),
    gableRoof(backAt, back, 22, { lit: '#6fa79c', shaded: '#4d7f80' }, '#c79a86'),
    shadow(at, hall),
    walls(at, hall, paint),
    shadedWindows(at, { from: 8, to: 122, bottom: 18, top: 50, columns: 5 }),
    litWindows(at, { from: 84, to: 300, bottom: 12, top: 50, columns: 8, fill: GLASS }),
    times(5, (index) => {
      // Placed at 10, 23, 36, 49 and 62 along the front, on the stretch left bare because the
      // front windows begin at 84.
      const [x, y] = at(10 + index * 13, 0, 30)
      // The ink disc is 1 wider in radius than the paint on it, which leaves a thin outline.
      return [dot(x + 4, y, 8, INK), dot(x + 4, y, 7, colors[index] ?? '')]
    }),
    [...sheds].reverse(),
    // Easels on the lawn, each with a canvas under way.
    [
      [560, 214],
      [590, 238],
      [626, 226],
      [598, 200],
    ].map(([x = 0, y = 0], index) => [
      line(`M${x - 7} ${y}L${x} ${y - 26}L${x + 7} ${y}M${x} ${y - 20}V${y + 2}`, '#8a5a44', 1.8),
      face(
        [
          [x - 9, y - 24],
          [x + 9, y - 26],
          [x + 9, y - 9],
          [x - 9, y - 7],
        ],
        '#fffaf0',
      ),
      shape(`M${x - 7} ${y - 11}l5-7l4 4l5-6v8Z`, colors[index] ?? ''),
    ]),
    tree(538, 190, 14, CROWNS.blossom),
    tree(530, 226, 13, CROWNS.blossom),
    tree(566, 166, 15, CROWNS.blossom),
    tree(652, 252, 12, CROWNS.blossom),
    tree(1040, 196, 13),
    tree(1056, 172, 13),
  ]
}

/**
 * A hall under a barrel vault. The end wall, the roof panels and the ribs all come from the same
 * list of points, so they keep meeting when the curve changes. The shadow is cast with a height of
 * 100 instead of the hall's 58, since the vault rises well above the walls.
 */
function arcade() {
  const at = groundAt(1290, 376)
  const hall = { width: 296, depth: 150, height: 58 }
  const paint = { lit: '#f7f0e2', shaded: '#b9b6c9' }
  // Thirteen points on a half ellipse, from front to back. Point 0 is at back 0 and height 58,
  // point 6 at back 75 and height 120, point 12 at back 150 and height 58. The 75 is half the
  // hall's depth and the 58 its wall height, so a change to hall must be repeated here and in the
  // inner pane, which shrinks the curve to 0.78 about the same centre.
  const vault = times(13, (index) => {
    const angle = (index / 12) * Math.PI
    return { back: 75 - Math.cos(angle) * 75, up: 58 + Math.sin(angle) * 62 }
  })
  // The curve at the side wall, 0 along. It is filled and then outlined, with the smaller pane
  // laid on top.
  const end = vault.map(({ back, up }) => at(0, back, up))
  // Twelve strips between thirteen points, each running the full width of 296. They are painted in
  // reverse, from the back edge to the front. The nine ribs laid over them stand 37 apart, from 0
  // to 296, and use only the first eight points, so they end just beyond the crown.
  const panels = times(12, (index) => {
    // Takes point index and the one after it. As index stops at 11, both exist and the defaults
    // are never used.
    const [first = { back: 0, up: 0 }, next = first] = vault.slice(index)
    // The shade deepens from the front edge to the back. There are eight colours for twelve
    // strips, so strips 7 to 11 share the last.
    const shade =
      ['#e7f7f2', '#c7ebe9', '#a9dbe0', '#8ccbd6', '#78b9cc', '#67a8c0', '#5b98b4', '#5089a8'][Math.min(7, index)] ?? ''
    return face(
      [
        at(0, first.back, first.up),
        at(296, first.back, first.up),
        at(296, next.back, next.up),
        at(0, next.back, next.up),
      ],
      shade,
      `${INK}99`,
      0.8,
    )
  })
  // Called at once with no offset, this gives a point rather than a ground. The rocket is drawn in
  // coordinates of its own, with its body's foot near y 0 and its nose at -112, and is then moved
  // here, so one pair of numbers shifts all of it.
  const rocket = groundAt(1172, 334)(0, 0)
  return [
    // A model railway runs round the back yard.
    oval(1330, 176, 104, 34, '#b99a78'),
    oval(1330, 176, 98, 30, '#cfe09a'),
    tag('ellipse', {
      cx: 1330,
      cy: 176,
      rx: 101,
      ry: 32,
      fill: 'none',
      stroke: INK,
      'stroke-width': 4,
      'stroke-dasharray': '2 5',
    }),
    ['#d84a4a', '#f3bd59', '#5573b0'].map((color, index) => [
      box(1262 + index * 22, 139 - index * 3, 20, 12, INK, 3),
      box(1263 + index * 22, 140 - index * 3, 18, 10, color, 2),
    ]),
    box(1266, 132, 5, 8, INK),
    tree(1300, 182, 12),
    tree(1344, 190, 13, CROWNS.blossom),
    tree(1376, 178, 11),
    tree(1158, 226, 12),
    tree(1190, 206, 12),
    tree(1528, 182, 13),
    tree(1566, 196, 13),
    tree(1220, 158, 14),
    tree(1244, 144, 13),
    tree(1448, 140, 13),
    tree(1608, 232, 14),
    tree(1616, 262, 14),
    shadow(at, { ...hall, height: 100 }),
    walls(at, hall, paint),
    shape(polygon(end), '#8f9bc0'),
    line(polygon(end), INK, 1.2),
    shape(polygon(vault.map(({ back, up }) => at(0, 75 + (back - 75) * 0.78, 58 + (up - 58) * 0.78))), '#c6e6ea'),
    shadedWindows(at, { from: 10, to: 140, bottom: 8, top: 46, columns: 6 }),
    [...panels].reverse(),
    times(9, (index) =>
      line(
        `M${vault
          .slice(0, 8)
          .map(({ back, up }) =>
            at(index * 37, back, up)
              .map((value) => value.toFixed(1))
              .join(' '),
          )
          .join('L')}`,
        '#f7f0e2',
        3,
      ),
    ),
    litWindows(at, { from: 8, to: 108, bottom: 6, top: 48, columns: 4, fill: GLASS }),
    litWindows(at, { from: 188, to: 290, bottom: 6, top: 48, columns: 4, fill: GLASS }),
    face([at(112, 0, 0), at(184, 0, 0), at(184, 0, 60), at(112, 0, 60)], '#d84a4a'),
    lettering(at, 148, 38, 'MODEL', 16, '#fff6e4'),
    face([at(132, 0, 0), at(164, 0, 0), at(164, 0, 28), at(132, 0, 28)], '#5b3040'),
    // The rocket that is too tall for the hall.
    moved(
      `translate(${rocket.join(' ')})`,
      faded(0.3, oval(-14, 0, 30, 7, '#2f2c55')),
      shape('M-26 2L-12-26H12L26 2L10-6H-10Z', '#d84a4a'),
      line('M-26 2L-12-26H12L26 2L10-6H-10Z', INK, 1.2),
      shape('M-13-4V-66Q-10-96 0-112Q10-96 13-66V-4Z', '#fff8ea'),
      shape('M2-4V-108Q10-96 13-66V-4Z', '#ffffff'),
      shape('M-11-76Q-8-98 0-112Q8-98 11-76Z', '#d84a4a'),
      line('M-13-4V-66Q-10-96 0-112Q10-96 13-66V-4ZM-13-22H13', INK, 1.2),
      dot(0, -58, 6.5, INK),
      dot(0, -58, 5, GLASS),
    ),
    // A toy robot greets at the other corner.
    moved(
      'translate(1420 368) scale(.9)',
      faded(0.3, oval(-8, 0, 18, 5, '#2f2c55')),
      box(-9, -10, 7, 11, '#5f7fb0'),
      box(2, -10, 7, 11, '#5f7fb0'),
      box(-13, -34, 26, 25, INK, 3),
      box(-12, -33, 24, 23, '#f3bd59', 2),
      box(-10, -52, 20, 17, INK, 3),
      box(-9, -51, 18, 15, '#f7d98c', 2),
      dot(-4, -44, 2.4, INK),
      dot(4, -44, 2.4, INK),
      line('M-13-28L-21-40M13-28L20-18', INK, 4),
    ),
    tree(1126, 288, 13),
    tree(1128, 238, 13),
    tree(1216, 366, 12),
    tree(1500, 352, 12),
    tree(1540, 350, 13),
    tree(1240, 382, 9),
  ]
}

/**
 * The annex is painted first, then the house, then the chimney over the finished roof, and last
 * the smoke, the round window, the awning and the front garden.
 */
function studio() {
  const at = groundAt(1478, 490)
  const house = { width: 84, depth: 82, height: 50 }
  const annex = { width: 46, depth: 42, height: 34 }
  // Begins 88 back, 6 behind the house's depth of 82, and 4 beyond its side, so a strip of it can
  // show past the corner.
  const annexAt = groundAt(...at(-4, 88))
  const paint = { lit: '#fff4dd', shaded: '#d7b9b4' }
  const tiles = { lit: '#d8483f', shaded: '#9f3340' }
  // A ground that starts in the air: heights given to it count from 74 above the lawn. That lies
  // between the wall top at 50 and the 86 reached by adding the roof's 36, so the chimney has to
  // move when either changes.
  const chimney = groundAt(...at(58, 52, 74))
  return [
    tree(1572, 372, 12),
    tree(1558, 346, 12),
    tree(1440, 372, 12, CROWNS.blossom),
    shadow(annexAt, annex),
    walls(annexAt, annex, paint),
    shadedWindows(annexAt, { from: 4, to: 38, bottom: 8, top: 28, columns: 2, fill: '#ffd987' }),
    hipRoof(annexAt, annex, 16, tiles),
    shadow(at, house),
    walls(at, house, paint),
    shadedWindows(at, { from: 8, to: 76, bottom: 10, top: 44, columns: 3, rows: 2, fill: '#ffd987' }),
    litWindows(at, { from: 6, to: 34, bottom: 10, top: 40, columns: 1, fill: '#ffe39c' }),
    litWindows(at, { from: 54, to: 80, bottom: 10, top: 40, columns: 1, fill: '#ffe39c' }),
    face([at(37, 0, 0), at(51, 0, 0), at(51, 0, 28), at(37, 0, 28)], '#4d8f8d'),
    gableRoof(at, house, 36, tiles, paint.shaded),
    walls(chimney, { width: 9, depth: 9, height: 24 }, { lit: '#d98a63', shaded: '#a95f55' }),
    blurred(2, faded(0.7, dot(1508, 352, 5, '#fff'), dot(1514, 341, 7, '#fff'))),
    // The round window in the gable is where the light burns late.
    moved(`translate(${at(0, 41, 64).join(' ')})`, oval(0, 0, 5, 6.6, INK), oval(0, 0, 3.9, 5.4, '#ffe39c')),
    awning(at, 32, 56, 36, ['#d84a4a', '#fff6e4'], 9),
    line('M1398 488L1452 504M1500 510L1576 496', '#fff8ea', 5),
    line('M1398 488L1452 504M1500 510L1576 496', INK, 0.8),
    bush(1420, 490, 12, 6),
    bush(1566, 488, 10, 5),
    tree(1400, 462, 11, CROWNS.blossom),
    tree(1588, 478, 11),
  ]
}

/**
 * The paths and the pond come first, then the avenue of trees and lamps, and then the buildings,
 * so that they stand on the ground already painted.
 */
function riverside() {
  // A ground, as boathouse is; the sizes of the two are in size and shed. The pavilion has no
  // walls, only a floor at height 5 and four posts up to 34, where the roof starts. The two back
  // posts are painted before the two front ones.
  const pavilion = groundAt(352, 720)
  const size = { width: 66, depth: 60, height: 34 }
  const boathouse = groundAt(596, 842)
  const shed = { width: 74, depth: 48, height: 26 }
  const wood = { lit: '#d8a36a', shaded: '#9c6a55' }
  // Painted together with loop, first both in brown at width 19, then both in cream at 16. This
  // leaves a rim of 1.5 on each side and no brown line across the places where the ways join.
  const path = 'M84 690Q180 640 262 648T420 700T560 760T700 800'
  // Leaves the path at (262, 648) and comes back to it at its end, (700, 800). Both points are
  // also written in path and must stay equal for the ways to meet.
  const loop = 'M262 648Q170 720 250 770T470 812T700 800'
  return [
    [path, loop].map((d) => line(d, '#b99a78', 19)),
    [path, loop].map((d) => line(d, '#f7e6c0', 16)),
    oval(250, 712, 44, 17, INK),
    oval(250, 712, 43, 16, '#8fd6da'),
    oval(258, 708, 26, 7, '#c9f0ee'),
    moved('translate(250 712)', line('M0 2V-18M-7-8Q-5-20 0-19M7-8Q5-20 0-19', '#ffffff', 2.4)),
    [
      [140, 640],
      [196, 622],
      [262, 610],
      [330, 622],
      [400, 650],
      [470, 676],
      [540, 700],
      [612, 728],
      [676, 760],
    ].map(([x = 0, y = 0], index) => [
      tree(x, y + 4, 14 + (index % 3), index % 3 === 1 ? undefined : CROWNS.blossom),
      line(`M${x + 34} ${y + 24}v-26`, INK, 2),
      dot(x + 34, y - 4, 4.4, INK),
      dot(x + 34, y - 4, 3.3, '#ffe39c'),
    ]),
    shadow(pavilion, size),
    face([pavilion(0, 0, 5), pavilion(66, 0, 5), pavilion(66, 60, 5), pavilion(0, 60, 5)], '#f7e6c0'),
    [
      [0, 58],
      [64, 58],
      [0, 0],
      [64, 0],
    ].map(([along = 0, back = 0]) =>
      line(polygon([pavilion(along, back, 4), pavilion(along, back, 34)]), '#c8473f', 4),
    ),
    hipRoof(pavilion, size, 30, { lit: '#4f9a92', shaded: '#34716f' }),
    shadow(boathouse, shed),
    walls(boathouse, shed, wood),
    shadedWindows(boathouse, { from: 8, to: 40, bottom: 2, top: 20, columns: 1, fill: '#5b3040' }),
    litWindows(boathouse, { from: 8, to: 66, bottom: 6, top: 20, columns: 3 }),
    gableRoof(boathouse, shed, 20, { lit: '#e0a14f', shaded: '#a96e45' }, wood.shaded),
    [
      [440, 776, '#d84a4a'],
      [330, 782, '#4d8f8d'],
      [516, 750, '#f3bd59'],
    ].map(([x = 0, y = 0, color = '']) => [
      faded(0.25, oval(+x - 6, +y + 1, 13, 4, '#2f2c55')),
      line(`M${x} ${y}v-22`, INK, 1.6),
      shape(`M${+x - 16} ${+y - 20}Q${x} ${+y - 38} ${+x + 16} ${+y - 20}Z`, `${color}`),
      line(`M${+x - 16} ${+y - 20}Q${x} ${+y - 38} ${+x + 16} ${+y - 20}Z`, INK, 1),
    ]),
    tree(108, 690, 15),
    tree(92, 728, 14),
    tree(150, 752, 15),
    tree(214, 782, 14),
    tree(300, 812, 14),
    tree(392, 828, 15),
    tree(490, 846, 14),
    tree(716, 846, 14),
    tree(742, 824, 13, CROWNS.blossom),
    tree(190, 690, 13),
    tree(430, 742, 12),
  ]
}

/** @type {(x: number, y: number, count: number, seed: number) => Drawing} */
function shops(x, y, count, seed) {
  // The corner from which the row is measured. What varies from shop to shop follows from its
  // index and the seed, with no random numbers, so the same arguments give the same row again.
  // Both must be whole and not negative, or the remainders below miss the lists of colours.
  const at = groundAt(x, y)
  const colors = ['#f4c77b', '#e98f74', '#8fc1b0', '#f2e2bd', '#a9b6dc', '#e5a6b4', '#c9d88a']
  const awnings = ['#d84a4a', '#3f8f8a', '#e0983c', '#5573b0']
  // Counts down, so the shop with the highest index is painted first and shop 0 last, over its
  // neighbour.
  return times(count, (index) => count - 1 - index).map((index) => {
    // Steps of 46 for shops 44 wide leave a gap of 2.
    const shop = groundAt(...at(index * 46, 0))
    // The height is 34, 41 or 48. With seed 1, shop 0 gives 5 % 3 = 2 and so 48, shop 1 gives 12 %
    // 3 = 0 and so 34. The upper windows start at 25 and end 1 below the top, so even the lowest
    // shop has 8 for them.
    const size = { width: 44, depth: 50, height: 34 + ((index * 7 + seed * 5) % 3) * 7 }
    // Steps of 3 through seven colours repeat none within seven shops. Seed 2 picks 2, 5, 1, 4 and
    // 0.
    const lit = colors[(index * 3 + seed) % colors.length] ?? ''
    // Neighbours differ, but with four colours the fifth shop has the same awning as the first.
    const stripe = awnings[(index + seed) % awnings.length] ?? ''
    return [
      shadow(shop, size),
      walls(shop, size, { lit, shaded: '#a97c84' }),
      litWindows(shop, { from: 4, to: 40, bottom: 2, top: 18, columns: 2, fill: '#ffe6a6', gap: 0.2 }),
      litWindows(shop, { from: 5, to: 39, bottom: 25, top: size.height - 1, columns: 3 }),
      (index + seed) % 3 === 0
        ? gableRoof(shop, size, 17, { lit: '#c8604f', shaded: '#8c4150' }, '#a97c84')
        : flatRoof(shop, size, ['#d9b08c', '#c9c3b4', '#b8c9a8'][(index + seed) % 3] ?? ''),
      awning(shop, 1, 43, 24, [stripe, '#fff6e4']),
    ]
  })
}

/**
 * The rows are painted from the back, at y 594, 664 and 738, so that a nearer row covers the foot
 * of the one behind. The stalls come between the second and the third.
 */
function market() {
  return [
    tree(1632, 576, 13),
    tree(1330, 520, 12),
    tree(1572, 530, 10),
    shops(1354, 594, 4, 1),
    shops(1332, 664, 5, 2),
    [
      [1574, 584],
      [1606, 602],
      [1580, 626],
      [1614, 644],
      [1584, 668],
    ].map(([x = 0, y = 0], index) => {
      const stall = groundAt(x, y)
      // Goes round after four, so the fifth stall has the cloth of the first.
      const cloth = ['#f3bd59', '#d84a4a', '#6fb6a8', '#5573b0'][index % 4] ?? ''
      // The fruit lies at height 10, just above the counter's 9, and the awning follows so that it
      // hangs over both. Adding the stall's index starts the fruit one colour later on each stall.
      return [
        faded(0.3, oval(x - 2, y, 20, 6, '#2f2c55')),
        walls(stall, { width: 24, depth: 12, height: 9 }, { lit: '#e9b77c', shaded: '#9c6a55' }),
        times(4, (fruit) =>
          dot(...stall(4 + fruit * 5, 4, 10), 2.6, ['#d84a4a', '#f3bd59', '#8cc56a'][(fruit + index) % 3] ?? ''),
        ),
        awning(stall, -2, 27, 27, [cloth, '#ffffff'], 15),
      ]
    }),
    shops(1320, 738, 5, 4),
    tree(1302, 742, 11),
    tree(1566, 704, 11),
  ]
}

/**
 * Two storeys under one roof, with chestnut trees behind and parasols in front. The door runs from
 * 50 to 66, so its middle is 58, half the width of 116, and the sign hangs above that point.
 */
function coffee() {
  const at = groundAt(1152, 676)
  // The height of 54 is the sum of the storeys drawn below, 24 of wood and 30 of cream. The roof
  // is set on this total, so the three numbers change together.
  const house = { width: 116, depth: 104, height: 54 }
  const wood = { lit: '#c98a58', shaded: '#87534a' }
  const cream = { lit: '#f8e3bd', shaded: '#c7a390' }
  // The top of the lower storey serves as the ground of the upper one. Its windows count from
  // there: a bottom of 6 is 30 above the street.
  const upper = groundAt(...at(0, 0, 24))
  return [
    tree(1112, 548, 20, CROWNS.chestnut),
    tree(1246, 530, 18, CROWNS.chestnut),
    tree(1180, 520, 15, CROWNS.chestnut),
    tree(1070, 572, 16),
    shadow(at, house),
    walls(at, { ...house, height: 24 }, wood),
    walls(upper, { ...house, height: 30 }, cream),
    shadedWindows(at, { from: 8, to: 96, bottom: 4, top: 21, columns: 3, fill: '#ffd987', gap: 0.2 }),
    shadedWindows(upper, { from: 8, to: 96, bottom: 6, top: 26, columns: 4 }),
    litWindows(at, { from: 6, to: 44, bottom: 3, top: 21, columns: 1, fill: '#ffe39c', gap: 0.1 }),
    litWindows(at, { from: 72, to: 112, bottom: 3, top: 21, columns: 1, fill: '#ffe39c', gap: 0.1 }),
    face([at(50, 0, 0), at(66, 0, 0), at(66, 0, 22), at(50, 0, 22)], '#5b3040'),
    litWindows(upper, { from: 6, to: 110, bottom: 6, top: 25, columns: 5 }),
    hipRoof(at, house, 36, { lit: '#8a5240', shaded: '#5f3a3c' }),
    awning(at, 2, 114, 29, ['#7d4a35', '#ffe9c4'], 14),
    // The sign is a chestnut in its husk, over the door.
    moved(
      `translate(${at(58, 0, 60).join(' ')})`,
      dot(0, 0, 14, INK),
      dot(0, 0, 12.6, '#fff1cf'),
      shape('M-8 2Q-8-9 0-11Q8-9 8 2Q4 8 0 8T-8 2Z', '#a9542f'),
      shape('M-7 3Q0-1 7 3Q4 8 0 8T-7 3Z', '#e9c08a'),
    ),
    [
      [1066, 658],
      [1102, 686],
      [1146, 708],
      [1196, 712],
      [1244, 704],
    ].map(([x = 0, y = 0], index) => [
      faded(0.3, oval(x - 6, y + 1, 17, 5, '#2f2c55')),
      oval(x, y - 6, 9, 3.4, INK),
      oval(x, y - 6.6, 8, 2.6, '#fffaf0'),
      line(`M${x} ${y}v-28`, INK, 1.6),
      shape(
        `M${x - 19} ${y - 21}Q${x} ${y - 44} ${x + 19} ${y - 21}Q${x} ${y - 14} ${x - 19} ${y - 21}Z`,
        index % 2 ? '#fff1d3' : '#d9693f',
      ),
      line(
        `M${x - 19} ${y - 21}Q${x} ${y - 44} ${x + 19} ${y - 21}Q${x} ${y - 14} ${x - 19} ${y - 21}ZM${x} ${y - 33}L${x - 7} ${y - 18}M${x} ${y - 33}L${x + 7} ${y - 18}`,
        INK,
        1,
      ),
    ]),
    tree(1040, 634, 13, CROWNS.chestnut),
    tree(1280, 700, 14, CROWNS.chestnut),
    tree(1278, 640, 12),
  ]
}

/** @type {(at: Ground, width: number, depth: number, height: number, rows: number) => Drawing} */
const glassTower = (at, width, depth, height, rows) => [
  shadow(at, { width, depth, height }),
  walls(at, { width, depth, height }, { lit: '#dff3f2', shaded: '#8aa7cc' }),
  litWindows(at, {
    from: 3,
    to: width - 3,
    bottom: 18,
    top: height - 3,
    columns: Math.round(width / 17),
    rows,
    fill: '#8fcfdf',
    gap: 0.14,
  }),
  shadedWindows(at, {
    from: 3,
    to: depth - 3,
    bottom: 18,
    top: height - 3,
    columns: Math.round(depth / 17),
    rows,
    fill: '#5d86b8',
    gap: 0.14,
  }),
  shadedWindows(at, { from: 3, to: depth - 3, bottom: 0, top: 15, columns: 4, fill: '#4c6f9f', gap: 0.1 }),
  flatRoof(at, { width, depth, height }, '#b9d4ce', '#ffffff'),
]

/**
 * Kept apart because the body is filled and then outlined with the same path. It is centred
 * between the wheels, at -19 and 19, with the axles on y 0.
 */
const CAR = 'M-33 1Q-35-7-29-9Q-16-19-2-19Q8-19 17-10Q33-8 33 1Z'

/**
 * The forecourt and its pond come first, then the rear tower with its lettering, then the front
 * one. glassTower rounds the width over 17 to count its columns, 14 for the rear and 16 for the
 * front, so the panes come out about equally wide. Its rows are given by hand: 6 for a height of
 * 116 and 4 for 84 both make storeys of nearly 16.
 */
function company() {
  const at = groundAt(806, 536)
  // Starts 22 behind the front tower, which is 96 deep. The lettering is at height 98, above the
  // front tower's 84.
  const wing = groundAt(...at(24, 118))
  // Lies 92 up, 8 above the front tower's roof. The bushes are set at -4 from here, so at 88, and
  // 28 further back, so at 48, the middle of the roof's depth.
  const garden = groundAt(...at(12, 20, 92))
  return [
    tree(600, 352, 14),
    tree(640, 316, 13),
    tree(664, 306, 12),
    tree(1046, 300, 12),
    tree(1080, 356, 13),
    tree(1012, 286, 11),
    shape('M540 520Q620 470 700 512T880 552L1010 536L1090 504L1040 540L930 556L780 566L660 550L562 524Z', '#cfc4c0'),
    times(7, (bay) => line(`M${590 + bay * 13} ${444 - bay * 6}l24 15`, '#ffffff', 2)),
    shape('M560 408Q600 376 650 392T640 436Q580 446 560 408Z', INK),
    shape('M562 408Q601 378 648 393T639 434Q582 443 562 408Z', '#8fd6da'),
    oval(612, 402, 22, 6, '#c9f0ee'),
    glassTower(wing, 236, 96, 116, 6),
    lettering(wing, 120, 98, 'WISTRAL', 17, '#2d5f8b'),
    glassTower(at, 268, 96, 84, 4),
    times(5, (index) => bush(...garden(22 + index * 44, 28, -4), 13, 6)),
    moved(
      `translate(${at(206, 50, 84).join(' ')})`,
      oval(0, 0, 25, 13, INK),
      oval(0, 0, 24, 12, '#f7f0e2'),
      line('M-7-6V6M7-6V6M-7 0H7', '#d84a4a', 2.4),
    ),
    face([at(104, 0, 0), at(164, 0, 0), at(164, 0, 22), at(104, 0, 22)], '#ffe9b8'),
    face([at(96, 0, 22), at(172, 0, 22), at(172, -18, 18), at(96, -18, 18)], '#ffffff'),
    // The founder's sports car, where everybody who visits can see it.
    moved(
      'translate(700 528) rotate(-5)',
      faded(0.35, oval(-2, 3, 33, 6, '#2f2c55')),
      shape(CAR, '#a9dcf2'),
      line(CAR, INK, 1.4),
      shape('M-17-10Q-9-16-2-16V-10ZM1-16Q9-16 14-10H1Z', '#3f5f88'),
      dot(-19, 0, 5.6, INK),
      dot(19, 0, 5.6, INK),
      dot(-19, 0, 2.4, '#fff'),
      dot(19, 0, 2.4, '#fff'),
      dot(29, -5, 1.8, '#fff3a8'),
    ),
    fir(526, 470, 15),
    fir(556, 500, 14),
    fir(538, 436, 15),
    tree(622, 520, 12),
    tree(596, 486, 12),
    tree(760, 548, 10),
    tree(1140, 442, 13),
    tree(1128, 486, 12),
    tree(1090, 500, 10),
    tree(940, 540, 9),
  ]
}

/** @type {Record<string, { draw: () => Drawing, ground: string }>} From the back of the town to its front. */
export const LANDMARKS = {
  atelier: { draw: atelier, ground: '#cbe497' },
  archive: { draw: archive, ground: '#cfe09a' },
  arcade: { draw: arcade, ground: '#f3e6c6' },
  company: { draw: company, ground: '#e9ecd4' },
  studio: { draw: studio, ground: '#bfd98a' },
  coffee: { draw: coffee, ground: '#f8e3b8' },
  market: { draw: market, ground: '#f9e6c4' },
  riverside: { draw: riverside, ground: '#b4d483' },
}

/**
 * Stands outside LANDMARKS, so a loop over that table does not draw the boats. Two of the five
 * pass a single colour and leave the second to boat.
 */
export const boats = () => [
  boat(880, 890, '#d84a4a', '#ffe2a0'),
  boat(1250, 900, '#4d8f8d', '#f2a6b8'),
  boat(330, 556, '#f3bd59'),
  boat(610, 668, '#fff6e4'),
  boat(1400, 906, '#fff6e4', '#9ccbe6'),
]
