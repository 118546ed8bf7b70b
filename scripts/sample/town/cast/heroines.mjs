/*
 * Builds layered SVG portraits from a table. Each entry of HEROINES names a haircut from CUTS, a
 * dye, a colouring and two functions, one for the ornament and one for the clothes, which portrait
 * calls anew for each drawing. It hands rimLit the hair behind, then the clothes, then the head
 * with the ornament passed in, so the layers run from back to front. avatar goes the same way with
 * the smile mood and fits the result to an outline spanning exactly the AVATAR box, x -215 to 215
 * and y 40 to 470, so the two must change together.
 */
import {
  cel,
  dot,
  line,
  linear,
  mirrored,
  moved,
  rimLit,
  shape,
  strokes,
  vertical,
  within,
} from '../../pictures/svg.mjs'
import { CLOTHES } from './clothes.mjs'
import { CUTS, hairBehind, head } from './heads.mjs'

/** @import { Drawing } from '../../pictures/svg.mjs' */
/** @import { Colouring, Mood } from '../../pictures/cast/face.mjs' */
/** @import { Dye } from '../../pictures/cast/hair.mjs' */

/** @type {Record<'calm' | 'smile' | 'surprised', Mood>} */
export const MOODS = {
  calm: { lid: 3, droop: 1, brow: '28 -47 46 -56 70 -56 90 -45', mouth: 'still', blush: 0.45 },
  smile: { lid: 5, droop: 3, cheek: 7, brow: '28 -52 46 -61 70 -60 90 -47', mouth: 'grin', blush: 0.85 },
  surprised: {
    lid: -5,
    droop: -1,
    cheek: -2,
    irisSize: 0.84,
    brow: '28 -60 44 -74 70 -73 90 -58',
    mouth: 'gasp',
    blush: 0.55,
  },
}

/** @type {(top: string, middle: string, tip: string, ink: string, shine: string) => Dye} */
const dye = (top, middle, tip, ink, shine) => ({
  fill: vertical(-200, 420, `${top}, ${middle} 0.35, ${tip}`),
  ink,
  shade: top,
  shine,
})

/**
 * Drawn round its own origin, then scaled, tilted and shifted, since SVG applies a transform list
 * from right to left. The stalk starts at y -74, where the crown's curve passes, so a new crown
 * needs a new stalk.
 */
const beret = () =>
  moved(
    'translate(-22 -158) rotate(-8) scale(1.08)',
    cel(
      'M-120 34C-176 8-150-62-60-72C40-86 150-54 142 6C136 40 60 34 0 30C-50 28-90 44-120 34Z',
      linear(-120, 0, 140, 0, '#b8404a, #e0605e'),
      '#6d2531',
      strokes('#f08a80', 9, '-40 -52 20 -64 80 -54 112 -28'),
      strokes('#8c2f3c', 10, '-118 22 -50 10 40 16 120 14'),
    ),
    line('M4-74L10-92', '#6d2531', 7),
  )

/**
 * Two arcs make the band. At the top the dark one is centred on y -204 and the light one on
 * -194.5, so the light runs along the inner edge. Only the cup at positive x is written out;
 * mirrored sees to the other.
 */
const headphones = () => [
  line('M-140-30C-166-262 166-262 140-30', '#3a4468', 19),
  line('M-137-40C-158-246 158-246 137-40', '#e8eefc', 9),
  mirrored(
    cel(
      'M122-42C154-50 172-24 170 10C170 46 150 62 126 54Z',
      vertical(-46, 56, '#f7f9ff, #9cbbeb'),
      '#3a4468',
      strokes('#5573b0', 7, '146 -24 156 0 156 20 146 36'),
    ),
  ),
]

/**
 * Lies along the x axis, tip at 66, until the transform turns the tip up to about (151, -165). The
 * lead starts at x 59, where the cone is 2.45 to each side, so its 2.6 covers the wood.
 */
const pencil = () =>
  moved(
    'translate(96 -128) rotate(-34)',
    cel('M-62-7H46L66 0L46 7H-62Z', '#f3bd59', '#7d5026', line('M-62 0H46', '#d9903c', 2)),
    shape('M46-7L66 0L46 7Z', '#ffe9cf'),
    shape('M59-2.6L66 0L59 2.6Z', '#3b2a33'),
    cel('M-74-7h14v14h-14Z', '#e9756a', '#7d2c3a'),
  )

/**
 * Centred on the origin, so the caller has to move it into place. The knot comes last to cover the
 * point where the loops meet.
 */
const ribbon = (color = '', ink = '') => [
  mirrored(cel('M0 0L24 48L11 44L4 52Z', color, ink), cel('M0 0C20-30 46-28 44-2C44 24 18 18 0 0Z', color, ink)),
  dot(0, 0, 8, ink),
]

/**
 * The strap comes first so that the lenses lie over it. The lens path stays about 6 from the
 * middle line, which leaves a gap for the nose.
 */
