// 局长, the post office's cat, as a Live2D model for the stand-in Core. cat-picture.mjs paints its texture.
// Places are in pixels of the canvas, from the middle of its top edge, with y pointing down.
import { standInMoc } from './stand-in-core.mjs'

/** @typedef {[x: number, y: number]} Point */
/** @typedef {{ shift?: (x: number, y: number) => Point, opacity?: number }} Move What one unit of a parameter does. */

/**
 * @typedef {object} Part
 * @property {[x: number, y: number, width: number, height: number]} box
 * @property {Point} onPage Where the box's corner lies on the texture.
 * @property {Record<string, Move>} moves By parameter.
 * @property {number} [opacity]
 * @property {string} [clippedBy]
 */

export const CANVAS = { width: 600, height: 800, pixelsPerUnit: 600 }
export const PAGE_SIDE = 1024
export const TEXTURE = 'cat.webp'
export const MODEL = 'cat.model3.json'

const PARAMETERS = [
  { id: 'ParamAngleY', min: -30, max: 30, rest: 0 },
  { id: 'ParamAngleZ', min: -30, max: 30, rest: 0 },
  { id: 'ParamBreath', min: 0, max: 1, rest: 0 },
  { id: 'ParamEyeOpen', min: 0, max: 1.4, rest: 1 },
  { id: 'ParamEyeSmile', min: 0, max: 1, rest: 0 },
  { id: 'ParamMouthOpenY', min: 0, max: 1, rest: 0 },
  { id: 'ParamMouthForm', min: -1, max: 1, rest: 0 },
  { id: 'ParamTail', min: -1, max: 1, rest: 0 },
]

/** @type {(pivotX: number, pivotY: number, radians: number) => Move} Near enough for small angles. */
const turn = (pivotX, pivotY, radians) => ({ shift: (x, y) => [(pivotY - y) * radians, (x - pivotX) * radians] })

/** @type {(nod: number) => Record<string, Move>} What lies nearer to the viewer moves further in a nod. */
const onHead = (nod) => ({
  ParamAngleY: { shift: () => [0, -nod] },
  ParamAngleZ: turn(0, 460, 0.008),
  ParamBreath: { shift: () => [0, -8] },
})
const ON_FACE = onHead(1.5)

/** @satisfies {Record<string, Part>} In the order of drawing. */
export const PARTS = {
  tail: { box: [100, 460, 180, 320], onPage: [500, 10], moves: { ParamTail: turn(130, 750, 0.1) } },
  body: {
    box: [-190, 400, 380, 400],
    onPage: [10, 460],
    moves: { ParamBreath: { shift: (x, y) => [x * 0.02, (y - 800) * 0.02] } },
  },
  head: { box: [-235, 60, 470, 430], onPage: [10, 10], moves: onHead(1) },
  muzzle: { box: [-250, 320, 500, 90], onPage: [420, 460], moves: ON_FACE },
  eyes: {
    box: [-140, 250, 280, 90],
    onPage: [420, 570],
    moves: { ...ON_FACE, ParamEyeOpen: { shift: (_, y) => [0, (y - 300) * 0.92] }, ParamEyeSmile: { opacity: -1 } },
  },
  smile: {
    box: [-190, 260, 380, 120],
    onPage: [420, 680],
    opacity: 0,
    moves: { ...ON_FACE, ParamEyeSmile: { opacity: 1 } },
  },
  // Painted open, and folded up to its top edge while it is shut.
  mouth: {
    box: [-45, 378, 90, 76],
    onPage: [420, 820],
    moves: {
      ...ON_FACE,
      ParamMouthOpenY: { shift: (_, y) => [0, y - 378] },
      ParamMouthForm: { shift: (x) => [x * 0.3, 0] },
    },
  },
  tongue: { box: [-45, 400, 90, 70], onPage: [540, 820], clippedBy: 'mouth', moves: ON_FACE },
}

const rounded = (value = 0) => Number(value.toFixed(6))

