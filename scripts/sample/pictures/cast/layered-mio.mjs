// 澪 in parts, for the player to put together: two poses; slots for scarf, face and hair ornament; hair that sways.
import { times } from '../svg.mjs'
import { BUST, FIGURE, SCALE } from './frames.mjs'
import * as mio from './mio.mjs'

/** @import { Drawing, Frame } from '../svg.mjs' */

const FACE = { x: -140, y: 190, width: 280, height: 240 }
const ORNAMENT = { x: 60, y: 150, width: 130, height: 140 }
const SWAY = { columns: 3, rows: 5, reach: 0.022, durationMs: 4800 }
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

/** @type {(pose: keyof typeof mio.POSES) => { id: string, slotKind?: string, parts: ReturnType<typeof parts> }[]} */
const layersOf = (pose) => [
  { id: 'hair', parts: parts('hair', FIGURE, { back: mio.backHair() }) },
  {
    id: 'outfit',
    slotKind: 'outfit',
    parts: parts(pose, FIGURE, { sweater: mio.POSES[pose](), scarf: [mio.POSES[pose](), mio.scarf()] }),
  },
  { id: 'head', parts: parts('head', FIGURE, { bare: mio.head() }) },
  {
    id: 'face',
    slotKind: 'face',
    parts: parts(
      'face',
      FACE,
      Object.fromEntries(Object.entries(mio.MOODS).map(([name, mood]) => [name, mio.face(mood)])),
    ),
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
  layers: layersOf(pose).map(({ id, slotKind, parts }) => {
    const options = parts.map(({ name, file, frame }) => ({
      id: `${pose}-${id}-${name}`,
      name,
      assetPath: file,
      rect: onCanvas(frame),
    }))
    return {
      id: `${pose}-${id}`,
      name: id,
      ...(slotKind && { slotKey: id, slotKind }),
      options,
      defaultOptionId: options[0]?.id,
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

/** @type {import('@engine/types/character-record').CharacterExpression} */
export const layeredExpression = {
  name: 'letter',
  assetPath: '',
  presentation: { type: 'differential', groupId: 'letter', selections: { 'letter-face': 'letter-face-smile' } },
}
