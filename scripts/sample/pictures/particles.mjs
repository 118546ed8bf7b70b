import { dot, glow } from './svg.mjs'

/** Drawn around its middle, at the size of the nearest one. */
const firefly = {
  file: 'images/firefly.webp',
  frame: { x: -48, y: -48, width: 96, height: 96 },
  drawing: [glow(0, 0, 48, 48, '#d8ff70'), dot(0, 0, 8, '#fcffd8')],
}

/** @type {import('../pictures.mjs').Picture[]} */
export const particlePictures = [firefly]
