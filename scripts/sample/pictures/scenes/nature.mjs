// What the scenes share: cloud, sea, stars and grass.
import { blurred, define, dot, faded, glow, moved, oval, seeded, shape, strokes, tag, times } from '../svg.mjs'

/** @import { Drawing, Drawings } from '../svg.mjs' */

export const STAGE = { x: 0, y: 0, width: 1920, height: 1080 }

/** @type {(frequency: string, reach: number, ...drawing: Drawings) => string} Frays clean edges as a dry brush would. */
export function frayed(frequency, reach, ...drawing) {
  const filter = define(
    'filter',
    {
      filterUnits: 'userSpaceOnUse',
      x: -200,
      y: -200,
      width: 2320,
      height: 1480,
      'color-interpolation-filters': 'sRGB',
    },
    [
      tag('feTurbulence', { type: 'fractalNoise', baseFrequency: frequency, numOctaves: 5, seed: 3 }),
      tag('feDisplacementMap', { in: 'SourceGraphic', scale: reach, xChannelSelector: 'R', yChannelSelector: 'G' }),
    ],
  )
  return tag('g', { filter }, drawing)
}

/** @type {(x: number, y: number, width: number, height: number, body: string, rim: string) => Drawing} Lit from below. */
export function cloud(x, y, width, height, body, rim) {
  const random = seeded(x + y)
  const puffs = times(34, () => {
    const across = random(-1, 1)
    const rise = (1 - Math.abs(across)) * height
    return {
      x: x + (across * width) / 2,
      y: y - random(0, rise * 0.7),
      rx: random(0.06, 0.16) * width,
      ry: 3 + rise * random(0.15, 0.36),
    }
  })
  const mass = (color = '') => puffs.map((puff) => oval(puff.x, puff.y, puff.rx, puff.ry, color))
  return [
    blurred(1.5, mass(rim)),
    blurred(3 + height / 22, moved(`translate(-8 ${-height * 0.17})`, mass(body))),
    blurred(
      3,
      faded(
        0.28,
        puffs.slice(0, 9).map((puff) => oval(puff.x, puff.y, puff.rx * 0.7, puff.ry * 0.25, rim)),
      ),
    ),
  ]
}

/** @type {(horizon: number, centre: number, spread: number, count: number, color: string) => Drawing} */
export function ripples(horizon, centre, spread, count, color) {
  const random = seeded(count)
  return times(count, () => {
    const nearness = random(0, 1) ** 1.8
    const x = centre + (random(-1, 1) + random(-1, 1)) * spread * (0.3 + nearness)
    const y = horizon + 2 + nearness * (STAGE.height - horizon)
    const half = random(4, 16) + nearness * random(10, 70)
    const thickness = 1.2 + nearness * 5
    return faded(
      random(0.2, 0.9),
      shape(`M${x - half} ${y}q${half} ${-thickness} ${2 * half} 0q${-half} ${thickness} ${-2 * half} 0`, color),
    )
  })
}

/** @type {(count: number, lowest: number) => Drawing} They dim towards `lowest`. */
export function stars(count, lowest) {
  const random = seeded(count)
  return times(count, () => {
    const [x, y, size] = [random(0, STAGE.width), random(0, lowest), 0.6 + random(0, 1) ** 7 * 2]
    return faded(
      random(0.5, 1) * (1 - (y / lowest) ** 2),
      dot(x, y, size, '#f2f5ff'),
      size > 2 && glow(x, y, 13, 13, '#a9c6ff', 0.7),
    )
  })
}

/** @type {(x: number, y: number, spread: number, height: number, color: string) => Drawing} Bent by the sea wind. */
export function tuft(x, y, spread, height, color) {
  const random = seeded(x + height)
  return times(Math.round(spread / 3), () => {
    const root = x + random(-spread, spread)
    const length = height * random(0.4, 1) * (1 - Math.abs(root - x) / spread / 1.6)
    const lean = random(-0.3, 0.6) * length
    return strokes(
      color,
      2 + length / 45,
      `${root} ${y + length / 3} ${root} ${y - length / 2} ${root + lean / 3} ${y - length * 0.85} ${root + lean} ${y - length}`,
    )
  })
}

/** @type {(x: number, y: number, size: number, color: string) => string} */
export const gull = (x, y, size, color) =>
  moved(
    `translate(${x} ${y}) scale(${size}) rotate(${(x % 30) - 15})`,
    shape('M-20-3Q-9-12 0-1Q10-14 22-7Q10-8 0 4Q-9-6-20-3Z', color),
  )
