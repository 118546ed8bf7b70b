import { box, dot, linear, moved, svgDocument, times } from '../../pictures/svg.mjs'
import { fade, render, TAU } from '../../sounds/signal.mjs'
import { encodeWav } from '../../sounds/wav.mjs'

const BLIP_SECONDS = 0.06

/** @type {(width: number, height: number, ...drawing: import('../../pictures/svg.mjs').Drawings) => string} */
const picture = (width, height, ...drawing) => svgDocument({ x: 0, y: 0, width, height }, drawing)

/** @param {string} colors */
const plate = (colors) => picture(280, 72, box(0, 0, 280, 72, linear(0, 0, 0, 72, colors), 36), dot(36, 36, 10, '#fff'))

/** @param {number} hertz */
function blip(hertz) {
  const tone = render(BLIP_SECONDS, (time) => 0.2 * Math.sin(TAU * hertz * time))
  return encodeWav(fade(tone, 0.005, 0.05))
}

const stripes = times(6, (index) => box(index * 16 - 32, 0, 8, 64, '#ff6b6b'))

/** The pictures and sounds of the pages, by path in the project. */
export const SCREEN_FILES = {
  'assets/screens/plate.svg': plate('#3d7f8f, #1f4654'),
  'assets/screens/plate-hover.svg': plate('#58b0bd, #2c6879'),
  'assets/screens/plate-pressed.svg': plate('#1a3a46, #2c6879'),
  'assets/screens/stripes.svg': picture(32, 32, box(0, 0, 32, 32, '#ffe9a8'), moved('skewX(45)', stripes)),
  'assets/screens/hover.wav': blip(1320),
  'assets/screens/click.wav': blip(660),
}
