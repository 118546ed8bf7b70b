// The post office's cat: one figure, written as a Spine skeleton and atlas of version 3.8 or 4.3. Its page is painted
// in spine-cat-page.mjs. A skeleton's y axis points up, and this one stands on its origin.

/**
 * @import { SpinePortraitRuntimeVersion as Version } from '@engine/types/portrait'
 * @typedef {{ x: number, y: number, width: number, height: number, rotated?: boolean, marginX?: number }} Region
 * A rotated region lies on its side, and `marginX` was cut off its picture's left.
 */

export const CAT_PAGE = { name: 'spine-cat.webp', width: 1024, height: 640 }

/** @satisfies {Record<string, Region>} */
export const CAT_REGIONS = {
  head: { x: 4, y: 4, width: 340, height: 300 },
  'blue/coat': { x: 352, y: 4, width: 280, height: 300 },
  'red/coat': { x: 640, y: 4, width: 280, height: 300 },
  arm: { x: 928, y: 4, width: 70, height: 180 },
  'blue/cap': { x: 4, y: 312, width: 190, height: 110 },
  'red/cap': { x: 202, y: 312, width: 190, height: 110 },
  tail: { x: 400, y: 312, width: 110, height: 240, rotated: true },
  feet: { x: 648, y: 312, width: 200, height: 80 },
  badge: { x: 856, y: 312, width: 90, height: 90 },
  glint: { x: 954, y: 312, width: 50, height: 120 },
  'eyes/open': { x: 4, y: 440, width: 200, height: 70 },
  'eyes/happy': { x: 212, y: 440, width: 200, height: 70, marginX: 40 },
  'mouth/calm': { x: 4, y: 520, width: 90, height: 70 },
  'mouth/grin': { x: 102, y: 520, width: 90, height: 70 },
  'mouth/a': { x: 200, y: 520, width: 90, height: 70 },
  'mouth/i': { x: 298, y: 520, width: 90, height: 70 },
  'mouth/o': { x: 396, y: 520, width: 90, height: 70 },
}

const VOWELS = /** @type {const} */ (['a', 'i', 'o'])

const BONES = [
  { name: 'root' },
  { name: 'body', parent: 'root', y: 50 },
  { name: 'tail', parent: 'body', x: 100, y: 30, rotation: -20 },
  { name: 'left-arm', parent: 'body', x: 78, y: 240, rotation: 24 },
  { name: 'right-arm', parent: 'body', x: -78, y: 240, rotation: -24 },
  { name: 'badge', parent: 'body', y: 150 },
  { name: 'glint', parent: 'badge', x: -70 },
  { name: 'head', parent: 'body', y: 270 },
  { name: 'eyes', parent: 'head', y: 112 },
  { name: 'mouth', parent: 'head', y: 74 },
]

/** From back to front. */
const SLOTS = [
  { name: 'tail', bone: 'tail', attachment: 'tail' },
  { name: 'feet', bone: 'root', attachment: 'feet' },
  { name: 'left-arm', bone: 'left-arm', attachment: 'arm' },
  { name: 'right-arm', bone: 'right-arm', attachment: 'arm' },
  { name: 'coat', bone: 'body', attachment: 'coat' },
  { name: 'badge', bone: 'badge', attachment: 'badge' },
  { name: 'rim', bone: 'badge', attachment: 'rim' },
  { name: 'glint', bone: 'glint', attachment: 'glint', blend: 'additive' },
  { name: 'head', bone: 'head', attachment: 'head' },
  { name: 'eyes', bone: 'eyes', attachment: 'open' },
  { name: 'mouth', bone: 'mouth', attachment: 'closed' },
  { name: 'cap', bone: 'head', attachment: 'cap' },
]

/** @type {(path: keyof typeof CAT_REGIONS, x?: number, y?: number) => object} With its middle at that point of its bone. */
function picture(path, x = 0, y = 0) {
  /** @type {Region} */
  const { width, height, marginX = 0 } = CAT_REGIONS[path]
  return { path, x: x - marginX / 2, y, width: width + marginX, height }
}

/** @type {(color: 'blue' | 'red', closedMouth: keyof typeof CAT_REGIONS) => object} */
const outfit = (color, closedMouth) => ({
  name: color,
  attachments: {
    coat: {
      coat: {
        type: 'mesh',
        path: `${color}/coat`,
        // The hem, the right side upwards, the collar, and the left side downwards.
        uvs: [0, 1, 1, 1, 1, 0.5, 1, 0, 0, 0, 0, 0.5],
        vertices: [-140, 0, 140, 0, 140, 150, 140, 300, -140, 300, -140, 150],
        triangles: [0, 1, 2, 0, 2, 5, 5, 2, 3, 5, 3, 4],
        hull: 6,
      },
    },
    cap: { cap: picture(`${color}/cap`, 0, 240) },
    mouth: {
      closed: picture(closedMouth, 0, -28),
      ...Object.fromEntries(VOWELS.map((vowel) => [vowel, picture(`mouth/${vowel}`, 0, -28)])),
    },
  },
})

