// The heroines' heads: the demo's faces under hair of their own.
import { bareHead, features } from '../../pictures/cast/face.mjs'
import { locks, shadowOnFace, sheen } from '../../pictures/cast/hair.mjs'
import { FRINGE as STRAIGHT_FRINGE } from '../../pictures/cast/mio.mjs'
import { FRINGE as SWEPT_FRINGE } from '../../pictures/cast/tang.mjs'
import { line, mirrored, moved, shape } from '../../pictures/svg.mjs'

/** @import { Drawing, Drawings } from '../../pictures/svg.mjs' */
/** @import { Colouring, Mood } from '../../pictures/cast/face.mjs' */
/** @import { Dye, Lock } from '../../pictures/cast/hair.mjs' */
/** @typedef {{ behind: (dye: Dye) => Drawing, fringe: Lock[], tresses: Lock[] }} Cut */

/** Its lower edge runs up into the parting, so that skin shows between the locks of a fringe. */
const CROWN = 'M-138-20C-160-150-84-210 6-204C90-210 162-150 138-20L100-90Q60-104 34-136Q-10-108-100-90Z'

/** @type {Lock[]} */
const PARTED_FRINGE = [
  ['-112 -120 -160 -40 -140 60 -112 128', 42],
  ['112 -120 160 -40 140 60 112 128', 42],
  ['30 -198 -70 -190 -118 -110 -112 6', 56],
  ['34 -198 110 -170 122 -90 108 -4', 50],
  ['32 -198 -30 -176 -86 -110 -84 -30', 52],
  ['34 -198 80 -160 96 -100 82 -34', 40],
  ['32 -196 0 -160 -44 -100 -54 -32', 46],
  ['32 -196 16 -150 -6 -90 -20 -38', 36],
  ['36 -190 50 -150 62 -100 54 -52', 26],
]

/** @type {Lock[]} */
const SIDE_TRESSES = [
  ['-116 -110 -160 20 -120 130 -140 250', 34, 0.4],
  ['116 -110 160 20 122 130 142 240', 34, 0.4],
]

/** @type {Lock[]} */
const TAIL = [
  ['124 -120 250 -130 250 80 206 330', 74, 0.45],
  ['120 -110 214 -90 190 100 164 300', 52, 0.45],
  ['128 -124 276 -110 290 90 252 280', 40, 0.5],
  ['130 -110 240 -40 210 130 236 350', 8],
]

/** @type {(dye: Dye) => Drawing} */
const nape = (dye) => shape('M-132-80C-152 20-132 100-92 134H92C132 100 152 20 132-80Z', dye.shade)

/** @type {(dye: Dye) => Drawing} Tied up or cut short, little hair shows behind the cheeks. */
const highNape = (dye) => shape('M-126-80C-136 0-122 50-84 84H84C122 50 136 0 126-80Z', dye.shade)

/** @type {Record<'bob' | 'long' | 'sideTail' | 'twinTails' | 'short', Cut>} */
export const CUTS = {
  bob: {
    behind: (dye) => [
      nape(dye),
      mirrored(
        locks(
          [
            ['60 0 80 60 76 120 44 166', 46],
            ['90 -60 130 40 124 120 78 172', 52],
            ['110 -90 154 0 134 110 150 160', 46],
          ],
          dye,
        ),
      ),
    ],
    fringe: SWEPT_FRINGE,
    tresses: [],
  },
  long: {
    behind: (dye) => [
      shape('M-124-80C-140 100-170 260-160 420H166C176 260 140 100 124-80Z', dye.shade),
      mirrored(
        locks(
          [
            ['60 0 100 160 140 330 90 520', 74, 0.6],
            ['100 -100 140 120 220 320 168 540', 66, 0.6],
            ['114 -80 160 120 230 250 236 440', 36, 0.6],
          ],
          dye,
        ),
      ),
    ],
    fringe: STRAIGHT_FRINGE,
    tresses: SIDE_TRESSES,
  },
  sideTail: { behind: (dye) => [highNape(dye), locks(TAIL, dye)], fringe: PARTED_FRINGE, tresses: [] },
  twinTails: { behind: (dye) => [highNape(dye), mirrored(locks(TAIL, dye))], fringe: STRAIGHT_FRINGE, tresses: [] },
  short: {
    behind: (dye) => [
      highNape(dye),
      mirrored(
        locks(
          [
            ['70 0 96 50 90 100 60 138', 44],
            ['104 -70 146 0 130 80 116 134', 44],
            ['110 -90 160 -20 150 50 170 96', 34],
          ],
          dye,
        ),
      ),
    ],
    fringe: PARTED_FRINGE,
    tresses: [],
  },
}

/** @type {(...drawing: Drawings) => string} */
const onNeck = (...drawing) => moved('translate(2 286) rotate(2)', drawing)

/** @type {(cut: Cut, dye: Dye) => Drawing} */
export const hairBehind = (cut, dye) => onNeck(cut.behind(dye))

/** @type {(cut: Cut, dye: Dye, colouring: Colouring, mood: Mood, ornament: Drawing) => Drawing} */
export const head = ({ fringe, tresses }, dye, colouring, mood, ornament) =>
  onNeck(
    bareHead(shadowOnFace(fringe)),
    shape(CROWN, dye.fill),
    line('M-138-20C-160-150-84-210 6-204C90-210 162-150 138-20', dye.ink),
    locks([...tresses, ...fringe], dye),
    sheen(dye, -122),
    features(colouring, mood),
    ornament,
  )
