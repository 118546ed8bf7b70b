// The two posters that hang in the town. The map shows them small, and closer when the player zooms.
import { blurred, box, dot, faded, line, moved, oval, shape, strokes, tag, times, vertical } from '../pictures/svg.mjs'

/** @import { Drawing } from '../pictures/svg.mjs' */

/** @type {(x: number, y: number, size: number, fill: string, text: string, spacing?: number) => Drawing} */
const words = (x, y, size, fill, text, spacing = 0) =>
  tag(
    'text',
    { x, y, fill, 'font-size': size, 'font-weight': 'bold', 'font-family': 'sans-serif', 'letter-spacing': spacing },
    text,
  )

/** The studio greets the town: a paper plane over the roofs. */
const wistral = [
  box(0, 0, 414, 204, vertical(0, 204, '#fff3d6, #ffd9a8')),
  dot(318, 92, 62, '#d8483f'),
  times(7, (index) =>
    box(-8 + index * 62, 150 - (index % 3) * 14, 50, 70, ['#5f8187', '#4d8f8d', '#7f9fb0'][index % 3] ?? ''),
  ),
  times(7, (index) =>
    shape(`M${-14 + index * 62} ${152 - (index % 3) * 14}l31-24l31 24Z`, index % 2 ? '#d8483f' : '#3b2a44'),
  ),
  strokes('#3b2a44', 4, '190 128 220 150 250 132 268 104'),
  shape('M250 92L372 44L318 124L300 100Z', '#fffdf6'),
  shape('M300 100L372 44L304 122Z', '#e6cdb4'),
  line('M250 92L372 44L318 124L300 100ZM300 100L304 122L372 44', '#3b2a44', 4),
  words(22, 68, 50, '#3b2a44', 'WISTRAL', 1),
  words(24, 98, 21, '#d8483f', 'STUDIO · HELLO!', 2),
  line('M4 4H410V200H4Z', '#3b2a44', 7),
]

/** A game of the town: a crane over a lake at dusk. */
const duskwane = [
  box(0, 0, 474, 204, vertical(0, 204, '#2c2a5f, #8b4f8d 0.45, #f08a6c 0.72, #ffd08a')),
  times(26, (index) => faded(0.8, dot((index * 83) % 474, (index * 37) % 84, 1 + (index % 3) * 0.6, '#fff6dc'))),
  blurred(6, dot(352, 128, 46, '#ffe9b0')),
  dot(352, 128, 38, '#fff6d0'),
  box(0, 140, 474, 64, vertical(140, 204, '#c8607a, #3a2f66')),
  times(9, (index) => oval(352 + ((index * 29) % 40) - 20, 148 + index * 6, 44 - index * 3, 1.6, '#ffe2a8')),
  moved(
    'translate(330 96)',
    shape(
      'M-92-40Q-40-34-6-2Q20-44 78-60Q46-22 22 8Q60 12 98 2Q62 26 22 24Q-6 36-34 22Q-66 34-96 30Q-62 20-40 10Q-52-20-92-40Z',
      '#fffaf2',
    ),
    strokes('#2a2148', 7, '20 12 52 10 82 8 104 0'),
    dot(-34, 17, 4, '#d8483f'),
  ),
  strokes(
    '#1d1738',
    6,
    '24 210 30 170 26 140 34 112',
    '44 210 44 180 54 150 50 132',
    '446 210 440 176 452 150 444 120',
  ),
  words(22, 62, 44, '#fff1cf', 'DUSKWANE', 2),
  words(24, 90, 18, '#ffc9a0', 'A LAKE REMEMBERS', 2),
  line('M4 4H470V200H4Z', '#1d1738', 7),
]

/** @type {Record<string, import('../pictures/svg.mjs').Frame & { drawing: Drawing }>} */
export const POSTERS = {
  'poster-wistral.png': { x: 0, y: 0, width: 414, height: 204, drawing: wistral },
  'poster-duskwane.png': { x: 0, y: 0, width: 474, height: 204, drawing: duskwane },
}

/** Both in their places on the map, where the game itself hangs them. */
export const hungPosters = () => [
  moved('matrix(1 -0.175 0 1 337 351) scale(0.1667)', wistral),
  moved('translate(912 744) scale(0.1667)', duskwane),
]