const goggles = () =>
  moved(
    'translate(0 -126)',
    line('M-136 18Q0-46 136 18', '#2c2a45', 15),
    mirrored(
      cel(
        'M8-34C40-46 74-36 78-12C80 14 48 20 26 14C8 8 2-14 8-34Z',
        vertical(-40, 16, '#8ff2ff, #22a8c4'),
        '#2c2a45',
        strokes('#e8fdff', 6, '26 -28 40 -32 52 -30 62 -22'),
      ),
    ),
  )

/**
 * @typedef {object} Heroine
 * @property {keyof typeof CUTS} cut
 * @property {Dye} dye
 * @property {Colouring} colouring
 * @property {() => Drawing} ornament
 * @property {() => Drawing} clothes
 */

/** @type {Record<string, Heroine>} */
export const HEROINES = {
  makoto: {
    cut: 'bob',
    dye: dye('#a8602f', '#d98f45', '#f0b866', '#5c2f1c', '#ffe3ad'),
    colouring: { iris: '#c4783a', irisDark: '#47210f', irisLight: '#ffd98a', lash: '#3a201a', brow: '#7a4526' },
    ornament: pencil,
    // Wrapped in a function so that nothing is drawn until portrait asks. The garments here each
    // take two palettes with the same four keys.
    clothes: () =>
      CLOTHES.cardigan(
        { base: '#e6a665', shade: '#b97a45', light: '#f6c78d', ink: '#6d3f24' },
        { base: '#6b4a52', shade: '#4a3240', light: '#8a6470', ink: '#2e1d29' },
      ),
  },
  mafuyu: {
    cut: 'long',
    dye: dye('#b9657f', '#e69eaf', '#ffd0d6', '#7a3a55', '#fff0f2'),
    colouring: { iris: '#b05a8c', irisDark: '#4a1c42', irisLight: '#ffb8d8', lash: '#4a2338', brow: '#94506a' },
    ornament: beret,
    clothes: () =>
      CLOTHES.apron(
        { base: '#7f8fc4', shade: '#5a6799', light: '#a9b6dc', ink: '#333d66' },
        { base: '#f2d9dd', shade: '#cfa5b0', light: '#ffffff', ink: '#8a5566' },
      ),
  },
  ena: {
    cut: 'sideTail',
    dye: dye('#55794a', '#86ad6c', '#b9d796', '#2f4a30', '#eaf7c8'),
    colouring: { iris: '#5d9a4a', irisDark: '#1d3d23', irisLight: '#d3f08c', lash: '#25331f', brow: '#466238' },
    // portrait calls ornament without arguments, so the ribbon's colours and place are bound here,
    // while the other ornaments can be named directly.
    ornament: () => moved('translate(126 -112) rotate(18)', ribbon('#f0a648', '#8c5422')),
    clothes: () =>
      CLOTHES.blazer(
        { base: '#3f6b62', shade: '#2b4c4a', light: '#5f9183', ink: '#182e2f' },
        { base: '#d9c08f', shade: '#b0925f', light: '#f3e2b8', ink: '#6d5430' },
      ),
  },
  kagenui: {
    cut: 'short',
    dye: dye('#6f8fc4', '#9cbbeb', '#d3e4fb', '#37507f', '#ffffff'),
    colouring: { iris: '#5a78c8', irisDark: '#1b2554', irisLight: '#b8dcff', lash: '#242c4d', brow: '#5a75a8' },
    ornament: headphones,
    clothes: () =>
      CLOTHES.hoodie(
        { base: '#3d4468', shade: '#292e4c', light: '#5a638f', ink: '#161a30' },
        { base: '#8a93ad', shade: '#656d8a', light: '#b3bbd0', ink: '#3a405a' },
      ),
  },
  yiye: {
    cut: 'twinTails',
    dye: dye('#28324f', '#33506f', '#22c3de', '#10182b', '#7be9f7'),
    colouring: { iris: '#1fb2cc', irisDark: '#0c3348', irisLight: '#a8fbff', lash: '#141c30', brow: '#24344f' },
    ornament: goggles,
    clothes: () =>
      CLOTHES.jacket(
        { base: '#f4f1ea', shade: '#c5c3d0', light: '#ffffff', ink: '#4a4a66' },
        { base: '#39405f', shade: '#272c45', light: '#565f85', ink: '#15182b' },
      ),
  },
}

/** @type {(heroine: Heroine, mood: Mood) => Drawing} */
export const portrait = ({ cut, dye: hair, colouring, ornament, clothes }, mood) =>
  rimLit('#fff3d088', hairBehind(CUTS[cut], hair), clothes(), head(CUTS[cut], hair, colouring, mood, ornament()))

/** The heads on the map's pins. */
export const AVATAR = { x: -215, y: 40, width: 430, height: 430 }

/** @type {(heroine: Heroine) => Drawing} */
export const avatar = (heroine) => within('M-215 40H215V400Q160 470 0 470T-215 400Z', portrait(heroine, MOODS.smile))
