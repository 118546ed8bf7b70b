// The brushes. A drawing is SVG markup; a list of drawings is painted first to last.
import { createHash } from 'node:crypto'

/** @typedef {string | false | undefined | Drawings} Drawing */
/** @typedef {Drawing[]} Drawings */
/** @typedef {Record<string, string | number>} Attributes */
/** @typedef {[x: number, y: number]} Point */
/** @typedef {{ x: number, y: number, width: number, height: number }} Frame */

/** Gradients, clips and filters under the hash of their markup, so that drawings combine without clashing ids. */
const definitions = new Map()

/** @type {(drawing: Drawing) => string} */
const markup = (drawing) => (Array.isArray(drawing) ? drawing.map(markup).join('') : drawing || '')

/** @type {(name: string, attributes: Attributes, content?: Drawing) => string} */
export function tag(name, attributes, content) {
  const list = Object.entries(attributes).map(([key, value]) => ` ${key}="${value}"`)
  return `<${name}${list.join('')}>${markup(content)}</${name}>`
}

/** @type {(name: string, attributes: Attributes, content: Drawing) => string} */
export function define(name, attributes, content) {
  const hash = createHash('sha256').update(tag(name, attributes, content))
  const id = `d${hash.digest('hex').slice(0, 12)}`
  definitions.set(id, tag(name, { id, ...attributes }, content))
  return `url(#${id})`
}

