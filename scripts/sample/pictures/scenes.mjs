import * as lighthouse from './scenes/lighthouse.mjs'
import { STAGE } from './scenes/nature.mjs'
import * as postOffice from './scenes/post-office.mjs'
import * as station from './scenes/station.mjs'

/** @import { Drawing } from './svg.mjs' */

/** @type {(name: string, distance: number, draw: () => Drawing) => { distance: number, file: string, drawing: Drawing }} */
const layer = (name, distance, draw) => ({ distance, file: `images/scenes/${name}.webp`, drawing: draw() })

const nightSky = layer('lighthouse-sky', 4, lighthouse.sky)
const cliff = layer('lighthouse-cliff', 2, lighthouse.cliff)
const grass = layer('lighthouse-grass', 1, lighthouse.grass)
// As far away as the cliff, or the light would leave its lantern when the camera moves.
const beam = layer('lighthouse-beam', cliff.distance, lighthouse.beam)

const SCENES = [
  {
    id: 'station',
    name: '海边车站',
    layers: [
      layer('station-sky', 4, station.sky),
      layer('station-platform', 1.6, station.platform),
      layer('station-eaves', 1, station.eaves),
    ],
  },
  {
    id: 'post-office',
    name: '邮局',
    layers: [
      layer('post-office-view', 4, postOffice.view),
      layer('post-office-room', 1.6, postOffice.room),
      layer('post-office-counter', 1.2, postOffice.counter),
    ],
  },
  { id: 'lighthouse', name: '灯塔', layers: [nightSky, cliff, grass] },
  { id: 'lighthouse-lit', name: '亮起的灯塔', layers: [nightSky, cliff, beam, grass] },
]

/** @type {import('@engine/types/project-meta').SceneDefinition[]} */
export const sceneRecords = SCENES.map(({ id, name, layers }) => ({
  id,
  name,
  layers: layers.map(({ file, distance }, index) => ({ id: `${id}-${index + 1}`, assetPath: file, distance })),
}))

/** @type {import('../pictures.mjs').Picture[]} */
export const scenePictures = [...new Set(SCENES.flatMap(({ layers }) => layers))].map(({ file, drawing }) => ({
  file,
  frame: STAGE,
  drawing,
}))
