// Every picture of the town, by file: those of the game's package, and those of the sample that plays it.
import { BUST, FIGURE } from '../pictures/cast/frames.mjs'
import { faceFile, figureFile } from '../pictures/cast.mjs'
import { AVATAR, avatar, HEROINES, MOODS, portrait } from './cast/heroines.mjs'
import { ICON, ITEMS } from './items.mjs'
import { MAP, town } from './map/town.mjs'
import { hungPosters, POSTERS } from './posters.mjs'
import { itemFile, ledgerFile } from './records.mjs'
import * as indoors from './scenes/indoors.mjs'
import * as outdoors from './scenes/outdoors.mjs'
import { STAGE } from './scenes/room.mjs'
import { title } from './title.mjs'

/** @import { Picture } from '../pictures.mjs' */

/** The shape of the pictures in the ledger. */
const LEDGER_PICTURE = { x: -240, y: 30, width: 480, height: 514 }
/** The widest part of the map that has the stage's shape. */
const TOWN_VIEW = { ...MAP, height: 940.5 }

/** @type {Picture[]} */
export const packagePictures = [
  { file: 'wistral-town.webp', frame: MAP, drawing: town() },
  ...Object.entries(POSTERS).map(([file, { drawing, ...frame }]) => ({ file, frame, drawing })),
  ...Object.entries(HEROINES).map(([id, heroine]) => ({
    file: `${id}.png`,
    frame: AVATAR,
    scale: 0.4,
    drawing: avatar(heroine),
  })),
]

const townScene = [town(), hungPosters()]

const rooms = Object.entries({ ...indoors, ...outdoors })

/** @type {Picture[]} */
export const samplePictures = [
  { file: 'images/scenes/town.webp', frame: TOWN_VIEW, scale: STAGE.width / MAP.width, drawing: townScene },
  { file: 'images/scenes/title.webp', frame: TOWN_VIEW, scale: STAGE.width / MAP.width, drawing: [townScene, title()] },
  ...rooms.map(([place, draw]) => ({ file: `images/scenes/${place}.webp`, frame: STAGE, drawing: draw() })),
  ...Object.entries(HEROINES).flatMap(([id, heroine]) => [
    ...Object.entries(MOODS).flatMap(([name, mood]) => [
      { file: figureFile(id, name), frame: FIGURE, drawing: portrait(heroine, mood) },
      { file: faceFile(id, name), frame: BUST, scale: 0.6, drawing: portrait(heroine, mood) },
    ]),
    { file: ledgerFile(id), frame: LEDGER_PICTURE, drawing: portrait(heroine, MOODS.smile) },
  ]),
  ...Object.entries(ITEMS).map(([id, { drawing }]) => ({ file: itemFile(id), frame: ICON, scale: 3, drawing })),
]

const SCENE_NAMES = {
  title: '标题',
  town: '小镇',
  archive: '旧书馆',
  arcade: '模型展馆',
  riverside: '河岸步道',
  atelier: '美术教室',
  market: '商业街',
  coffee: '栗窗',
  company: '岚渡科技',
  studio: '工作室',
  playtest: '试玩会场',
}

/** @type {import('@engine/types/project-meta').SceneDefinition[]} */
export const sceneRecords = Object.entries(SCENE_NAMES).map(([id, name]) => ({
  id,
  name,
  layers: [{ id: `${id}-1`, assetPath: `images/scenes/${id}.webp`, distance: 1 }],
}))