const RIM_CORNERS = 12
const RIM = Array.from({ length: RIM_CORNERS }, (_, corner) => (2 * Math.PI * corner) / RIM_CORNERS).flatMap(
  (angle) => [Math.round(38 * Math.cos(angle)), Math.round(38 * Math.sin(angle))],
)

const SKINS = [
  {
    name: 'default',
    attachments: {
      tail: { tail: picture('tail', 30, 105) },
      feet: { feet: picture('feet', 0, 40) },
      'left-arm': { arm: picture('arm', 0, -75) },
      'right-arm': { arm: picture('arm', 0, -75) },
      badge: { badge: picture('badge') },
      rim: { rim: { type: 'clipping', end: 'glint', vertexCount: RIM_CORNERS, vertices: RIM } },
      glint: { glint: picture('glint') },
      head: { head: picture('head', 0, 135) },
      eyes: { open: picture('eyes/open'), happy: picture('eyes/happy') },
    },
  },
  outfit('blue', 'mouth/calm'),
  outfit('red', 'mouth/grin'),
]

/** @type {(seconds: number, ...keys: object[]) => object[]} Evenly spread. */
const over = (seconds, ...keys) =>
  keys.map((key, index) => ({ time: Number(((seconds * index) / (keys.length - 1)).toFixed(3)), ...key }))

/** @param {Version} version The two name a rotation's value differently, and keep mesh keys in different places. */
function animations(version) {
  /** @type {(seconds: number, ...degrees: number[]) => object} */
  const turn = (seconds, ...degrees) => ({
    rotate: over(seconds, ...degrees.map((value) => (version === '3.8' ? { angle: value } : { value }))),
  })
  /** @type {(seconds: number) => object} */
  const swingHem = (seconds) => {
    const keys = over(seconds, {}, { vertices: [12, 3, 12, -3] }, {}, { vertices: [-12, -3, -12, 3] }, {})
    const coat = { coat: { coat: version === '3.8' ? keys : { deform: keys } } }
    return { [version === '3.8' ? 'deform' : 'attachments']: { blue: coat, red: coat } }
  }
  /** @type {(slot: string, name: string) => object} */
  const show = (slot, name) => ({ slots: { [slot]: { attachment: [{ name }] } } })

  return {
    idle: {
      bones: {
        head: turn(3, 0, 3, 0, -3, 0),
        tail: turn(3, 0, -14, 0, 8, 0),
        glint: { translate: over(3, {}, { x: 140 }, { x: 140 }) },
      },
      ...swingHem(3),
    },
    wave: {
      bones: { head: turn(1, -5, -8, -5), 'right-arm': turn(1, -70, -100, -70), tail: turn(1, 0, -18, 0) },
      ...show('eyes', 'happy'),
      ...swingHem(1),
    },
    blink: { bones: { eyes: { scale: over(0.24, {}, { y: 0.08 }, {}) } } },
    /** From shut to wide open, to be held at a voice's loudness. */
    talk: {
      slots: { mouth: { attachment: [{ name: 'closed' }, { time: 0.15, name: 'a' }] } },
      bones: { mouth: { scale: [{}, { time: 0.14 }, { time: 0.15, y: 0.4 }, { time: 1, y: 1.1 }] } },
    },
    ...Object.fromEntries(VOWELS.map((vowel) => [`mouth/${vowel}`, show('mouth', vowel)])),
  }
}

/** @param {Version} version */
export const catSkeleton = (version) => ({
  skeleton: { spine: `${version}.0` },
  bones: BONES,
  slots: SLOTS,
  skins: SKINS,
  animations: animations(version),
})

/** @param {Version} version */
export function catAtlas(version) {
  /** @type {(entry: [string, Region]) => string[]} */
  const regionLines = ([name, { x, y, width, height, rotated = false, marginX = 0 }]) =>
    version === '3.8'
      ? [
          name,
          `  rotate: ${rotated}`,
          `  xy: ${x}, ${y}`,
          `  size: ${width}, ${height}`,
          `  orig: ${width + marginX}, ${height}`,
          `  offset: ${marginX}, 0`,
          '  index: -1',
        ]
      : [
          name,
          `bounds: ${x}, ${y}, ${width}, ${height}`,
          `offsets: ${marginX}, 0, ${width + marginX}, ${height}`,
          `rotate: ${rotated ? 90 : 0}`,
        ]
  const page = [CAT_PAGE.name, `size: ${CAT_PAGE.width}, ${CAT_PAGE.height}`, 'filter: Linear, Linear']
  const header = version === '3.8' ? ['', ...page, 'format: RGBA8888', 'repeat: none'] : page
  return [...header, ...Object.entries(CAT_REGIONS).flatMap(regionLines), ''].join('\n')
}
