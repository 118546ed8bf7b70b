import { BUST, FIGURE, SCALE } from './cast/frames.mjs'
import { layeredExpressions, layeredMembers, layeredPictures } from './cast/layered-mio.mjs'
import * as mio from './cast/mio.mjs'
import * as tang from './cast/tang.mjs'

export const figureFile = (id = '', mood = '') => `images/${id}/${mood}.webp`
export const faceFile = (id = '', mood = '') => `images/${id}/${mood}-face.webp`

/** @type {(id: string, moods: object) => import('@engine/types/character-record').CharacterExpression[]} */
export const stillExpressions = (id, moods) =>
  Object.keys(moods).map((name) => ({
    name,
    assetPath: figureFile(id, name),
    dialoguePortrait: { source: 'static', assetPath: faceFile(id, name) },
  }))

/** @type {import('@engine/types/character-record').CharacterRecord[]} */
export const characterRecords = [
  {
    id: 'mio',
    name: '澪',
    expressions: [...stillExpressions('mio', mio.MOODS), ...layeredExpressions],
    ...layeredMembers,
  },
  { id: 'tang', name: '阿棠', expressions: stillExpressions('tang', tang.MOODS) },
]

/** @type {(id: string, name: string, scale: number, top: number) => import('@engine/types/performance').CharacterDistancePreset} */
const distance = (id, name, scale, top) => ({
  id,
  name,
  scale,
  positions: [
    // At the edges a face stays clear of the choices, and of the lighthouse.
    { id: 'left-edge', name: '最左', left: 17, top },
    { id: 'left', name: '左', left: 30, top },
    { id: 'center', name: '中', left: 50, top },
    { id: 'right', name: '右', left: 70, top },
    { id: 'right-edge', name: '最右', left: 84, top },
  ],
})

/** At every distance the cut across the thighs stays below the stage's edge. */
export const layoutSettings = {
  defaultDistanceId: 'middle',
  defaultPositionId: 'center',
  defaultAnchor: 'center',
  graphics: { heightRatio: 1.08 },
  distancePresets: [distance('far', '远', 0.84, 61), distance('middle', '中', 1, 57), distance('near', '近', 1.36, 73)],
}

/** @type {import('../pictures.mjs').Picture[]} */
export const castPictures = [
  ...Object.entries({ mio, tang }).flatMap(([id, { MOODS, portrait }]) =>
    Object.entries(MOODS).flatMap(([name, mood]) => [
      { file: figureFile(id, name), frame: FIGURE, scale: SCALE, drawing: portrait(mood) },
      { file: faceFile(id, name), frame: BUST, scale: 0.8, thumbnailScale: 0.6, drawing: portrait(mood) },
    ]),
  ),
  ...layeredPictures,
]