/** @type {(entry: [string, Part]) => import('./stand-in-core.mjs').StandInMesh} */
function toMesh([id, { box, onPage, moves, opacity = 1, clippedBy }]) {
  const [left, top, width, height] = box
  /** @type {Point[]} */
  const corners = [
    [left, top],
    [left + width, top],
    [left + width, top + height],
    [left, top + height],
  ]
  /** @type {(point: Point) => number[]} */
  const toUnits = ([x, y]) => [rounded(x / CANVAS.pixelsPerUnit), rounded(-y / CANVAS.pixelsPerUnit)]
  return {
    id,
    positions: corners.flatMap(([x, y]) => toUnits([x, (id === 'mouth' ? top : y) - CANVAS.height / 2])),
    uvs: corners.flatMap(([x, y]) => [(onPage[0] + x - left) / PAGE_SIDE, 1 - (onPage[1] + y - top) / PAGE_SIDE]),
    indices: [0, 1, 2, 0, 2, 3],
    opacity,
    masks: clippedBy ? [Object.keys(PARTS).indexOf(clippedBy)] : [],
    moves: Object.entries(moves).map(([parameterId, { shift, opacity = 0 }]) => ({
      parameter: PARAMETERS.findIndex((parameter) => parameter.id === parameterId),
      offsets: shift ? corners.flatMap(([x, y]) => toUnits(shift(x, y))) : [],
      opacity,
    })),
  }
}

/** @type {(seconds: number, curves: Record<string, [time: number, value: number][]>) => object} Straight between keys. */
function motion(seconds, curves) {
  const keys = Object.values(curves).flat().length
  const count = Object.keys(curves).length
  return {
    Version: 3,
    Meta: {
      Duration: seconds,
      Fps: 30,
      Loop: true,
      FadeInTime: 0.1,
      FadeOutTime: 0,
      CurveCount: count,
      TotalSegmentCount: keys - count,
      TotalPointCount: keys,
    },
    Curves: Object.entries(curves).map(([Id, points]) => ({
      Target: 'Parameter',
      Id,
      Segments: points.flatMap((point, index) => (index === 0 ? point : [0, ...point])),
    })),
  }
}

/** @type {(...entries: [id: string, value: number, blend: string][]) => object} */
const expression = (...entries) => ({
  Type: 'Live2D Expression',
  FadeInTime: 0.15,
  FadeOutTime: 0.15,
  Parameters: entries.map(([Id, Value, Blend]) => ({ Id, Value, Blend })),
})

// biome-ignore format: one curve a row
const MOTIONS = {
  Idle: motion(4, {
    ParamTail: [[0, 0], [1, 1], [3, -1], [4, 0]],
    ParamEyeOpen: [[0, 1], [2.6, 1], [2.7, 0], [2.85, 1], [4, 1]],
  }),
  Nod: motion(1.2, {
    ParamAngleY: [[0, 0], [0.3, -28], [0.6, 0], [0.9, -20], [1.2, 0]],
  }),
}

const EXPRESSIONS = {
  smile: expression(['ParamEyeSmile', 1, 'Add']),
  surprised: expression(
    ['ParamEyeOpen', 1.4, 'Multiply'],
    ['ParamMouthOpenY', 0.35, 'Add'],
    ['ParamMouthForm', -1, 'Add'],
  ),
}

const motionFile = (group = '') => `${group.toLowerCase()}.motion3.json`
const expressionFile = (name = '') => `${name}.exp3.json`

export const catSettings = {
  Version: 3,
  FileReferences: {
    Moc: 'cat.moc3',
    Textures: [TEXTURE],
    Expressions: Object.keys(EXPRESSIONS).map((Name) => ({ Name, File: expressionFile(Name) })),
    Motions: Object.fromEntries(Object.keys(MOTIONS).map((group) => [group, [{ File: motionFile(group) }]])),
  },
  Groups: [
    { Target: 'Parameter', Name: 'EyeBlink', Ids: ['ParamEyeOpen'] },
    { Target: 'Parameter', Name: 'LipSync', Ids: ['ParamMouthOpenY'] },
  ],
}

/** @type {Record<string, string | object>} What the settings refer to, but the texture. A record is JSON. */
export const catFiles = {
  'cat.moc3': standInMoc({ canvas: CANVAS, parameters: PARAMETERS, meshes: Object.entries(PARTS).map(toMesh) }),
  ...Object.fromEntries(Object.entries(MOTIONS).map(([group, file]) => [motionFile(group), file])),
  ...Object.fromEntries(Object.entries(EXPRESSIONS).map(([name, file]) => [expressionFile(name), file])),
}
