// The town seen from above its south corner: a building shows a lit wall to the right and a shaded one to the left.
import { blurred, box, faded, line, polygon, shape, tag, times } from '../../pictures/svg.mjs'

/** @import { Drawing, Point } from '../../pictures/svg.mjs' */
/** @typedef {(along: number, back: number, height?: number) => Point} Ground Map pixels of a place in a building's own measure. */
/** @typedef {{ lit: string, shaded: string, ink?: string }} Paint */
/** @typedef {{ width: number, depth: number, height: number }} Size */

export const INK = '#4a3440'

/** One unit along the lit wall, whose posters are sheared by the same slope, and one along the shaded wall. */
const ALONG = { x: 1, y: -0.175 }
const BACK = { x: -0.62, y: -0.4 }

/** @type {(x: number, y: number) => Ground} Stands the building's front corner there. */
export const groundAt =
  (x, y) =>
  (along, back, height = 0) => [x + along * ALONG.x + back * BACK.x, y + along * ALONG.y + back * BACK.y - height]

/** @type {(points: Point[], fill: string, ink?: string, width?: number) => Drawing} */
export const face = (points, fill, ink = INK, width = 1.2) => [
  shape(polygon(points), fill),
  line(polygon(points), ink, width),
]

/** @type {(at: Ground, size: Size) => Drawing} The sun stands behind the right shoulder of the viewer. */
export const shadow = (at, { width, depth, height }) => {
  const reach = height * 0.55
  return faded(
    0.34,
    blurred(
      1.2,
      shape(
        polygon([
          at(0, 0),
          at(0, depth),
          at(width, depth),
          at(width - reach, depth + reach),
          at(-reach, depth + reach),
          at(-reach, reach * 0.35),
        ]),
        '#3a2f55',
      ),
    ),
  )
}

/** @type {(at: Ground, size: Size, paint: Paint) => Drawing} */
export const walls = (at, { width, depth, height }, { lit, shaded, ink }) => [
  face([at(0, 0), at(0, depth), at(0, depth, height), at(0, 0, height)], shaded, ink),
  face([at(0, 0), at(width, 0), at(width, 0, height), at(0, 0, height)], lit, ink),
]

/** @type {(at: Ground, size: Size, fill: string, rim?: string) => Drawing} A flat roof behind a parapet. */
export const flatRoof = (at, { width, depth, height }, fill, rim = '#fff3dc') => [
  face([at(0, 0, height), at(width, 0, height), at(width, depth, height), at(0, depth, height)], rim),
  face(
    [at(4, 5, height), at(width - 4, 5, height), at(width - 4, depth - 5, height), at(4, depth - 5, height)],
    fill,
    `${INK}66`,
    0.8,
  ),
]

/** @type {(at: Ground, size: Size, rise: number, paint: Paint, wall?: string) => Drawing} The ridge runs along the lit wall. */
export function gableRoof(at, { width, depth, height }, rise, { lit, shaded }, wall = shaded) {
  const eave = 4
  const ridge = height + rise
  const rows = times(4, (row) => {
    const [back, up] = [(depth / 2) * ((row + 1) / 5), rise * ((row + 1) / 5)]
    return line(polygon([at(-eave, back, height + up), at(width + eave, back, height + up)]), `${INK}38`, 0.8)
  })
  return [
    face(
      [
        at(-eave, depth + eave, height),
        at(width + eave, depth + eave, height),
        at(width + eave, depth / 2, ridge),
        at(-eave, depth / 2, ridge),
      ],
      shaded,
    ),
    face([at(0, 0, height), at(0, depth, height), at(0, depth / 2, ridge)], wall),
    face(
      [
        at(-eave, -eave, height - 2),
        at(width + eave, -eave, height - 2),
        at(width + eave, depth / 2, ridge),
        at(-eave, depth / 2, ridge),
      ],
      lit,
    ),
    rows,
  ]
}

/** @type {(at: Ground, size: Size, rise: number, paint: Paint) => Drawing} Slopes on all four sides. */
export function hipRoof(at, { width, depth, height }, rise, { lit, shaded }) {
  const eave = 4
  const inset = Math.min(depth, width) / 2
  const [left, right] = [at(inset, depth / 2, height + rise), at(width - inset, depth / 2, height + rise)]
  return [
    face([at(-eave, depth + eave, height), at(width + eave, depth + eave, height), right, left], shaded),
    face([at(-eave, -eave, height - 2), at(-eave, depth + eave, height), left], shaded),
    face([at(-eave, -eave, height - 2), at(width + eave, -eave, height - 2), right, left], lit),
  ]
}

/** @typedef {{ from: number, to: number, bottom: number, top: number, columns: number, rows?: number, fill?: string, gap?: number }} Panes */

/** @type {(point: (along: number, height: number) => Point, panes: Panes) => Drawing} */
const panesOn = (point, { from, to, bottom, top, columns, rows = 1, fill = '#5d7fa3', gap = 0.35 }) =>
  times(columns, (column) =>
    times(rows, (row) => {
      const [wide, high] = [(to - from) / columns, (top - bottom) / rows]
      const [left, low] = [from + wide * (column + gap / 2), bottom + high * (row + gap / 2)]
      const [right, upper] = [left + wide * (1 - gap), low + high * (1 - gap)]
      return face([point(left, low), point(right, low), point(right, upper), point(left, upper)], fill, `${INK}aa`, 0.8)
    }),
  )

/** @type {(at: Ground, panes: Panes) => Drawing} */
export const litWindows = (at, panes) => panesOn((along, height) => at(along, 0, height), panes)
/** @type {(at: Ground, panes: Panes) => Drawing} */
export const shadedWindows = (at, panes) =>
  panesOn((back, height) => at(0, back, height), { fill: '#4a5f85', ...panes })

/** @type {(at: Ground, from: number, to: number, height: number, colors: [string, string], reach?: number) => Drawing} */
export function awning(at, from, to, height, [first, second], reach = 12) {
  const stripes = Math.max(4, Math.round((to - from) / 8))
  const wide = (to - from) / stripes
  return [
    times(stripes, (stripe) => {
      const left = from + stripe * wide
      return shape(
        polygon([
          at(left, 0, height),
          at(left + wide, 0, height),
          at(left + wide, -reach, height - 8),
          at(left, -reach, height - 8),
        ]),
        stripe % 2 ? second : first,
      )
    }),
    line(
      polygon([at(from, 0, height), at(to, 0, height), at(to, -reach, height - 8), at(from, -reach, height - 8)]),
      INK,
      1,
    ),
  ]
}

/** @type {(at: Ground, along: number, height: number, text: string, size: number, fill: string) => Drawing} Lettering on the lit wall. */
export function lettering(at, along, height, text, size, fill) {
  const [x, y] = at(along, 0, height)
  const transform = `matrix(${ALONG.x} ${ALONG.y} 0 1 ${x} ${y})`
  return tag(
    'text',
    { transform, 'font-size': size, 'font-weight': 'bold', 'font-family': 'sans-serif', 'text-anchor': 'middle', fill },
    text,
  )
}

/** @type {(x: number, y: number, width: number, height: number, fill: string) => Drawing} */
export const board = (x, y, width, height, fill) => [
  box(x, y, width, height, fill, 1),
  line(`M${x} ${y}h${width}v${height}h${-width}Z`, INK, 1.2),
]