/** @type {(frame: Frame, drawing: Drawing, extra?: Attributes) => string} */
export function svgDocument({ x, y, width, height }, drawing, extra = {}) {
  const content = markup(drawing)
  const used = [...new Set(content.match(/(?<=url\(#)\w+/g))].map((id) => definitions.get(id))
  const root = { xmlns: 'http://www.w3.org/2000/svg', width, height, viewBox: `${x} ${y} ${width} ${height}`, ...extra }
  return tag('svg', { ...root, 'stroke-linecap': 'round', 'stroke-linejoin': 'round' }, [
    tag('defs', {}, used),
    content,
  ])
}

/** @type {(colors: string) => string[]} Colours apart by commas, evenly spread unless followed by an offset. */
const stops = (colors) =>
  colors.split(', ').map((stop, index, all) => {
    const [color = '', offset = index / (all.length - 1)] = stop.split(' ')
    return tag('stop', { offset, 'stop-color': color })
  })

/** @type {(x1: number, y1: number, x2: number, y2: number, colors: string) => string} */
export const linear = (x1, y1, x2, y2, colors) =>
  define('linearGradient', { gradientUnits: 'userSpaceOnUse', x1, y1, x2, y2 }, stops(colors))
/** @type {(top: number, bottom: number, colors: string) => string} */
export const vertical = (top, bottom, colors) => linear(0, top, 0, bottom, colors)
/** @type {(colors: string) => string} */
export const radial = (colors) => define('radialGradient', {}, stops(colors))

/** @type {(d: string, fill: string) => string} */
export const shape = (d, fill) => tag('path', { d, fill })
/** @type {(d: string, stroke: string, width?: number) => string} */
export const line = (d, stroke, width = 2) => tag('path', { d, fill: 'none', stroke, 'stroke-width': width })
/** @type {(x: number, y: number, width: number, height: number, fill: string, rx?: number) => string} */
export const box = (x, y, width, height, fill, rx = 0) => tag('rect', { x, y, width, height, fill, rx })
/** @type {(cx: number, cy: number, rx: number, ry: number, fill: string) => string} */
export const oval = (cx, cy, rx, ry, fill) => tag('ellipse', { cx, cy, rx, ry, fill })
/** @type {(x: number, y: number, radius: number, fill: string) => string} */
export const dot = (x, y, radius, fill) => oval(x, y, radius, radius, fill)

/** @type {(transform: string, ...drawing: Drawings) => string} */
export const moved = (transform, ...drawing) => tag('g', { transform }, drawing)
/** @type {(opacity: number, ...drawing: Drawings) => string} */
export const faded = (opacity, ...drawing) => tag('g', { opacity }, drawing)
/** @type {(radius: number, ...drawing: Drawings) => string} */
export const blurred = (radius, ...drawing) => tag('g', { style: `filter:blur(${radius}px)` }, drawing)
/** @type {(d: string, ...drawing: Drawings) => string} */
export const within = (d, ...drawing) => tag('g', { 'clip-path': define('clipPath', {}, tag('path', { d })) }, drawing)
/** @type {(...drawing: Drawings) => Drawing} The drawing and its mirror image about x = 0. */
export const mirrored = (...drawing) => [drawing, moved('scale(-1 1)', drawing)]

/** @type {(x: number, y: number, rx: number, ry: number, color: string, strength?: number) => string} */
export const glow = (x, y, rx, ry, color, strength = 1) =>
  faded(strength, oval(x, y, rx, ry, radial(`${color}, ${color}90 0.22, ${color}38 0.5, ${color}0e 0.78, ${color}00`)))

/** @type {(d: string, fill: string, ink: string, ...shading: Drawings) => Drawing} An inked shape, shaded inside. */
export const cel = (d, fill, ink, ...shading) => [shape(d, fill), within(d, shading), line(d, ink, 2.2)]

/** @type {(color: string, ...drawing: Drawings) => string} Light along the right edge lifts a figure off its ground. */
export function rimLit(color, ...drawing) {
  const filter = define('filter', { 'color-interpolation-filters': 'sRGB' }, [
    tag('feOffset', { in: 'SourceAlpha', dx: -7, dy: 3 }),
    tag('feGaussianBlur', { stdDeviation: 2, result: 'shade' }),
    tag('feFlood', { 'flood-color': color }),
    tag('feComposite', { in2: 'shade', operator: 'out' }),
    tag('feComposite', { in2: 'SourceGraphic', operator: 'atop' }),
  ])
  return tag('g', { filter }, drawing)
}

/** @type {(points: Point[]) => string} */
export const polygon = (points) => `M${points.map(([x, y]) => `${x.toFixed(1)} ${y.toFixed(1)}`).join('L')}Z`

/** @type {<Item>(count: number, make: (index: number) => Item) => Item[]} */
export const times = (count, make) => Array.from({ length: count }, (_, index) => make(index))

/** @type {(curve: string, t: number) => Point} On a cubic curve, given as its eight coordinates. */
function pointOn(curve, t) {
  const numbers = curve.split(' ').map(Number)
  const weights = [(1 - t) ** 3, 3 * t * (1 - t) ** 2, 3 * t * t * (1 - t), t ** 3]
  const along = (axis = 0) => weights.reduce((sum, weight, i) => sum + weight * (numbers[2 * i + axis] ?? 0), 0)
  return [along(0), along(1)]
}

/** @type {(curve: string, width: number, belly?: number) => string} Pointed at both ends, widest at `belly`. */
export function taper(curve, width, belly = 0.5) {
  const steps = 32
  const edge = (side = 1) =>
    times(steps + 1, (step) => {
      const t = step / steps
      const [x, y] = pointOn(curve, t)
      const [aheadX, aheadY] = pointOn(curve, t + 0.001)
      const angle = Math.atan2(aheadY - y, aheadX - x)
      const reach = (side * width * (1 - ((t - belly) / (t < belly ? belly : 1 - belly)) ** 2)) / 2
      return /** @type {Point} */ ([x - Math.sin(angle) * reach, y + Math.cos(angle) * reach])
    })
  return polygon([...edge(1), ...edge(-1).reverse()])
}

/** @type {(color: string, width: number, ...curves: string[]) => Drawing} Strokes of a pointed brush. */
export const strokes = (color, width, ...curves) => curves.map((curve) => shape(taper(curve, width), color))

/** @type {(seed: number) => (min: number, max: number) => number} The same numbers on every run. */
export function seeded(seed) {
  let state = seed * 7919
  return (min, max) => {
    state = (state * 48271) % 2147483647
    return min + (state / 2147483647) * (max - min)
  }
}
