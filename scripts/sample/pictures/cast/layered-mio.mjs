// 澪 in parts, for the player to put together: two poses; slots for scarf, face and hair ornament; hair that sways.
// She blinks, breathes and speaks.
import { times } from '../svg.mjs'
import { BUST, FIGURE, SCALE } from './frames.mjs'
import * as mio from './mio.mjs'

/**
 * @import { Drawing, Frame } from '../svg.mjs'
 * @import { Mood } from './face.mjs'
 */

/** While this variable is true she wears her scarf, unless a block has chosen her clothes. */
export const COLD_VARIABLE = '起风了'

const FACE = { x: -140, y: 190, width: 280, height: 240 }
const ORNAMENT = { x: 60, y: 150, width: 130, height: 140 }
const SWAY = { columns: 3, rows: 5, reach: 0.022, durationMs: 4800 }
/** The same for every layer, so that the parts stay together. */
const BREATH = { type: 'breathe', amplitude: 3, durationMs: 4200 }
/** @type {Mood} What a blink or a mouth shape leaves unsaid is not drawn in its layer. */
const RESTING = { lid: 0, brow: '', mouth: 'still', blush: 0 }
const CANVAS = { width: FIGURE.width * SCALE, height: FIGURE.height * SCALE }

/** @type {(layer: string, frame: Frame, drawings: Record<string, Drawing>) => (import('../../pictures.mjs').Picture & { name: string })[]} */
const parts = (layer, frame, drawings) =>
  Object.entries(drawings).map(([name, drawing]) => ({
    name,
    file: `images/mio/parts/${layer}-${name}.webp`,
    frame,
    scale: SCALE,
    drawing,
  }))

/** @typedef {{ id: string, slotKey?: string, slotKind?: string, parts: ReturnType<typeof parts>, more?: object }} Layer */

/**
 * The three layers of the face share one slot, so a mood changes them together. `moves` are further drawings.
 * @type {(id: keyof typeof mio.FACE_PARTS, moves?: Record<string, Partial<Mood>>) => Layer}
 */
const faceLayer = (id, moves = {}) => {
  const drawings = Object.entries({ ...mio.MOODS, ...moves }).map(([name, mood]) => [
    name,
    mio.FACE_PARTS[id]({ ...RESTING, ...mood }),
  ])
  return { id, slotKey: 'face', slotKind: 'face', parts: parts(id, FACE, Object.fromEntries(drawings)) }
}

/** @type {(pose: keyof typeof mio.POSES) => Layer[]} */
const layersOf = (pose) => [
  { id: 'hair', parts: parts('hair', FIGURE, { back: mio.backHair() }) },
  {
    id: 'outfit',
    slotKind: 'outfit',
    parts: parts(pose, FIGURE, { sweater: mio.POSES[pose](), scarf: [mio.POSES[pose](), mio.scarf()] }),
    more: {
      variableRules: [
        { variable: COLD_VARIABLE, scope: 'global', operator: 'eq', value: true, optionId: `${pose}-outfit-scarf` },
      ],
    },
  },
  { id: 'head', parts: parts('head', FIGURE, { bare: mio.head() }) },
  faceLayer('face'),
  { ...faceLayer('eyes', { shut: { lid: 'shut' } }), more: { blink: { optionId: `${pose}-eyes-shut` } } },
  {
    ...faceLayer('mouth', { open: { mouth: 'grin' }, wide: { mouth: 'laugh' }, round: { mouth: 'gasp' } }),
    more: {
      mouth: { optionId: `${pose}-mouth-open`, shapes: { a: `${pose}-mouth-wide`, o: `${pose}-mouth-round` } },
    },
  },
  { id: 'ornament', slotKind: 'accessory', parts: parts('ornament', ORNAMENT, mio.ORNAMENTS) },
]

/** @type {(frame: Frame) => Frame} */
const onCanvas = ({ x, y, width, height }) => ({
  x: (x - FIGURE.x) * SCALE,
  y: (y - FIGURE.y) * SCALE,
  width: width * SCALE,
  height: height * SCALE,
})

/** @type {(timeMs: number, lean: number) => import('@engine/types/portrait').PortraitMeshKeyframe} */
const swayKeyframe = (timeMs, lean) => ({
  timeMs,
  easing: 'smooth',
  points: times(SWAY.columns * SWAY.rows, (index) => {
    const fromRoots = Math.floor(index / SWAY.columns) / (SWAY.rows - 1)
    return { x: Number((lean * SWAY.reach * fromRoots ** 2).toFixed(4)), y: 0 }
  }),
})

const hairSway = {
  version: 1,
  ...CANVAS,
  columns: SWAY.columns,
  rows: SWAY.rows,
  rect: { x: 0, y: 0.25, width: 1, height: 0.5 },
  pinned: times(SWAY.columns, (index) => index),
  durationMs: SWAY.durationMs,
  keyframes: [swayKeyframe(0, -1), swayKeyframe(SWAY.durationMs / 2, 1), swayKeyframe(SWAY.durationMs, -1)],
}

/** @type {(pose: keyof typeof mio.POSES, name: string) => import('@engine/types/character-record').DifferentialPose} */
const poseRecord = (pose, name) => ({
  id: pose,
  name,
  ...CANVAS,
  layers: layersOf(pose).map(({ id, slotKey = id, slotKind, parts, more }) => {
    const options = parts.map(({ name, file, frame }) => ({
      id: `${pose}-${id}-${name}`,
      name,
      assetPath: file,
      rect: onCanvas(frame),
    }))
    return {
      id: `${pose}-${id}`,
      name: id,
      ...(slotKind && { slotKey, slotKind }),
      options,
      defaultOptionId: options[0]?.id,
      motion: BREATH,
      ...more,
    }
  }),
  partMeshAnimations: { [`${pose}-hair`]: hairSway },
  dialoguePortraitCrop: {
    x: (BUST.x - FIGURE.x) / FIGURE.width,
    y: BUST.y / FIGURE.height,
    w: BUST.width / FIGURE.width,
    h: BUST.height / FIGURE.height,
  },
})

export const layeredPictures = [
  ...new Map(
    [...layersOf('standing'), ...layersOf('letter')].flatMap(({ parts }) => parts).map((part) => [part.file, part]),
  ).values(),
]

/** @type {Partial<import('@engine/types/character-record').CharacterRecord>} */
export const layeredMembers = {
  differentialPortraitGroups: [poseRecord('standing', '背手'), poseRecord('letter', '捧信')],
  differentialPortraitAssembly: {
    version: 1,
    defaultPoseId: 'standing',
    skinPresets: [
      { id: 'night-wind', name: '夜风', poseId: 'letter', selections: { outfit: 'scarf', ornament: 'ribbon' } },
    ],
  },
}

/** @type {(name: string, mood: keyof typeof mio.MOODS) => import('@engine/types/character-record').CharacterExpression} */
const holdingLetter = (name, mood) => ({
  name,
  assetPath: '',
  presentation: {
    type: 'differential',
    groupId: 'letter',
    selections: Object.fromEntries(Object.keys(mio.FACE_PARTS).map((id) => [`letter-${id}`, `letter-${id}-${mood}`])),
  },
})

export const layeredExpressions = [holdingLetter('letter', 'smile'), holdingLetter('letter-sad', 'sad')]
